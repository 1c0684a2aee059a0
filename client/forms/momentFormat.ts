import { companyTime } from '../device/companyTime.ts'
import { spokenFormat } from './spokenFormat.ts'

/**
 * A date or time as text, e.g. in "DD/MM/YYYY HH:mm". With "local" a value without a zone is UTC. Points in time
 * show as the company's clocks do.
 * Empty for nothing, for "0000-00-00" and for what can't be read.
 */
export function momentFormat(value: string | Date | null | undefined, format: string, options?: 'local'): string {
  if (!value || (typeof value === 'string' && value.startsWith('0000-00-00'))) return ''
  const isZoneless =
    typeof value === 'string' && /\d{2}:\d{2}(:\d{2}(\.\d+)?)?$/.test(value) && !/[+-]\d{2}:\d{2}$/.test(value)
  const point = companyTime.show(options === 'local' && isZoneless ? `${value.replace(' ', 'T')}Z` : value)
  return point.isValid() ? point.format(spokenFormat(format)) : ''
}
