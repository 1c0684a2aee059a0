import { fillPath } from '../../core/encoding.ts'
import { events } from '../../core/events.ts'
import { notyHelper } from '../../core/notices.ts'
import { openScreen } from '../../core/openScreen.ts'
import { replace } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import type { Row } from '../../forms/tableConfig.ts'
import type { Fact } from '../periodreports/reportScreen.ts'
import { askTours, tourRoads } from './tourRoads.ts'

/** A head with what it sums: the groups of a day, or the bills of one group at one outlet. */
export interface TourBlock {
  head: Fact[]
  groups?: Fact[][]
  bills?: Row[]
}

/** The two levels beneath a summary of the sales to tours. */
export default class TourLevelCtrl extends Screen {
  static refs = ['road', 'blocks']
  readonly road = tourRoads[this.context.member as keyof typeof tourRoads]
  /** Nothing until the answer is there, and after a failure. */
  blocks: TourBlock[] | undefined = undefined

  override async open(): Promise<void> {
    const { date, sticker } = this.context.params
    if (!date) return replace(this.road.route)
    if (!(await openScreen(this, { part: 'TourSales', denied: 'page', deniedTo: this.road.route }))) return
    const asked = { ...this.context.params, datefrom: date }
    events.emit('beginLoading')
    try {
      this.blocks = await (sticker ? this.#readBills(asked) : this.#readGroups(asked))
    } catch (failure) {
      if (!this.closed) notyHelper.displayError(failure, t)
    } finally {
      if (!this.closed) events.emit('endLoading')
    }
  }

  async #readGroups(asked: Row): Promise<TourBlock[]> {
    const { road } = this
    const [heads, lines] = await Promise.all([askTours(road, 'DetailHD', asked), askTours(road, 'DetailDT', asked)])
    const groups = lines.map((line) => {
      const path = fillPath(road.route + road.transactionPath, { ...asked, sticker: line.sticker }, false)
      const sticker = `${String(line.sticker)} (${t('{{count}} Bills', { count: Number(line.billnum) })})`
      return factsOf({ ...line, sticker }, road.group).map((fact) =>
        fact.value === sticker ? { ...fact, path } : fact,
      )
    })
    const labels = {
      'Tour Guide': 'tourguide',
      [road.member.title]: road.member.field,
      Date: 'transdate',
      'Total Sales (RM)': 'totalsales',
    }
    return heads.map((head) => ({ head: factsOf(head, labels), groups: head === heads.at(-1) ? groups : [] }))
  }

  async #readBills(asked: Row): Promise<TourBlock[]> {
    const { road } = this
    const labels = {
      ...road.sender,
      'Tour Guide': 'tourguide',
      Outlet: 'outlet',
      Date: 'transdate',
      'Sticker No': 'sticker',
      'Sales (RM)': 'sales',
    }
    const heads = await askTours(road, 'TransactionHD', asked)
    return Promise.all(
      heads.map(async (head) => ({
        head: factsOf(head, labels),
        bills: await askTours(road, 'TransactionDT', { ...asked, outlet: head.store_no }),
      })),
    )
  }
}

const factsOf = (row: Row, labels: Readonly<Record<string, string>>): Fact[] =>
  Object.entries(labels).map(([label, field]) => ({ label: t(label), value: `${(row[field] ?? '') as string}` }))
