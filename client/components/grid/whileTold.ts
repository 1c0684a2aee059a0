import { notyHelper } from '../../core/notices.ts'
import { t } from '../../core/translations.ts'

/** Shows a notice as long as some work lasts. Answers nothing when it fails, which the user is then told. */
export async function whileTold<T>(text: string, work: () => Promise<T>): Promise<T | undefined> {
  notyHelper.notify(t(text), 'alert', { timeout: false })
  try {
    const result = await work()
    notyHelper.close()
    return result
  } catch (failure) {
    notyHelper.displayError(failure, t)
    return undefined
  }
}
