import dayjs from 'dayjs'

/** The date that it is on this device. */
export const today = (): string => dayjs().format('YYYY-MM-DD')

/** A date field keeps what was typed into it, also when that is no date. */
export const isDate = (value: unknown): value is string =>
  typeof value === 'string' && dayjs(value).format('YYYY-MM-DD') === value && dayjs(value).isValid()
