/** Minutes as hours with two decimals, as they are stored. */
export const toHours = (minutes: number): number => Math.round((minutes * 100) / 60) / 100

/** Minutes as they are paid: the nearest quarter of an hour. */
const payMinutes = (minutes: number): number => Math.round(minutes / 15) * 15

/** Hours as they are paid. Two decimals are whole minutes first, so that 20 minutes, kept as 0.33, stay 20. */
export const roundPaid = (hours: number): number => toHours(payMinutes(Math.round(hours * 60)))

/** Hours have two decimals, and so have their sums. */
export const addHours = (hours: readonly (number | null | undefined)[]): number =>
  hours.reduce<number>((sum, one) => sum + Math.round((one ?? 0) * 100), 0) / 100
