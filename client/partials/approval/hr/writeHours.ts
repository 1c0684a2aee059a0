import { t } from '../../../core/translations.ts'

/** "7 Hr(s) 45 Min(s)" */
export function writeHours(hours: number): string {
  const minutes = Math.round(hours * 60)
  return `${Math.trunc(minutes / 60)} ${t('Hr(s)')} ${minutes % 60} ${t('Min(s)')}`
}
