import { ActionIcon, Menu } from '@mantine/core'
import { IconDownload } from '@tabler/icons-react'
import { t } from '../../core/translations.ts'
import type { GridState } from './GridState.ts'
import { KvDataExporter } from './KvDataExporter.tsx'
import { KvDataPrinter } from './KvDataPrinter.tsx'
import { TemplateExporter } from './TemplateExporter.tsx'

interface Props {
  /** Title of the printout, name of the file. */
  text: string
  /** Id of a table that the page draws itself. */
  id?: string
  /** Id of another table for the spreadsheet. */
  sheetId?: string
  /** Grid whose rows are taken: all that its search found. */
  grid?: GridState
  /** Report module whose templates the rows can be exported by. */
  templates?: number
}

/** Menu that prints a table or writes it to a spreadsheet. */
export function CopyMenu({ text, id, sheetId = id, grid, templates }: Props) {
  return (
    <Menu position="bottom-end">
      <Menu.Target>
        <ActionIcon variant="default" aria-label={t('Print or export')} title={t('Print or export')}>
          <IconDownload size={18} stroke={1.6} aria-hidden />
        </ActionIcon>
      </Menu.Target>
      <Menu.Dropdown>
        <KvDataPrinter title={text} printId={id} grid={grid} />
        <KvDataExporter filename={text} tablename={sheetId} grid={grid} />
        {grid && templates && <TemplateExporter grid={grid} module={templates} />}
      </Menu.Dropdown>
    </Menu>
  )
}
