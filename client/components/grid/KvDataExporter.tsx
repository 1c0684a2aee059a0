import { Menu } from '@mantine/core'
import { IconFileSpreadsheet } from '@tabler/icons-react'
import { t } from '../../core/translations.ts'
import type { GridState } from './GridState.ts'
import { whileTold } from './whileTold.ts'
import { saveGrid, saveTable } from './saveTable.ts'

interface Props {
  /** Name of the sheet; the file's name begins with it. */
  filename: string
  /** Id of a table on the page. */
  tablename?: string
  /** Grid whose rows are taken in place of a table's. */
  grid?: GridState
}

/** Menu item that saves a table as a spreadsheet file. */
export const KvDataExporter = ({ filename, tablename, grid }: Props) => (
  <Menu.Item
    leftSection={<IconFileSpreadsheet size={18} stroke={1.6} aria-hidden />}
    onClick={() =>
      void whileTold('Generate file, please wait...', async () => {
        await (grid ? saveGrid(grid, filename) : saveTable(tablename ?? '', filename))
      })
    }
  >
    {t('SPREADSHEET')}
  </Menu.Item>
)
