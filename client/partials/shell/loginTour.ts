import type { TutorialStep } from '../../core/tutorial/TutorialStep.ts'

const step = (element: string, intro: string, position: TutorialStep['position'] = 'top'): TutorialStep => ({
  locationPath: '/Login',
  element,
  intro,
  position,
})

const form = [
  step(
    '[name=cboCompanies]',
    'You only need to SCAN QR for the first time. System will remember registered companies and you can select from here.',
    'bottom',
  ),
  step('[name=inputUsername]', 'Fill in username'),
  step('[name=inputPassword]', 'Fill in password'),
  step('form [type=submit]', 'Click SIGN IN button and you are ready to use'),
]
const scan = step(
  '[data-tour=scan]',
  'QR can be found from the KestrovaERP registration email or the Setup & Utilities menu.',
)

/** Leads a newcomer through the login form. */
export async function showLoginTour(canScan: boolean): Promise<void> {
  const { showTour } = await import('../../core/tutorial/showTour.ts')
  const ignore = () => undefined
  showTour(canScan ? [scan, ...form] : form, { done: ignore, skip: ignore })
}
