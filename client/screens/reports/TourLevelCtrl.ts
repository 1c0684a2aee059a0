/*
 * Shows what lies beneath a row of the tour summary: the groups of a day, or, once the address
 * holds a sticker, the bills of that sticker. The context's member picks the road, which supplies
 * routes, labels and paths. `open` begins to read while the screen is still being opened and then
 * turns the rows into pairs of label and value. An empty list means that nothing was sold,
 * `undefined` that there is no answer.
 */
import { fillPath } from '../../core/encoding.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { replace } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import type { Row } from '../../forms/tableConfig.ts'
import type { Fact } from '../periodreports/reportScreen.ts'
import { askTours, tourRoads } from './tourRoads.ts'

/** A head with what it sums: the groups of a day, or the bills of one group at one outlet. */
export interface TourBlock {
  head: Fact[]
  /**
   * A block has either groups or bills, depending on whether the address holds a sticker.
   */
  groups?: Fact[][]
  bills?: Row[]
}

/** The same as the service answers it. */
type FoundBlock = { head: Row; groups?: Row[]; bills?: Row[] }

/** The two levels beneath a summary of the sales to tours. */
export default class TourLevelCtrl extends Screen {
  static refs = ['road', 'blocks']
  readonly road = tourRoads[this.context.member as keyof typeof tourRoads]
  /** Nothing until the answer is there, and after a failure. */
  blocks: TourBlock[] | undefined = undefined

  override async open(): Promise<void> {
    const { date, sticker } = this.context.params
    if (!date) return replace(this.road.route)
    // The service is asked by `datefrom`; `date` stays beside it for the paths that
    // `#describeGroup` fills.
    const asked = { ...this.context.params, datefrom: date }
    const coming = askAlongside(() => (sticker ? this.#readBills(asked) : this.#readGroups(asked)))
    // Whoever is refused goes to the summary, and what was read ahead is left unused.
    if (!(await openScreen(this, { part: 'TourSales', denied: 'page', deniedTo: this.road.route }))) return
    const found = await whileLoading(() => coming)
    this.blocks = found.map(({ head, groups, bills }) => ({
      head: factsOf(head, this.#headLabels),
      groups: groups?.map((group) => this.#describeGroup(group, asked)),
      bills,
    }))
  }

  async #readGroups(asked: Row): Promise<FoundBlock[]> {
    const { road } = this
    const [heads, lines] = await Promise.all([askTours(road, 'DetailHD', asked), askTours(road, 'DetailDT', asked)])
    // All lines go beneath the last head. With heads A and B, A gets an empty list and B every
    // line.
    return heads.map((head) => ({ head, groups: head === heads.at(-1) ? lines : [] }))
  }

  /**
   * Asks for the bills of each head at once, with that head's own store as the outlet. The blocks
   * keep the order of the heads, and one failure fails them all.
   */
  async #readBills(asked: Row): Promise<FoundBlock[]> {
    const heads = await askTours(this.road, 'TransactionHD', asked)
    return Promise.all(
      heads.map(async (head) => ({
        head,
        bills: await askTours(this.road, 'TransactionDT', { ...asked, outlet: head.store_no }),
      })),
    )
  }

  /**
   * The order of the labels is the order on the page. The member's title and field differ by road:
   * agency on one, outlet on the other.
   */
  get #headLabels(): Record<string, string> {
    const { member, sender } = this.road
    if (!this.context.params.sticker)
      return {
        'Tour Guide': 'tourguide',
        [member.title]: member.field,
        Date: 'transdate',
        'Total Sales (RM)': 'totalsales',
      }
    return {
      ...sender,
      'Tour Guide': 'tourguide',
      Outlet: 'outlet',
      Date: 'transdate',
      'Sticker No': 'sticker',
      'Sales (RM)': 'sales',
    }
  }

  /** Its sticker leads to its bills. */
  #describeGroup(line: Row, asked: Row): Fact[] {
    const { route, transactionPath, group } = this.road
    // Filled with the plain sticker, before the text with the number of bills takes its place in
    // the row.
    const path = fillPath(route + transactionPath, { ...asked, sticker: line.sticker }, false)
    const sticker = `${String(line.sticker)} (${t('{{count}} Bills', { count: Number(line.billnum) })})`
    // The fact is found again by its value, as its label is translated by now. Sticker 12 with 3
    // bills reads "12 (3 Bills)" and carries the path.
    return factsOf({ ...line, sticker }, group).map((fact) => (fact.value === sticker ? { ...fact, path } : fact))
  }
}

/**
 * A field that is null or absent becomes an empty text, while a 0 stays "0".
 */
const factsOf = (row: Row, labels: Readonly<Record<string, string>>): Fact[] =>
  Object.entries(labels).map(([label, field]) => ({ label: t(label), value: `${(row[field] ?? '') as string}` }))
