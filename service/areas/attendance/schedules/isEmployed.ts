/** From when to when an employee works here; dates are "YYYY-MM-DD". */
export interface Employment {
  emp_datejoined: string | null
  emp_dateresigned: string | null
  emp_dateretired: string | null
  emp_daterejoined: string | null
}

/** Whether somebody works here on a date. The day of his leaving is none any more. */
export function isEmployed(worker: Employment, date: string): boolean {
  const back = worker.emp_daterejoined
  const hasLeft = (left: string | null) => left !== null && left <= date && !(back && left <= back && back <= date)
  return (
    (worker.emp_datejoined ?? date) <= date && !hasLeft(worker.emp_dateresigned) && !hasLeft(worker.emp_dateretired)
  )
}
