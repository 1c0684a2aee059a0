/*
 * Generates work schedules for a period and shows who was planned and who lacks a week pattern.
 * The chosen department or employees fill `employees`; a generation checks the input, sends the
 * ticked and active ones in batches, and adds each answer to two tables and a count. From the
 * second table a dialog opens for an employee's week pattern, after which he alone is planned,
 * with the period chosen by then, and leaves that table. Rows live in the tables' `tRows`, which
 * the two getters expose.
 */
import dayjs from 'dayjs'
import type { GeneratedEmployee, NamedEmployee } from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import type { Noticed } from '../../../../common/actions/replies.ts'
import { dateRangeLimit } from '../../../../common/actions/attendance/schedules/workSchedule.ts'
import { daysBetween } from '../../../../common/rules/businessDays.ts'
import { askOver } from '../../../core/askBetween.ts'
import { modalHelper } from '../../../core/modals.ts'
import { notices, notyHelper } from '../../../core/notices.ts'
import { entityResource, type Row } from '../../../core/resource.ts'
import { root } from '../../../core/root.ts'
import { tellNotice } from '../../../core/tellNotice.ts'
import { t } from '../../../core/translations.ts'
import { isDate, today } from '../../../forms/dates.ts'
import { type EmployeeItem, toEmployeeItem } from '../../../forms/employeeItem.ts'
import { employeeOptions } from '../../../forms/personnelOptions.ts'
import type { TableConfig, TableOptions } from '../../../forms/tableConfig.ts'
import { mark, noRules, refuse } from '../../../forms/validation.ts'
import { PlanningScreen, workSchedules } from './PlanningScreen.ts'

/**
 * The ids are sent as `periodId` and are also compared in the code below: '4' shifts the start
 * month back to that of its quarter, '5' has its two dates checked. Changing an id means changing
 * those places too.
 */
export const periods = [
  { id: '1', text: 'This Week', conditions: { numMonth: 0, numWeek: 1, week: 'tw' } },
  { id: '2', text: 'Next Week', conditions: { numMonth: 0, numWeek: 1, week: 'nw' } },
  { id: '3', text: 'This Month And Next Month', conditions: { numMonth: 2, numWeek: null, week: null } },
  { id: '4', text: 'This Quarter And Next Quarter', conditions: { numMonth: 6, numWeek: null, week: null } },
  { id: '5', text: 'From date to date', conditions: { numMonth: null, numWeek: null, week: null } },
]

/** Employees in one request. */
const requestLimit = 100

interface EmployeeChoice extends EmployeeItem {
  /**
   * Needed because employees chosen by hand are searched without regard to `emp_active`, so the
   * list can hold inactive ones.
   */
  isActive: boolean
  /** A generation has looked at this line, which now shows whether he is active. */
  isMarked?: boolean
}

/** Plans a period for many employees from their week patterns. */
export default class WorkScheduleGenarateCtrl extends PlanningScreen {
  /**
   * The keys double as field names: a refusal names one of them to say which input it belongs to.
   */
  values = {
    periodId: null as string | null,
    dateFrom: today(),
    dateTo: today(),
    deptId: null as number | null,
    empId: null as number[] | null,
  }
  employees: EmployeeChoice[] = []
  /**
   * Sum over all batches of the last generation, set back to 0 when the next one starts.
   */
  rowAffected = 0
  /** The period of the last generation if that was answered and found nothing to do. */
  emptyPeriod: string | undefined = undefined
  tableEmpGeneratedConfig = tableOf('empGenerated')
  tableEmpNoPatternConfig = tableOf('empNoPattern', {
    colTools: true,
    colToolOptions: { url: (row) => this.editEmployee(row) },
  })
  /**
   * Number of the latest call of `loadEmployees`; an answer that belongs to a lower number is out
   * of date.
   */
  #loads = 0

  override async open(): Promise<void> {
    await this.enter('page')
  }

  get employeeOptions() {
    const { deptId } = this.values
    // Without a department the `emp_deptid` condition is left out altogether, so the options
    // aren't bound to one.
    return { ...employeeOptions, multiple: true, where: { emp_active: 1, ...(deptId && { emp_deptid: deptId }) } }
  }

