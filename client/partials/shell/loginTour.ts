import 'driver.js/dist/driver.css'
import { driver } from 'driver.js'
import { t } from '../../core/translations.ts'

/** Leads a newcomer through the login form. */
export function showLoginTour(canScan: boolean): void {
  const steps: [element: string, text: string, side: 'top' | 'bottom'][] = [
    ['[name=cboCompanies]', 'You only need to SCAN QR for the first time. System will remember registered companies and you can select from here.', 'bottom'],
    ['[name=inputUsername]', 'Fill in username', 'top'],
    ['[name=inputPassword]', 'Fill in password', 'top'],
    ['form [type=submit]', 'Click SIGN IN button and you are ready to use', 'top'],
  ]
  if (canScan) steps.unshift(['[data-tour=scan]', 'QR can be found from the KestrovaERP registration email or the Setup & Utilities menu.', 'top'])
  driver({
    nextBtnText: t('Next'),
    prevBtnText: t('Back'),
    doneBtnText: t('Done'),
    steps: steps.map(([element, description, side]) => ({ element, popover: { description: t(description), side } })),
  }).drive()
}
