import { Button, Menu } from '@mantine/core'
import { IconChevronDown, IconPlus } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { t } from '../core/translations.ts'
import type ReportExprtListingCtrl from '../screens/admin/ReportExprtListingCtrl.ts'

/** A report's templates as one button, in place of their listing. A new one begins as a copy of the master. */
export default observer(function ExportButton({ screen }: { screen: ReportExprtListingCtrl }) {
  const [master] = screen.templates
  return (
    <Menu position="bottom-start" withinPortal={false}>
      <Menu.Target>
        <Button
          variant="default"
          w="fit-content"
          disabled={!master}
          rightSection={<IconChevronDown size={16} aria-hidden />}
        >
          {t('Export')}
        </Button>
      </Menu.Target>
      <Menu.Dropdown>
        <Menu.Label>{t('Select Export Template')}</Menu.Label>
        {screen.templates.map((template) => (
          <Menu.Item key={template.trh_no} onClick={() => void screen.download(template)}>
            {template.trh_name}
          </Menu.Item>
        ))}
        <Menu.Divider />
        <Menu.Item leftSection={<IconPlus size={16} aria-hidden />} onClick={() => screen.editTemplate(master!)}>
          {t('Add new template')}
        </Menu.Item>
      </Menu.Dropdown>
    </Menu>
  )
})
