import { observable } from 'mobx'
import { events } from './events.ts'
import { HttpFailure } from './http.ts'

/** The user's sign-in is over while something typed stands on the page: the page is hidden until he has signed in again. */
export const endedSignIn = observable({ isShown: false })

let answered: Promise<boolean> | undefined
let answer: (isBack: boolean) => void = () => undefined

/** Hides the page. True once its user has signed in again, false when what he typed was given up. */
export function awaitSignIn(): Promise<boolean> {
  answered ??= new Promise<boolean>((resolve) => (answer = resolve)).finally(() => {
    answered = undefined
  })
  endedSignIn.isShown = true
  return answered
}

/** Whether the page waits for its user, so that nobody leaves it. */
export const isAwaitingSignIn = (): boolean => Boolean(answered)

/** Ends the wait of all calls that the sign-in has held up. A page that was given up stays hidden until the next. */
export function endWait(isBack: boolean): void {
  answer(isBack)
  if (isBack) endedSignIn.isShown = false
}
events.on('routeChanged', () => {
  endedSignIn.isShown = false
})

/** What had to go on under a sign-in that is over. Nobody need be told. */
export const toldAsEnded = (): HttpFailure =>
  Object.assign(new HttpFailure(401, 'Session expired. Please re-login.', undefined, renewal), { isTold: true })

/** The call that could have gone on with it. */
export const renewal = { method: 'POST', path: '/oauth/token' } as const
