import { notyHelper } from '../../core/notices.ts'
import type { Row } from '../../core/resource.ts'
import { redirect, reload } from '../../core/router.ts'
import { t } from '../../core/translations.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import type { EntryDefinition } from '../../forms/initEntryService.ts'
import ExtUserEntryCtrl from '../masterdata/ExtUserEntryCtrl.ts'

/** Accounts as heads of departments keep them: their own employees are offered, and the form stays after saving. */
export default class UserEntryWithDepartmentCtrl extends ExtUserEntryCtrl {
  protected override async fetchEntry(): Promise<EntryDefinition> {
    const entry = await super.fetchEntry()
    const tabDefs = entry.tabDefs.map((tab) => ({
      ...tab,
      colDefs: tab.colDefs.map((column) => (column.id === 'user_emp_id' ? withDepartments(column) : column)),
    }))
    return { ...entry, tabDefs, quickComponents: [] }
  }

  protected override created(saved: Row): void {
    redirect(`${this.baseRoutePath}/${String(saved.user_no)}`)
    notyHelper.notify(t('Record saved.'), 'success', { modal: false })
  }

  protected override updated(): void {
    reload()
    notyHelper.notify(t('Record saved.'), 'success', { modal: false })
  }
}

/** Only who may add employees has the button for it. */
const withDepartments = ({ options: { modal, ...options }, ...column }: ColumnDefinition): ColumnDefinition => ({
  ...column,
  options: {
    ...options,
    model: 'ExtendedEmployee',
    modelMethod: 'getSelectWithDepartment',
    optText: ['emp_code', 'emp_firstname', 'emp_lastname', 'dept_deptname'],
    ...(modal ? { modal: { ...modal, path: 'hr/EmployeeWithDepartmentModalView' } } : {}),
  },
})
