import { ActionIcon, Menu } from '@mantine/core'
import { IconAdjustments } from '@tabler/icons-react'
import { t } from '../core/translations.ts'

interface Props {
  /** Mode in force; its entry is marked. */
  mode?: 'full' | 'quick'
  switchMode: (mode: 'full' | 'quick') => void
}

const modes = [
  ['full', 'Normal'],
  ['quick', 'Quick'],
] as const

/** Menu that switches an entry form between all its fields and the few that are needed. */
export function KvDataEntryMode({ mode, switchMode }: Props) {
  const title = t('Data Entry Mode')
  return (
    <Menu position="bottom-end">
      <Menu.Target>
        <ActionIcon variant="subtle" color="gray" title={title} aria-label={title}>
          <IconAdjustments size={20} stroke={1.6} aria-hidden />
        </ActionIcon>
      </Menu.Target>
      <Menu.Dropdown>
        <Menu.RadioGroup value={mode} onChange={(chosen) => switchMode(chosen as 'full' | 'quick')}>
          {modes.map(([key, text]) => (
            <Menu.RadioItem key={key} value={key} closeMenuOnClick>
              {t(text)}
            </Menu.RadioItem>
          ))}
        </Menu.RadioGroup>
      </Menu.Dropdown>
    </Menu>
  )
}
