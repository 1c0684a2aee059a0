import type { MapTiles } from '../../../common/actions/hranalytics/analyses.ts'
import type { CheckIn, CheckInPlace, ReportedEmployee } from '../../../common/actions/hranalytics/reportRows.ts'
import { employeeDisplayName } from '../../../common/rules/employeeNames.ts'
import { t } from '../../core/translations.ts'
import { companyTime } from '../../device/companyTime.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import { type EmployeeItem, toEmployeeItem } from '../../forms/employeeItem.ts'
import { spokenFormat } from '../../forms/spokenFormat.ts'
import { refuse } from '../../forms/validation.ts'
import { periodColumns } from '../attendance/schedules/lookUps.ts'
import { groupRows } from '../../forms/groupRows.ts'
import { analyses, AnalysisScreen } from './AnalysisScreen.ts'
import { titlesOf } from '../../forms/employeeTitles.ts'
import { type MapCenter, MapMarker, OLMap, zoomLimits } from './OLMap.ts'
import { readCheckList } from './readCheckList.ts'
import { type ReportTable } from './reportTable.ts'
import { branchField, departmentField, employeesField, keysOf, thisDay } from './searchFields.ts'

const keyOf = (place: CheckInPlace) =>
  [place.time_checkin_location, place.time_checkin_lat, place.time_checkin_lon].join()
const toItem = (employee: ReportedEmployee) =>
  toEmployeeItem(employee, (named) => `${named.emp_code}: ${employeeDisplayName(named)}`)

const timeOf = ({ time_checkin }: CheckIn): string =>
  companyTime.show(time_checkin).format(spokenFormat('MMM D, YYYY HH:mm'))

/** Where people clocked in and out, on a map. */
export default class EmployeeWhereaboutsCtrl extends AnalysisScreen {
  static refs = ['whereabouts', 'center', 'tiles']
  searches = {
    ...thisDay(),
    branchId: null as number | null,
    departmentId: null as number | null,
    employeeIds: null as number[] | null,
  }
  employees: EmployeeItem[] = []
  whereabouts: CheckIn[] | undefined = undefined
  center: MapCenter = { lat: 0, lon: 0, zoom: 1 }
  tiles: MapTiles | undefined = undefined

  override async open(): Promise<void> {
    if (await this.enter()) this.tiles = await this.ask('tiles', () => analyses.getMapTiles(), { isQuiet: true })
  }

  get fields(): ColumnDefinition[] {
    const { searches } = this
    return [
      ...periodColumns('Date From', 'Date To'),
      branchField(),
      departmentField('departmentId', {
        afterSelected: () => {
          searches.employeeIds = null
          void this.loadEmployees()
        },
      }),
      employeesField('employeeIds', {
        optText: '{{emp_code}}: {{emp_firstname}} {{emp_lastname}}',
        sorting: { column: 'emp_code' },
        where: { emp_active: 1, emp_deptid: searches.departmentId || undefined },
        afterSelected: () => void this.loadEmployees(),
      }),
    ]
  }

  /** The ticked employees' clocks, place by place. */
  get places(): CheckIn[][] {
    const ticked = new Set(this.employees.filter(({ isChecked }) => isChecked).map(({ emp_id }) => emp_id))
    const shown = this.whereabouts?.filter(({ Employee }) => ticked.has(Employee.emp_id)) ?? []
    return groupRows(shown, keyOf).map(([, checkIns]) => checkIns)
  }

  get map(): OLMap {
    const map = new OLMap()
    const nameOf = titlesOf(this.places.flat().map(withoutNickname))
    for (const checkIns of this.places) {
      const [{ time_checkin_lat, time_checkin_lon, time_checkin_location }] = checkIns as [CheckIn]
      const lines = checkIns.map((one) => `${timeOf(one)} ${nameOf(withoutNickname(one))}`)
      map.addMarker(new MapMarker(lines.join('\n'), time_checkin_lat, time_checkin_lon, time_checkin_location))
    }
    return map
  }

  /** The same as a list; a line leads to its place. */
  get checkIns(): ReportTable {
    const checkIns = this.places.flat()
    const titleOf = titlesOf(checkIns.map(({ Employee }) => Employee))
    const lines = checkIns.map((one) => ({
      cells: () => [{ text: `${timeOf(one)} ${titleOf(one.Employee)}`, press: () => this.focusOnEmployee(one) }],
    }))
    return { headings: [{ text: t('Clock in or out'), width: 280 }], lines }
  }

  /** Keys of those who have a check-in in the last answer, ticked or not. */
  get checkedIn(): Set<number> {
    return new Set(this.whereabouts?.map(({ Employee }) => Employee.emp_id))
  }

  async loadEmployees(): Promise<void> {
    const { departmentId, employeeIds } = this.searches
    const chosen = { emp_deptid: departmentId || undefined, emp_id: employeeIds?.length ? employeeIds : undefined }
    const read = async () => (chosen.emp_deptid || chosen.emp_id ? readCheckList({ ...chosen, emp_active: 1 }) : [])
    this.employees = []
    const listed = await this.ask('employees', read, { isQuiet: true })
    if (listed) this.#list(listed)
  }

  async getEmployeeWhereabouts(): Promise<void> {
    if (!this.hasFilled(this.searches, 'dateFrom', 'dateTo')) return
    const { dateFrom, dateTo, branchId, departmentId, employeeIds } = this.searches
    if (!departmentId && !employeeIds?.length)
      return refuse(
        this.searches,
        ['departmentId', 'employeeIds'],
        t('Please select Department or Employee before search'),
        'error',
      )
    const reply = await this.ask('rows', () =>
      analyses.getEmployeeWhereabouts({
        dateSearchFrom: dateFrom,
        dateSearchTo: dateTo,
        branchId: keysOf(branchId),
        departmentId: keysOf(departmentId),
        employeeIds: keysOf(employeeIds),
      }),
    )
    if (!reply) return
    // Those who have left count for their days, though no list offers them.
    this.#list(reply.data.map(({ Employee }) => Employee))
    this.whereabouts = reply.data
    // Without a marker the centre would be the open sea.
    if (this.places.length) this.center = this.map.getCenter()
  }

  #list(employees: readonly ReportedEmployee[]) {
    const listed = new Set(this.employees.map(({ emp_id }) => emp_id))
    const added = groupRows(employees, ({ emp_id }) => emp_id).filter(([emp_id]) => !listed.has(emp_id))
    this.employees.push(...added.map(([, [employee]]) => toItem(employee!)))
  }

  clickEmployeeItem(employee: EmployeeItem): void {
    employee.isChecked = !employee.isChecked
  }

  focusOnEmployee({ time_checkin_lat: lat, time_checkin_lon: lon }: CheckInPlace): void {
    this.center = { lat, lon, zoom: 14 }
  }

  mapZoomIn(): void {
    this.center = { ...this.center, zoom: Math.min(zoomLimits.maxZoom, this.center.zoom + 1) }
  }

  mapZoomOut(): void {
    this.center = { ...this.center, zoom: Math.max(zoomLimits.minZoom, this.center.zoom - 1) }
  }
}

const withoutNickname = ({ Employee }: CheckIn) => ({ ...Employee, emp_nicname: null })
