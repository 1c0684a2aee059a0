import type { Mailing } from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import { t } from '../../../core/translations.ts'
import { workSchedules } from './PlanningScreen.ts'

/**
 * Waits for the mails of a save and tells what keeps the schedule from being known to all: who has no address, whose is
 * refused, and whether some still wait. Nothing when all have left.
 */
export async function describeMailing({ batch, mails, unreached }: Mailing): Promise<string[]> {
  // The plans are stored, and their mails with them: a lost answer is no reason to save again.
  const outcome = await workSchedules.getMailing({ batch }).catch(() => undefined)
  const { refused = [], kept = [] } = outcome ?? {}
  const [unknown, refusing, waiting] = [unreached, refused, kept].map((people) => ({ names: people.join(', ') }))
  const lacks = [
    ...(unreached.length ? [t('No e-mail address is known for: {{names}}', unknown)] : []),
    ...(refused.length ? [t('The mail server refuses the address of: {{names}}', refusing)] : []),
    ...(kept.length
      ? [t('The mail server does not take the e-mails yet of: {{names}}. They are sent as soon as it does.', waiting)]
      : []),
    ...(outcome
      ? []
      : [t('Some e-mails have not been sent yet. They are sent as soon as the mail server takes them.')]),
  ]
  return outcome && lacks.length && mails > kept.length + refused.length
    ? [t('Work schedule has been sent.'), ...lacks]
    : lacks
}
