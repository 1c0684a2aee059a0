let saves = 0

/** A form or a decision is being saved. */
export const isSaving = (): boolean => saves > 0

/**
 * Runs the calls that save a form or a decision. Until they have ended nobody leaves its page, for he would take it for
 * not saved and enter it again; when an answer doesn't come he is asked whether to try again.
 */
export async function whileSaving<T>(work: () => Promise<T>): Promise<T> {
  saves++
  try {
    return await work()
  } finally {
    saves--
  }
}
