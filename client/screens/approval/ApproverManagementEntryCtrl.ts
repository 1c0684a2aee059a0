/*
 * Loads, edits and saves the chain of approvers for one kind of request. Opening fills the header
 * form and the grid of levels together; from then on the grid holds the rows, and saving reads
 * them back from there. The number of stored levels is kept beside them, because added or removed
 * rows have to count as changes too. Calls run through the inherited attempt, so a second one does
 * nothing while the first is under way.
 */
import { ExtendedApprovalApproverControl } from '../../../common/actions/approval/approverControl.ts'
import { notyHelper } from '../../core/notices.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { EntryId } from '../../core/RequestId.ts'
import { resource, type Row } from '../../core/resource.ts'
import { moveTo, redirect, reload } from '../../core/router.ts'
import { t } from '../../core/translations.ts'
import { whileSaving } from '../../core/whileSaving.ts'
import { isBlank } from '../../forms/checkText.ts'
import type { TabDefinition } from '../../forms/definitions.ts'
import { forgetEdits, isEdited } from '../../forms/edits.ts'
import { basePathOf } from '../../forms/entryPaths.ts'
import { employeeOptions } from '../../forms/personnelOptions.ts'
import type { CellChange, Grid, TableConfig } from '../../forms/tableConfig.ts'
import { mark, noRules } from '../../forms/validation.ts'
import { approvalGroups, select } from './approvalFields.ts'
import { ApprovalScreen } from './ApprovalScreen.ts'
import { checkFields } from './checkFields.ts'

const chains = resource(ExtendedApprovalApproverControl)
/**
 * Serves both the form's tab and the check in save, so what is shown as mandatory is also what
 * gets checked.
 */
const colDefs = [select('approval_grp_no', 'Approval Modules', approvalGroups, { mandatory: true })]

const approvers = {
  ...employeeOptions,
  where: { emp_active: 1, emp_sys_delete_flag: 0 },
  multiple: true,
  allowClear: false,
  lockedBy: 'apvctrlm_by_parent',
}

const levels: TableConfig = {
  tName: 'approverManagement_levels',
  tSearches: [],
  tCols: [
    { colField: 'apvctrlm_by_parent', colHead: 'By Parent', colSize: '20%', colComponent: { cp_type: 'boolean' } },
    {
      colField: 'apvctrlm_by_emp_defines',
      colHead: 'By Employee Defines',
      colComponent: { cp_type: 'select', cp_options: approvers },
    },
  ],
  tOptions: { isAddRow: true },
}

/** The same for who may only read them. */
const shownLevels: TableConfig = {
  ...levels,
  tCols: levels.tCols.map(({ colComponent, ...column }) => ({
    ...column,
    colComponent: { ...colComponent!, cp_options: { ...colComponent!.cp_options, readOnly: true } },
  })),
  tOptions: {},
}

/** Who approves one kind of request, level by level. */
export default class ApproverManagementEntryCtrl extends ApprovalScreen {
  static refs = ['tableConfig', 'tabDefs']
  readonly isNew = this.context.keys.length === 0
  readonly tabDefs: TabDefinition[] = [{ id: 'General', title: 'General', active: true, colDefs }]
  header: Row = {}
  /** The grid of levels; nothing until the chain has arrived. */
  tableConfig: TableConfig | undefined = undefined
  /** Levels that are stored. */
  #levelCount = 0
  readonly #basePath = basePathOf(this.context)
  readonly #requestId = new EntryId(this.#basePath)

  /**
   * Until the grid exists only edits count. After that a differing number of rows is enough: with
   * 2 levels stored, a third row makes this true even while it is blank.
   */
  override get hasChanges(): boolean {
    const rows = this.find<Grid>(levels.tName)?.rows
    return isEdited(this) || Boolean(rows && rows.length !== this.#levelCount)
  }

  override async open(): Promise<void> {
    const approval_grp_no = Number(this.context.params.approval_grp_no)
    // A new chain starts with an empty header and no levels, without a call to the service.
    const coming = askAlongside(async () =>
      this.isNew ? { header: {}, detail: [] } : chains.getApproverControl({ approval_grp_no }),
    )
    const opened = await openScreen(this, { part: 'Approvals' })
    if (!opened) return
    this.permission = opened.permission
    await this.attempt(async () => {
      const { header, detail } = await coming
      this.#levelCount = detail.length
      // The grid knows a level's place as seq_number, so the stored order is renamed on the way
      // in.
      const tRows = detail.map(({ apvctrlm_order, ...level }) => ({ ...level, seq_number: apvctrlm_order }))
      Object.assign(this, { header, tableConfig: { ...(this.permission === '1' ? shownLevels : levels), tRows } })
    })
    // The table is set only once the chain has arrived, so its absence here means that loading
    // failed, and the user is taken to the base path.
    if (!this.tableConfig && !this.closed) redirect(this.#basePath)
  }

  /** A level of the supervisor names nobody. */
  changeLevel({ rowData }: CellChange): void {
    // Save accepts a level that has either the parent flag or named employees; emptying the list
    // keeps a row from carrying both.
    if (rowData.apvctrlm_by_parent) rowData.apvctrlm_by_emp_defines = []
  }

  /**
   * Checks run from the header to the rows, and the first that fails ends the save before anything
   * is sent.
   */
  async save(): Promise<void> {
    const detail = this.find<Grid>(levels.tName)?.rows ?? []
    if (!checkFields(this.header, colDefs) || detail.some((level) => mark(level, noRules()))) return
    if (!detail.length) return this.warnOfNoRows()
    if (detail.some((level) => !level.apvctrlm_by_parent && isBlank(level.apvctrlm_by_emp_defines)))
      return notyHelper.notify(t('You need to assign Parent or By Employees'), 'error')
    await this.attempt(async () => {
      // The chain's own number goes beside the header instead of in it; for a new chain it is
      // undefined.
      const { apvctrl_no, ...header } = this.header
      const send = this.isNew ? chains.create : chains.update
      const saved = await whileSaving(() => send({ apvctrl_no, header, detail } as never, this.#requestId))
      // Edits and row count are both reset before the route changes, or hasChanges would stay true
      // after a level was added: 3 rows against 2 stored.
      forgetEdits(this)
      this.#levelCount = detail.length
      if (this.closed) return
      const path = `${this.#basePath}/${saved.approval_grp_no}`
      // The path is built from the saved group, which may differ from the one opened. When it is
      // the same, the page is reloaded to show what was stored.
      if (path === this.context.path) reload()
      else redirect(path)
      const names = saved.powerless.join(', ')
      if (names) this.warn(t('Record saved. But these approvers can not decide yet: {{names}}', { names }))
      else this.tell('Record saved.')
    })
  }

  delete(): void {
    // If the call fails, the move is never reached and the chain stays on show.
    this.askFirst(async () => {
      await chains.delete({ apvctrl_no: this.header.apvctrl_no as number })
      if (!this.closed) moveTo(this.#basePath)
    })
  }
}
