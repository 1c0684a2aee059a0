/** From when to when an employee works here; dates are "YYYY-MM-DD". */
export interface Employment {
  emp_datejoined: string | null
  emp_dateresigned: string | null
  emp_dateretired: string | null
  emp_daterejoined: string | null
  /** His return before that, from which on he was here until he left once more. */
  emp_former_return?: string | null
}

/** Whether somebody works here on a date. The day of his leaving is none any more. */
export const isEmployed = (worker: Employment, date: string): boolean =>
  (worker.emp_datejoined ?? date) <= date && !hasLeft(worker, date)

/**
 * Whether a date lies before somebody's return from a leaving that his dates don't tell any more, since he has left again
 * or the old one was cleared. Whoever was away then is known only by what was done about it. His return may also stand as
 * his date of joining, as a new contract has it.
 */
export function isBeforeReturn(worker: Employment, date: string): boolean {
  if (worker.emp_datejoined !== null && date < worker.emp_datejoined) return true
  if (worker.emp_former_return && date < worker.emp_former_return) return true
  const back = worker.emp_daterejoined
  const isTold = [worker.emp_dateresigned, worker.emp_dateretired].some((left) => left && back && left <= back)
  return back !== null && date < back && !isTold
}

/** Whether a generation or a copied week may plan somebody on a date: before a return nobody is expected. */
export const isExpected = (worker: Employment, date: string): boolean =>
  isEmployed(worker, date) && !isBeforeReturn(worker, date)

/** Whether somebody has left by a date and hasn't come back since. Whoever hasn't begun yet has not left. */
export function hasLeft(worker: Omit<Employment, 'emp_datejoined'>, date: string): boolean {
  const back = worker.emp_daterejoined
  const isGone = (left: string | null) => left !== null && left <= date && !(back && left <= back && back <= date)
  return isGone(worker.emp_dateresigned) || isGone(worker.emp_dateretired)
}
