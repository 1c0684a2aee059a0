import { notyHelper } from '../../core/notices.ts'
import { redirect, reload } from '../../core/router.ts'
import { userTutorial } from '../../core/tutorial/userTutorial.ts'
import { t } from '../../core/translations.ts'
import type { EntryDefinition } from '../../forms/initEntryService.ts'
import type { Row } from '../../core/resource.ts'
import MasterEntryCtrl from './MasterEntryCtrl.ts'

/**
 * Employees as heads of departments keep them: only their own departments are offered, and the form stays open after
 * saving.
 */
export default class EmployeeEntryWithDepartmentCtrl extends MasterEntryCtrl {
  override async open(): Promise<void> {
    await super.open()
    if (this.entry) await userTutorial.loadNextTutorial()
  }

  protected override async fetchEntry(): Promise<EntryDefinition> {
    const { tabDefs, ...entry } = await super.fetchEntry()
    const ownTabs = tabDefs.map((tab) => ({
      ...tab,
      colDefs: tab.colDefs.map((column) =>
        column.id === 'emp_deptid' ? { ...column, type: 'departSelect' as const, options: {} } : column,
      ),
    }))
    return { ...entry, tabDefs: ownTabs, quickComponents: [] }
  }

  protected override created(saved: Row): void {
    redirect(`${this.baseRoutePath}/${String(saved.emp_id)}`)
    notyHelper.notify(t('Record saved.'), 'success', { modal: false })
  }

  protected override updated(): void {
    reload()
    notyHelper.notify(t('Record saved.'), 'success', { modal: false })
  }
}
