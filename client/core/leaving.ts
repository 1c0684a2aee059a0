import type { RouteEntry } from '../../common/routes/routes.ts'
import { cart } from './cart.ts'
import { isAwaitingSignIn } from './endedSignIn.ts'
import { modalHelper } from './modals.ts'
import { notices, notyHelper } from './notices.ts'
import type { Screen } from './screen.ts'
import { t } from './translations.ts'
import { isSaving } from './whileSaving.ts'

/** What a screen says about being left, beyond having changes. */
export interface LeaveGuard {
  /** True while the user must be asked on the way to this route. */
  holds: (next: RouteEntry) => boolean
  /** Translation key of the question; the common one when absent. */
  question?: string
  /** Where "Yes" leads, whatever other page was asked for. */
  exit?: string
  /** Runs in place of the question; the page stays. */
  instead?: () => void
}

/** The open screens, modal pages among them, and what some of them say; the newest last. */
let screens: readonly Screen[] = []
let guards: readonly { screen: Screen; guard: LeaveGuard }[] = []

/** From now on nobody leaves the screen without a question while it has changes. */
export function guardChanges(screen: Screen): void {
  screens = [...screens.filter((one) => !one.closed && one !== screen), screen]
}

/** Lets a screen have a say in each change of route until it closes. The answer ends that before. */
export function guardLeaving(screen: Screen, guard: LeaveGuard): () => void {
  const entry = { screen, guard }
  guards = [...guards.filter((one) => !one.screen.closed), entry]
  return () => {
    guards = guards.filter((one) => one !== entry)
  }
}

/** Something typed would be lost with the page. */
export const hasChanges = (): boolean => screens.some((screen) => !screen.closed && screen.hasChanges)

/** Slides and dialogs that their user has typed in. They close without a question, and yet he would miss it. */
let typedIn: readonly Screen[] = []

/** A control tells that its user has typed or chosen something. */
export function noteTyping(screen: Screen): void {
  if (screen.context.modalName && !typedIn.includes(screen))
    typedIn = [...typedIn.filter(({ closed }) => !closed), screen]
}

/** Something typed, picked or being saved would be missed, though nobody need ask about it when the page is left. */
export const hasTyped = (): boolean =>
  hasChanges() || isSaving() || typedIn.some(({ closed }) => !closed) || cart.count() > 0

/** A page whose user is asked before he leaves it, be it empty yet: at a till the next goods come any moment. */
export const isGuarded = (): boolean => guards.some(({ screen }) => !screen.closed)

/** Nobody is asked any more: the user has said yes, or has lost his session. */
export function giveUpChanges(): void {
  screens = []
  typedIn = []
  guards = []
}

/** True while a form is being saved: whoever left it now couldn't know what became of it. The user is told so. */
export function isHeldBySave(): boolean {
  // A page that is hidden until its user is back stays too, and nobody would see a notice there.
  if (isAwaitingSignIn()) return true
  // A question on screen, such as whether to try again, keeps the place.
  if (isSaving() && !notices.current?.insists)
    notyHelper.notify(t('This is still being saved. Please wait until it is done.'), 'warning', { modal: false })
  return isSaving()
}

/** True when the way to a route is free. Else the user is asked, and `leave` runs once he has said yes. */
export function mayLeave(next: RouteEntry | undefined, leave: (exit?: string) => void): boolean {
  if (isHeldBySave()) return false
  const found = next && guards.findLast(({ screen, guard }) => !screen.closed && guard.holds(next))?.guard
  if (!found && !hasChanges()) return true
  if (found?.instead) found.instead()
  else
    ask(found?.question, () => {
      giveUpChanges()
      leave(found?.exit)
    })
  return false
}

/** Closes a modal page for its user, who is asked first if he has typed something there. */
export function closeModalPage(id: string): void {
  if (isHeldBySave()) return
  const screen = screens.find((one) => !one.closed && one.context.modalName === id)
  dropTyped(screen, () => modalHelper.close(id))
}

/** Runs what takes the place of something typed on a page that stays open. Its user is asked first if there is any. */
export function dropTyped<T>(screen: Screen | undefined, drop: () => T): T | undefined {
  if (!screen?.hasChanges) return drop()
  ask(undefined, () => void drop())
  return undefined
}

function ask(question = 'Leave without saving?', press: () => void) {
  const buttons = [
    { text: t('Yes'), press },
    // A key pressed unseen, or a scanner's Enter, loses nothing.
    { text: t('No'), isHarmless: true, press: () => undefined },
  ]
  notyHelper.notify(t(question), 'alert', { timeout: false, buttons })
}
