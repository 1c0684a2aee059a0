import 'driver.js/dist/driver.css'
import './showTour.css'
import { type Driver, driver } from 'driver.js'
import { events } from '../events.ts'
import { t } from '../translations.ts'
import type { TutorialStep } from './TutorialStep.ts'

interface Ways {
  /** Opens the screen before this one; absent on the tour's first. */
  back?: () => void
  /** Opens the screen after this one; absent on the tour's last. */
  next?: () => void
  /** The user has seen the last step of the whole tour. */
  done: () => void
  /** The user doesn't want the tour. */
  skip: () => void
  /** Takes the user's answer to "Do not show again"; absent where he isn't asked. */
  again?: (isWanted: boolean) => void
}

/**
 * Points at the elements of one screen, one after the other. Whoever would rather work just works on: the tour never
 * stands in the way.
 */
export function showTour(steps: readonly TutorialStep[], { back, next, done, skip, again }: Ways): void {
  const leave = (tour: Driver, way?: () => void) => {
    tour.destroy()
    way?.()
  }
  const isLast = (index = 0) => index === steps.length - 1
  const tour = driver({
    popoverClass: 'kv-tour',
    overlayOpacity: 0,
    allowPageInteraction: true,
    focus: 'none',
    waitForElement: 3000,
    nextBtnText: t('Next'),
    prevBtnText: t('Back'),
    doneBtnText: t(next ? 'Next' : 'Done'),
    closeBtnLabel: t('Skip'),
    progressText: '{{current}} / {{total}}',
    steps: steps.map(({ element, intro, position }) => ({
      element,
      popover: { description: t(intro), side: position },
    })),
    onPrevClick: (_element, _step, { driver: running, index }) =>
      index ? running.movePrevious() : leave(running, back),
    onCloseClick: (_element, _step, { driver: running }) => leave(running, skip),
    onDoneClick: (_element, _step, { driver: running }) => leave(running, next ?? done),
    onPopoverRender: (popover, { index }) => {
      // Not shown, but screen readers call the box by it.
      popover.title.textContent = t('Guided tour')
      if (index === 0 && back) {
        popover.previousButton.disabled = false
        popover.previousButton.classList.remove('driver-popover-btn-disabled')
      }
      if (isLast(index) && !next && again) popover.footer.before(askAgain(again))
    },
    onDestroyed: () => stop(),
  })
  const stop = events.on('routeChanged', () => tour.destroy())
  tour.drive()
}

function askAgain(answer: NonNullable<Ways['again']>): HTMLElement {
  const box = document.createElement('input')
  box.type = 'checkbox'
  box.addEventListener('change', () => answer(!box.checked))
  const label = document.createElement('label')
  label.append(box, t('Do not show again'))
  return label
}