  get empGenerated(): Row[] {
    // This is the table's own array, not a copy, so pushing to it adds rows to the table.
    return this.tableEmpGeneratedConfig.tRows!
  }

  get empNoPattern(): Row[] {
    return this.tableEmpNoPatternConfig.tRows!
  }

  chooseDepartment(): Promise<void> {
    // Chosen employees take precedence over the department in `loadEmployees`, so an old choice
    // would hide the new department.
    this.values.empId = null
    return this.loadEmployees()
  }

  /** Lists the chosen employees, else the active ones of the department. */
  async loadEmployees(): Promise<void> {
    const { deptId, empId } = this.values
    // Counted before the early return below, so that clearing both choices also outdates a request
    // that is still running.
    const turn = ++this.#loads
    this.employees = []
    if (!empId?.length && !deptId) return
    try {
      const { data } = await entityResource<NamedEmployee & { emp_active: number }>('Employee', []).search({
        ...(empId?.length ? { emp_id: empId } : { emp_active: 1, emp_deptid: deptId }),
        orderColumn: 'emp_code',
        limit: 9999999,
      })
      // Answers may arrive in another order than they were asked for; only the latest call may
      // fill the list.
      if (turn === this.#loads)
        this.employees = data.rows.map((row) => ({ ...toEmployeeItem(row), isActive: row.emp_active === 1 }))
    } catch (failure) {
      this.tell(failure)
    }
  }

  async genarateWorkSchedule(): Promise<void> {
    // Blank fields come before wrong dates, and only the first problem found is told.
    const [field, refusal] = this.#findBlank() ?? this.#findWrongDate() ?? []
    if (field) return refuse(this.values, field, refusal!, 'error')
    if (mark(this.values, noRules())) return
    const ids = this.prepareData()
    // The last results go before the check for active employees, so a run that finds none leaves
    // empty tables instead of old rows.
    this.rowAffected = 0
    this.emptyPeriod = undefined
    this.tableEmpGeneratedConfig.tRows = []
    this.tableEmpNoPatternConfig.tRows = []
    if (!ids.length) return notyHelper.notify(t('None activated employee.'), 'warning')
    await this.#whileTold('Generate in progress...', () => this.sendToServer(ids))
  }

  /** Gives every line its mark, and answers who is ticked and active. */
  prepareData(): number[] {
    // Unticked lines are marked as well, since the mark says that a generation looked, not that it
    // planned.
    for (const employee of this.employees) employee.isMarked = true
    return this.employees.filter(({ isChecked, isActive }) => isChecked && isActive).map(({ emp_id }) => emp_id)
  }

  /** Sends the employees a hundred at a time, one request after the other, and adds the answers up. */
  async sendToServer(ids: readonly number[]): Promise<void> {
    const told: Noticed[] = []
    // 250 employees make three requests, of 100, 100 and 50. `closed` is looked at before each, so
    // a closed screen sends no more, though the answer under way is still added.
    for (let start = 0; start < ids.length && !this.closed; start += requestLimit) {
      // If a request fails, the loop ends here; rows from earlier batches stay in the tables.
      const answer = await this.#generate(ids.slice(start, start + requestLimit))
      const { rowAffected, empGenerated, empNoPattern } = answer
      told.push(answer)
      this.rowAffected += rowAffected
      this.empGenerated.push(...asRows(empGenerated))
      this.empNoPattern.push(...asRows(empNoPattern))
    }
    // People without a pattern are something to do, so the period counts as empty only if nothing
    // was affected and nobody is listed there.
    if (!this.rowAffected && !this.empNoPattern.length) this.emptyPeriod = this.#period().text
    tellNotice(...told)
  }

  editEmployee(row: Row): void {
    // The dialog gets a copy, so that setting its fields doesn't alter the table's row.
    root.viewParams = { ...row }
    modalHelper.showModal({
      id: 'EmployeeWeekPatternModal',
      title: `${row.emp_code as string}:${row.text as string}`,
      templateUrl: 'hr/EmployeeWeekPatternModal',
      opener: this,
    })
  }

  /** Plans an employee who has just been given his week pattern. */
  async onWeekPatternUpdated(empId: number): Promise<void> {
    // The dates are checked anew, because they can have been edited since the generation that
    // listed this employee.
    const [field, refusal] = this.#findWrongDate() ?? []
    if (field) return refuse(this.values, field, refusal!, 'error')
    await this.attempt(async () => {
      const { empGenerated, empNoPattern, ...told } = await this.#generate([empId])
      tellNotice(told)
      // He still lacks a pattern, so he stays in the second table and nothing is added to the
      // first.
      if (empNoPattern.length) return
      this.empGenerated.push(...asRows(empGenerated))
      this.tableEmpNoPatternConfig.tRows = this.empNoPattern.filter(({ emp_id }) => emp_id !== empId)
      // The count is that of the generation itself, but never "0 employees" above a list of some.
      this.rowAffected ||= empGenerated.length
    })
  }

  /**
   * Holds only while `periodId` is one of the ids in `periods`; a generation refuses a blank one
   * before it gets here.
   */
  #period = () => periods.find(({ id }) => id === this.values.periodId)!

  /** The first field that lacks a value, with what the user is told. */
  #findBlank(): [field: string, text: string] | undefined {
    if (!this.values.periodId) return ['periodId', t('Period cannot be blank!')]
    if (this.employees.length) return undefined
    // With a department chosen and still no one listed, the employee field is at fault; otherwise
    // the department is asked for first.
    return this.values.deptId ? ['empId', t('Employee cannot be blank!')] : ['deptId', t('Department connot be blank!')]
  }

