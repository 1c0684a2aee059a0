import { keepValues } from '../../device/keepValues.ts'
import { redirect, route } from '../router.ts'
import { loadParts } from '../translations.ts'
import type { TutorialStep } from './TutorialStep.ts'

interface Tutorial {
  name: string
  steps: TutorialStep[]
}

const device = keepValues('qel_ut', 'values')
const pending = 'NT'
const keyOf = (name: string, what: 'show' | 'begun') =>
  btoa(encodeURIComponent(`UT.${name}.${what}`)).replaceAll('=', '')
const isWanted = async (name: string) => (await device.read<boolean>(keyOf(name, 'show'))) !== false

/** Guided tours that lead through several screens. What the user has seen of them stays on the device. */
export const userTutorial = {
  /** Lets the screens run a tour from now on, in place of one not finished. */
  setNextTutorial: (name: string, steps: TutorialStep[]): Promise<void> => device.write(pending, { name, steps }),

  /** The same, but only the first time on this device. */
  async setFirstTutorial(name: string, steps: TutorialStep[]): Promise<void> {
    if (await device.read<boolean>(keyOf(name, 'begun'))) return
    await device.write(keyOf(name, 'begun'), true)
    await userTutorial.setNextTutorial(name, steps)
  },

  removeNextTutorial: (): Promise<void> => device.remove(pending),
  dontShowAgain: (name: string): Promise<void> => device.write(keyOf(name, 'show'), false),
  showAgain: (name: string): Promise<void> => device.write(keyOf(name, 'show'), true),
  /** The first of these tours that the user hasn't asked to be spared. One that the device can't tell of is passed over. */
  async shouldShow(names: readonly string[]): Promise<string | undefined> {
    const wanted = await Promise.all(names.map((name) => isWanted(name).catch(() => false)))
    return names[wanted.indexOf(true)]
  },

  /**
   * Runs the steps of the recorded tour that belong to the current screen. Screens call it once their content stands.
   */
  async loadNextTutorial(): Promise<void> {
    const tutorial = await device.read<Tutorial>(pending).catch(() => undefined)
    if (!tutorial) return
    const { name, steps } = tutorial
    const { path } = route
    const isHere = ({ locationPath }: TutorialStep) => locationPath === path
    const own = steps.filter(isHere)
    if (!own.length || !(await isWanted(name).catch(() => true))) return
    const [{ showTour }] = await Promise.all([import('./showTour.ts'), loadParts('Main')])
    if (route.path !== path) return
    const before = steps[steps.findIndex(isHere) - 1]
    const after = steps[steps.findLastIndex(isHere) + 1]
    showTour(own, {
      back: before && (() => redirect(before.locationPath)),
      next: after && (() => redirect(after.locationPath)),
      done: () => void userTutorial.removeNextTutorial(),
      skip: () => void userTutorial.removeNextTutorial(),
      again:
        own[0]?.allowDontShow === false
          ? undefined
          : (isAgain) => void (isAgain ? userTutorial.showAgain(name) : userTutorial.dontShowAgain(name)),
    })
  },
}
