import { Menu } from '@mantine/core'
import { IconPrinter } from '@tabler/icons-react'
import { t } from '../../core/translations.ts'
import { makesPdf } from '../../device/pdf/makesPdf.ts'
import type { GridState } from './GridState.ts'
import { whileTold } from './whileTold.ts'
import { drawGrid, findTable, print } from './print.ts'

interface Props {
  title: string
  /** Id of a table on the page. */
  printId?: string
  /** Grid whose rows are taken in place of a table's. */
  grid?: GridState
}

/**
 * Menu item that prints a table; the browser's print window also saves it as PDF. Phones have no such window: they
 * share the PDF. The window of the app installed on a desktop saves it.
 */
export const KvDataPrinter = ({ title, printId, grid }: Props) => (
  <Menu.Item
    leftSection={<IconPrinter size={18} stroke={1.6} aria-hidden />}
    onClick={async () => {
      const table = await whileTold('Loading...', async () => (grid ? drawGrid(grid) : findTable(printId ?? '')))
      if (!table) return
      if (!makesPdf()) return print(table, t(title))
      await whileTold('Generate file, please wait...', async () =>
        (await import('./shareTable.ts')).shareTable(table, t(title)),
      )
    }}
  >
    {t('PRINT')}
  </Menu.Item>
)
