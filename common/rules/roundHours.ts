/** Minutes as hours with two decimals, as they are stored. */
export const toHours = (minutes: number): number => Math.round((minutes * 100) / 60) / 100

/** Hours as they are paid: the nearest quarter. Time sheets and the board that approves them both round here. */
export const roundPaid = (hours: number): number => Math.round(hours * 4) / 4

/** Hours have two decimals, and so have their sums. */
export const addHours = (hours: readonly (number | null | undefined)[]): number =>
  hours.reduce<number>((sum, one) => sum + Math.round((one ?? 0) * 100), 0) / 100