  #findWrongDate(): [field: string, text: string] | undefined {
    const { periodId, dateFrom, dateTo } = this.values
    if (periodId !== '5') return undefined
    if (!isDate(dateFrom)) return ['dateFrom', t('Incorrect date from!')]
    // Comparing the strings gives the order of the dates because they are written year first.
    // Equal dates pass, as a period of one day.
    if (!isDate(dateTo) || dateTo < dateFrom) return ['dateTo', t('Incorrect date to!')]
    // A distance of exactly `dateRangeLimit` is still allowed.
    if (daysBetween(dateFrom, dateTo) <= dateRangeLimit) return undefined
    const limit = `${t('Date range too long! Maximum range is')} ${dateRangeLimit} ${t('days.')}`
    return ['dateTo', `${limit} ${t('Please choose another date to')}`]
  }

  #generate(ids: readonly number[]) {
    const { deptId, dateFrom, dateTo } = this.values
    const { id, conditions } = this.#period()
    const now = dayjs(today())
    // The month counts from 1, while dayjs counts from 0. For the quarters in August, `month()` is
    // 7 and 7 % 3 is 1, so 1 + 7 - 1 gives 7, July; other periods send 8. Both dates go along
    // whatever the period.
    const data = {
      deptId,
      supEmpId: null,
      subEmpId: null,
      employees: ids.map((emp_id) => ({ emp_id, isChecked: true })),
      periodId: id,
      year: now.year(),
      startMonth: 1 + now.month() - (id === '4' ? now.month() % 3 : 0),
      conditions: { ...conditions, dateFrom, dateTo },
    }
    return askOver({ workSchedules: { data } }, (sent) => workSchedules.genarateWorkSchedule(sent))
  }

  async #whileTold(text: string, work: () => Promise<void>) {
    notyHelper.notify(t(text), 'alert', { timeout: false })
    // Must be read right after the notice is given and before the work starts, to know that notice
    // again later.
    const told = notices.current
    await this.attempt(work)
    // If the work told something itself, such as a failure or a result, that notice is now the
    // current one and must stay open.
    if (notices.current === told) notyHelper.close()
  }
}

const asRows = (employees: readonly GeneratedEmployee[]): Row[] => employees.map((employee) => ({ ...employee }))

function tableOf(tName: string, options: TableOptions = {}): TableConfig {
  const tCols = [
    { colHead: 'Employee code', colField: 'emp_code', ordering: true },
    { colHead: 'Employee name', colField: 'text', ordering: true },
  ]
  // The given options come last, so a table can override `notCardView`.
  return { tName, tCols, tSearches: [], tRows: [], tOptions: { notCardView: true, ...options } }
}
