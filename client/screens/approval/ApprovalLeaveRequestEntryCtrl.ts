import { compareStructural, reaction } from 'mobx'
import { ApprovalRequest, type Budget, type SeenRequest } from '../../../common/actions/approval/approvalRequest.ts'
import { earliestEnd, noDate, requestDayCount, requestGroups } from '../../../common/rules/approvalRequests.ts'
import { noteLength } from '../../../common/rules/usualLength.ts'
import { askOver } from '../../core/askBetween.ts'
import { notyHelper } from '../../core/notices.ts'
import { entityResource, resource, type Row } from '../../core/resource.ts'
import { t } from '../../core/translations.ts'
import { isDate } from '../../forms/dates.ts'
import { requestedDay } from '../../forms/dateValue.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import { leaveTypeOptions } from '../../forms/personnelOptions.ts'
import { refuse } from '../../forms/validation.ts'
import { field, halfDay, ownFields, period, select } from './approvalFields.ts'
import ApprovalTransEntryCtrl from './ApprovalTransEntryCtrl.ts'
import { keepInOrder } from './keepInOrder.ts'

const mandatory = true

/** A request for leave, counted against one of the employee's budgets. */
export default class ApprovalLeaveRequestEntryCtrl extends ApprovalTransEntryCtrl {
  static refs = ['budgets', 'types']
  readonly title = 'Leave'
  /** The leave types of which the employee has days left. */
  types: Row[] = []
  /** The budgets of the chosen leave type. */
  budgets: Budget[] = []

  protected get fields(): ColumnDefinition[] {
    const { isNew, budgets } = this
    const types = isNew ? { ...leaveTypeOptions, data: this.types } : leaveTypeOptions
    const data = budgets.map((budget) => ({ id: budget.budget_no, text: describe(budget) }))
    return [
      ownFields.number,
      select('aprdt_objective', 'Leave Type', types, { mandatory }),
      ...(isNew ? [select('budget_no', 'Leave budget', { data, placeholder: 'Select Budget' }, { mandatory })] : []),
      ownFields.date,
      ...period('aprdt_start_date', 'aprdt_end_date', 'YYYY-MM-DD', mandatory, requestedDay),
      halfDay('aprdt_time_options'),
      ...(isNew ? [field('entitled', 'Entitled', { readonly: true })] : []),
      field('aprdt_date_nums', 'Days', { readonly: true }),
      field('aprdt_description', 'Description', { mandatory, options: { maxLength: noteLength } }),
      ownFields.applicant,
      field('aprq_approval_document', 'File', { type: 'fileupload' }),
      ownFields.status,
    ]
  }

  protected start(today: string): Row {
    return { approval_group: requestGroups.leave, aprdt_start_date: today, aprdt_end_date: today }
  }

  protected override async readOffers(employee: number | null, today: string) {
    if (employee === null) {
      this.obstacle = "Your user isn't tied to an employee."
      return
    }
    this.types = await readTypes(employee, today, { budget_balance: { $gt: 0 } })
    if (this.types.length) return
    this.obstacle = (await readTypes(employee, today)).length
      ? 'You have no days of leave left.'
      : 'No days of leave have been granted to you yet. Please ask HR.'
  }

  override async open(): Promise<void> {
    await super.open()
    if (!this.isNew) return
    const record = this.approvalRequestHeader
    keepInOrder(record, 'aprdt_start_date', 'aprdt_end_date')
    reaction(
      () => record.aprdt_objective as number | null,
      (type) => void this.#offerBudgets(type),
    )
    reaction(
      () => [record.budget_no, record.aprdt_start_date, record.aprdt_end_date, record.aprdt_time_options].map(orNull),
      () => this.calculateLeaveDays(),
      { equals: compareStructural },
    )
  }

  /** Days and entitlement show once a budget is chosen. Only a single day can be halved. */
  calculateLeaveDays(): void {
    const record = this.approvalRequestHeader
    const { aprdt_start_date: start, aprdt_end_date: end } = record
    const budget = this.budgets.find(({ budget_no }) => budget_no === record.budget_no)
    const hasDates = isDate(start) && isDate(end)
    if (hasDates && start < end) record.aprdt_time_options = null
    record.entitled = budget?.budget_balance ?? null
    record.aprdt_date_nums = budget && hasDates ? requestDayCount(start, end, record.aprdt_time_options) : null
    if (!record.aprdt_objective)
      notyHelper.notify(t('Please, Select type of Leave first.'), 'warning', { modal: false })
  }

