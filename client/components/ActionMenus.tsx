import { Badge, Button, Group, Menu } from '@mantine/core'
import { useMediaQuery } from '@mantine/hooks'
import { IconChevronDown } from '@tabler/icons-react'
import type { ActionMenu } from '../core/root.ts'
import { redirect } from '../core/router.ts'
import { t } from '../core/translations.ts'
import { NamedIcon } from './menu/NamedIcon.tsx'

/** Drop-down menus that a screen hangs into the top bar. Narrow screens have no room for them. */
export default function ActionMenus({ menus }: { menus: readonly ActionMenu[] }) {
  const isWide = useMediaQuery('(min-width: 768px)', undefined, { getInitialValueInEffect: false })
  if (!isWide) return null
  return (
    <Group gap={0} wrap="nowrap" style={{ overflowX: 'auto' }}>
      {menus.map(({ title, locationPath, icons, count, menus: entries }) => (
        <Menu key={title} position="bottom-start" disabled={!entries}>
          <Menu.Target>
            <Button
              variant="subtle"
              px={8}
              flex="none"
              leftSection={icons && <NamedIcon name={icons} />}
              rightSection={entries && <IconChevronDown size={14} stroke={1.6} aria-hidden />}
              onClick={() => locationPath && redirect(locationPath)}
            >
              {t(title)}
              {Boolean(count) && <Badge ml={4}>{count}</Badge>}
            </Button>
          </Menu.Target>
          <Menu.Dropdown mah="80vh" style={{ overflowY: 'auto' }}>
            {entries?.map((entry, place) =>
              entry.cssClass === 'divider' ? (
                <Menu.Divider key={place} role="separator" />
              ) : entry.cssClass ? (
                <Menu.Label key={place} className={entry.cssClass}>
                  {t(entry.title)}
                </Menu.Label>
              ) : (
                <Menu.Item key={place} onClick={() => redirect(entry.locationPath)}>
                  {t(entry.title)}
                </Menu.Item>
              ),
            )}
          </Menu.Dropdown>
        </Menu>
      ))}
    </Group>
  )
}
