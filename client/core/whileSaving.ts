import { observable, runInAction } from 'mobx'

const saves = observable.box(0)

/** A form or a decision is being saved. */
export const isSaving = (): boolean => saves.get() > 0

/**
 * Runs the calls that save a form or a decision. Until they have ended nobody leaves its page, for he would take it for
 * not saved and enter it again; when an answer doesn't come he is asked whether to try again.
 */
export async function whileSaving<T>(work: () => Promise<T>): Promise<T> {
  runInAction(() => saves.set(saves.get() + 1))
  try {
    return await work()
  } finally {
    runInAction(() => saves.set(saves.get() - 1))
  }
}
