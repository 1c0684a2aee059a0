import type { Mailing } from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import { t } from '../../../core/translations.ts'
import { workSchedules } from './PlanningScreen.ts'

/**
 * Waits for the mails of a save and tells what keeps the schedule from being known to all: who has no address, whose is
 * refused, and whether some still wait. Nothing when all have left.
 */
export async function describeMailing({ batch, mails, unreached }: Mailing): Promise<string[]> {
  // The plans are stored, and their mails with them: a lost answer is no reason to save again.
  const { refused, kept } = await workSchedules.getMailing({ batch }).catch(() => ({ refused: [], kept: mails }))
  const lacks = [
    ...(unreached.length ? [t('No e-mail address is known for: {{names}}', { names: unreached.join(', ') })] : []),
    ...(refused.length ? [t('The mail server refuses the address of: {{names}}', { names: refused.join(', ') })] : []),
    ...(kept ? [t('Some e-mails have not been sent yet. They are sent as soon as the mail server takes them.')] : []),
  ]
  return lacks.length && mails > kept + refused.length ? [t('Work schedule has been sent.'), ...lacks] : lacks
}
