import { Menu } from '@mantine/core'
import { IconTemplate } from '@tabler/icons-react'
import { modalHelper } from '../../core/modals.ts'
import { root } from '../../core/root.ts'
import { t } from '../../core/translations.ts'
import type { GridState } from './GridState.ts'
import { whileTold } from './whileTold.ts'

/** Menu item that offers the templates of a report for all rows that its search found. */
export const TemplateExporter = ({ grid, module }: { grid: GridState; module: number }) => (
  <Menu.Item
    leftSection={<IconTemplate size={18} stroke={1.6} aria-hidden />}
    onClick={() =>
      void whileTold('Loading...', async () => {
        const { rows } = await grid.fetchAll()
        if (!rows.length) throw new Error('Data not found')
        root.viewParams = { reportModule: module, reportContent: rows }
        modalHelper.showModal({
          id: 'reportExportListing',
          templateUrl: 'reports/templates/reportExportListing',
          controller: 'ReportExprtListingCtrl',
        })
      })
    }
  >
    {t('BY A TEMPLATE')}
  </Menu.Item>
)
