import { addDays } from '../../../common/rules/businessDays.ts'
import type { Chance } from '../sales/chance.ts'

/** What is open of a party's document. */
export interface OpenItem {
  no: number
  party: number
  reference: string
  date: string
  due: string
  open: number
}

/** When a party pays. */
export interface Habit {
  /** Days after the due date from which a document is paid on the next pay day. */
  delay: number
  /** Days of the month, none after the 28th. */
  payDays: readonly number[]
}

export interface Payment {
  party: number
  day: string
  items: OpenItem[]
}

/**
 * The payments up to today, oldest first. A credit waits for a payment that is larger; `disputed` is the share of
 * invoices that are never paid.
 */
export function planPayments(
  items: readonly OpenItem[],
  habitOf: (party: number) => Habit,
  today: string,
  chance: Chance,
  disputed = 0,
): Payment[] {
  const payments = new Map<string, Payment>()
  for (const item of items) {
    if (item.open < 0 || chance.happens(disputed)) continue
    const day = nextPayDay(item, habitOf(item.party))
    if (day > today) continue
    const key = `${day} ${item.party}`
    if (!payments.has(key)) payments.set(key, { party: item.party, day, items: [] })
    payments.get(key)!.items.push(item)
  }
  const planned = [...payments.values()].sort((one, other) => one.day.localeCompare(other.day))
  for (const credit of items.filter(({ open }) => open < 0)) {
    const isFit = ({ party, day, items: paid }: Payment) =>
      party === credit.party && day > credit.date && sumOpen(paid) > -credit.open
    planned.find(isFit)?.items.push(credit)
  }
  return planned
}

/** What is open of some documents together. */
export const sumOpen = (items: readonly OpenItem[]): number =>
  items.reduce((cents, { open }) => cents + Math.round(open * 100), 0) / 100

function nextPayDay({ date, due }: OpenItem, { delay, payDays }: Habit): string {
  let day = [addDays(due, delay), date].sort()[1]!
  while (!payDays.includes(Number(day.slice(8)))) day = addDays(day, 1)
  return day
}