  protected override async prepare() {
    const entries = Object.entries(this.approvalRequestHeader)
    const row = Object.fromEntries(entries.filter(([name]) => name.startsWith('aprdt_')))
    const { entitled, ...header } = Object.fromEntries(entries.filter(([name]) => !(name in row)))
    const [field, trouble] = (await findTrouble(row, header.budget_no as number, entitled as number)) ?? []
    if (!field)
      return {
        appRgHeader: { ...header, aprq_sum_date_nums: row.aprdt_date_nums },
        appRqDetail: [{ seq_number: 1, ...row }],
      }
    refuse(this.approvalRequestHeader, field, trouble!)
    return undefined
  }

  protected sendApproval(seen: SeenRequest) {
    return askOver(seen, (sent) => resource(ApprovalRequest).approve(sent))
  }

  override cancel(): void {
    this.askFirst(
      () => this.leaveAfter(() => resource(ApprovalRequest).cancelLeaveApprove(this.seen), 'Record saved.'),
      'Do you want to take this decision back? The request then waits again.',
    )
  }

  async #offerBudgets(approval_no: number | null) {
    const record = this.approvalRequestHeader
    this.budgets = []
    record.budget_no = null
    if (!approval_no) return
    const isWanted = () => !this.closed && record.aprdt_objective === approval_no
    try {
      const { data } = await resource(ApprovalRequest).getBudgets({ approval_no })
      if (isWanted()) this.budgets = data
    } catch (failure) {
      if (isWanted()) notyHelper.displayError(failure, t)
    }
  }
}

const orNull = (value: unknown) => value ?? null

/** The leave types of which an employee has a budget that can be asked of and fits more conditions. */
async function readTypes(budget_emp_no: number, today: string, more: Row = {}): Promise<Row[]> {
  const { data } = await entityResource('Approval', ['approval_no']).getSelectOptions({
    where: leaveTypeOptions.where,
    orderColumn: leaveTypeOptions.sorting.column,
    orderDirection: 'ASC',
    group: 'approval_no',
    join: {
      type: 'belongsTo',
      model: 'ApprovalBudget',
      target: { foreignKey: 'approval_no', targetKey: 'budget_approval_no' },
      attributes: [],
      required: true,
      where: {
        budget_emp_no,
        $or: [{ budget_end_date: { $gte: earliestEnd(today) } }, { budget_end_date: noDate }],
        budget_flag: 1,
        budget_sys_delete_flag: 0,
        ...more,
      },
    },
  })
  return data
}

function describe({ budget_start_date, budget_end_date, budget_balance }: Budget): string {
  const [start, end] = [budget_start_date, budget_end_date].map((date) => (date === noDate ? '-' : date))
  return t('Start date : {{start}} , End date : {{end}} , Balance : {{balance}}', {
    start,
    end,
    balance: budget_balance,
  })
}

/** Why the budget, as it stands now, doesn't bear a leave, after the date that has to change. */
async function findTrouble(row: Row, budget_no: number, entitled: number): Promise<[string, string] | undefined> {
  const [from, to] = ['aprdt_start_date', 'aprdt_end_date'] as const
  const days = row.aprdt_date_nums as number
  if (days > entitled) return [to, t('Days selected is more than balace')]
  const budget = await resource(ApprovalRequest).getBudget({ approval_no: row.aprdt_objective as number, budget_no })
  const { budget_start_date: start, budget_end_date: end, budget_balance: balance } = budget
  if (start !== noDate && end !== noDate) {
    const early = [from, to].find((field) => (row[field] as string) < start)
    if (early) return [early, t('Leave type start on {{date}}', { date: start })]
    const late = [from, to].find((field) => (row[field] as string) > end)
    if (late) return [late, t('Leave type expired on {{date}}', { date: end })]
  }
  return balance < days
    ? [to, t('Days more than budget balance on this type (Budget balance is {{balance}})', { balance })]
    : undefined
}
