import { notyHelper } from './notices.ts'
import { t } from './translations.ts'
import { whileLoading } from './whileLoading.ts'

/** Runs what a button does behind the loading overlay, and shows why it failed. */
export const tryCall = (work: () => Promise<unknown>): Promise<unknown> =>
  whileLoading(work).catch((failure: unknown) => notyHelper.displayError(failure, t))
