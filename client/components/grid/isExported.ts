import { exportJsonToExcelService } from '../../device/workbook/workbook.ts'
import type { GridColumn } from '../../forms/definitions.ts'

/** Columns that hold a button in each row, which the service knows nothing of. */
const buttons = new Set(['sendemail', 'resetpass', 'unlock'])

/** Whether a column has something to say in a spreadsheet or on paper. */
export const isExported = ({ colField, colComponent }: GridColumn): boolean =>
  !exportJsonToExcelService.validateColumn(colField) && !buttons.has(colComponent?.cp_type ?? '')
