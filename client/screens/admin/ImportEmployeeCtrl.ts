import { ExtendedEmployee, type ImportRow, type RefusedRow } from '../../../common/actions/admin/employeeImport.ts'
import type { DepartmentOption } from '../../../common/actions/masterdata/employee.ts'
import { foldText } from '../../../common/rules/makeAlike.ts'
import { readSheetDate } from '../../../common/rules/readSheetDate.ts'
import { notyHelper } from '../../core/notices.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { entityResource, resource } from '../../core/resource.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { tryCall } from '../../core/tryCall.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { readLastSheet } from '../../device/workbook/readLastSheet.ts'
import type { GridColumn } from '../../forms/definitions.ts'
import { forgetEdits, isEdited } from '../../forms/edits.ts'
import type { Grid, TableConfig } from '../../forms/tableConfig.ts'
import { mark, noRules } from '../../forms/validation.ts'
import { nameHeading } from './nameHeading.ts'

const previewName = 'Import Empoloyee'
const dateHeading = 'Date Join'

const column = (colField: string, colHead: string): GridColumn => ({ colField, colHead, ordering: true })
const columns: GridColumn[] = [
  column('Employee Code', 'emp_code'),
  column('Firstname', 'emp_firstname'),
  column('Lastname', 'emp_lastname'),
  column('Nickname', 'emp_nickname'),
  { ...column(dateHeading, 'emp_datejoin'), colFormat: 'date', colFormatDate: 'DD/MM/YYYY' },
  column('Email', 'emp_email'),
  column('Cell Phone', 'emp_cellphone'),
]
const reason: GridColumn = { ...column('reason', 'Reason'), colTone: () => 'error' }

/** Creates employees from the rows of a workbook, after a look at them. */
export default class ImportEmployeeCtrl extends Screen {
  static refs = ['preview', 'successList', 'failList']
  /** Nothing until the screen is open. */
  preview: TableConfig | undefined = undefined
  successList: ImportRow[] = []
  failList: ImportRow[] = []
  fileName = ''
  isReadOnly = true
  #departments: readonly DepartmentOption[] = []

  /** Departments that were chosen by hand would be lost. */
  override get hasChanges(): boolean {
    return isEdited(this)
  }

  get successTable(): TableConfig {
    return { tName: 'Success Import List', tCols: columns, tSearches: [], tRows: this.successList, tOptions: {} }
  }

  get failTable(): TableConfig {
    return { tName: 'Fail Import List', tCols: [...columns, reason], tSearches: [], tRows: this.failList, tOptions: {} }
  }

  override async open(): Promise<void> {
    // Asked once for all rows: a sheet may have thousands.
    const departments = entityResource<DepartmentOption>('Department', [])
    const offered = { orderColumn: 'dept_deptname', where: { dept_active: 1 } }
    const coming = askAlongside(() => departments.getSelectOptions(offered))
    const opened = await openScreen(this, { part: 'ImportEmployee' })
    if (!opened) return
    this.#departments = (await coming).data
    const data = this.#departments.map((row) => ({
      id: row.dept_id,
      text: `${row.dept_code} : ${row.dept_deptname}`,
    }))
    const department: GridColumn = {
      colField: 'emp_deptid',
      colHead: 'emp_deptid',
      colSize: '220px',
      colComponent: { cp_type: 'select', cp_options: { data, allowClear: true, placeholder: 'Select Department' } },
    }
    this.isReadOnly = opened.permission === '1'
    this.preview = {
      tName: previewName,
      tCols: columns.toSpliced(5, 0, department),
      tSearches: [],
      tRows: [],
      tOptions: { isPaginated: false, isVerticalScroll: true, emptyText: 'Choose a file to see its rows here.' },
    }
  }

  /** Puts a file's rows in place of the preview's; the results of the last import stay. */
  async readFile(file: File): Promise<void> {
    notyHelper.notify(t('Read uploaded file...'), 'alert', { timeout: false })
    const rows = /.xlsx/i.test(file.name)
      ? await whileLoading(() => readLastSheet(file, dateHeading, nameHeading)).catch(() => undefined)
      : undefined
    notyHelper.close()
    // Rows of the file before would pass for those of this one.
    this.fileName = rows ? file.name : ''
    forgetEdits(this)
    this.preview = { ...this.preview!, tRows: rows?.map((row) => this.#findDepartment(withReadDate(row))) ?? [] }
    if (!rows) notyHelper.notify(t('Invalid source file.'), 'warning')
  }

  /** People write the code or the name of a department, not its number. A name that several bear tells none. */
  #findDepartment(row: ImportRow): ImportRow {
    const written = foldText(String((row.emp_deptid as string | number | undefined) ?? '').trim())
    const called = (field: 'dept_code' | 'dept_deptname') =>
      this.#departments.filter((department) => foldText(department[field] ?? '') === written)
    const [found, other] = [called('dept_code'), called('dept_deptname')].find(({ length }) => length) ?? []
    return written && found && !other ? { ...row, emp_deptid: found.dept_id } : row
  }

  async importEmployees(): Promise<void> {
    // The grid's rows hold the departments that were chosen in it.
    const rows = [...(this.find<Grid>(previewName)?.rows ?? [])]
    if (!rows.length) return notyHelper.notify(t('Invalid source file.'), 'warning')
    if (rows.some((row) => mark(row, noRules()))) return
    notyHelper.notify(t('Import in progress...'), 'alert', { timeout: false })
    await tryCall(async () => {
      const { successList, failList } = await resource(ExtendedEmployee).setEmployeesImport({ rows })
      forgetEdits(this)
      this.successList = successList
      this.failList = failList.map((row) => ({ ...row, reason: describe(row) }))
      notyHelper.close()
    })
  }
}

/** Why a row was refused; a text that is too long is called as its column. */
function describe({ reason: text, heading, limit }: RefusedRow): string {
  const fields = columns.find(({ colField }) => colField === heading)?.colHead ?? ''
  return t(text, { fields: t(fields), limit })
}

/** What is no date stays as it was written, for the service to refuse. */
function withReadDate(row: ImportRow): ImportRow {
  const written = row[dateHeading] as string | number | undefined
  return written === undefined ? row : { ...row, [dateHeading]: readSheetDate(written) ?? String(written) }
}
