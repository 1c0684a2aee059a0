export const DigitNumber = {
  /** The number after the last one, 1 at first, in exactly `width` digits; width 0 gives it as it is. */
  get(width: number, last: number | string = 0): string {
    const next = (Number.parseInt(String(last), 10) || 0) + 1
    return String(next).padStart(width, '0').slice(-width)
  },
}
