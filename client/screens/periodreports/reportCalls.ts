import { orderCalls, salesCalls } from '../../../common/actions/periodreports/periodReports.ts'
import type { PeriodReport } from '../../../common/routes/periodReports.ts'
import { pathFields } from '../../../common/rules/pathFields.ts'
import type { Row } from '../../forms/tableConfig.ts'
import { fillPath } from '../../core/encoding.ts'
import { HttpFailure } from '../../core/http.ts'
import { call } from '../../core/resource.ts'
import { today } from '../../forms/dates.ts'
import { failAsNotFound } from '../../forms/failAsNotFound.ts'
import { reportKinds } from './reportKinds.ts'

const isLike = (report: PeriodReport) => (other: Pick<PeriodReport, 'group' | 'period' | 'level' | 'cut'>) =>
  other.group === report.group &&
  other.period === report.period &&
  other.level === report.level &&
  other.cut === report.cut

const callOf = (report: PeriodReport) => (report.kind === 'Order' ? orderCalls : salesCalls).find(isLike(report))

/** What a row or a path calls a field that the next level asks by. */
const otherNames: Readonly<Record<string, string>> = {
  hour: 'add_hour',
  week: 'week_number',
  year: 'year_number',
  st_no: 'hd_store',
  srce_no: 'hd_source',
  slmn_no: 'hd_salesman',
  dbtr_no: 'dbtor_no',
  dbtor_no: 'dbtr_no',
}

/**
 * The values that fill a path; an hour is told in two ways, of which the row's own is the one at the company's place.
 */
function valuesFor(path: string, row: Row): Row {
  const fields = pathFields(path)
  return Object.fromEntries(
    fields.map((field) => [
      field,
      (field === 'hour' ? row.add_hour : undefined) ?? row[field] ?? row[otherNames[field] ?? ''],
    ]),
  )
}

/** Asks for what a level shows. `params` are those of its path. */
export async function askReport<Reply>(report: PeriodReport, params: Row, page: Row): Promise<Reply> {
  const { action } = callOf(report)!
  const { hd_type1, bilctrl_doc, hasTillSwitch } = reportKinds[report.kind]
  const usual = { hd_trandate: today(), ...(hasTillSwitch && { pos_sales_only: 0 }) }
  const values = { ...usual, ...params, hd_type1, bilctrl_doc }
  const asked = valuesFor(action.path, values)
  // After midnight an hour's documents are still those of the day before.
  const day = report.period === 'Today' ? { hd_trandate: params.hd_trandate } : {}
  const isSalesmansWeeks = report.group === 'Salesman' && report.period === 'Weekly' && report.level === 'figures'
  try {
    // Its address was typed without what it is about; the call would go to another one.
    const isVague = report.level === 'documents' && Object.values(asked).includes(undefined)
    if (isVague) throw new HttpFailure(404, '', undefined, action)
    return (await call(action, { ...asked, ...day, ...page })) as Reply
  } catch (failure) {
    return failAsNotFound(failure, isSalesmansWeeks ? 'Data not found' : undefined)
  }
}

/**
 * Address of a level that a row leads to. What has no place in the path follows as query, so that the page can be
 * loaded anew.
 */
export function addressOf(report: PeriodReport, row: Row): string {
  const all = valuesFor(callOf(report)!.action.path, row)
  // An hour is one of the day that the figures were read on, also after midnight.
  if (report.period === 'Today') all.hd_trandate = row.hd_trandate
  const asked = report.level === 'documents' ? all : { pos_sales_only: all.pos_sales_only }
  return fillPath(report.path, { ...asked, ...valuesFor(report.path, row) }, true)
}
