import { endedSignIn } from '../core/endedSignIn.ts'
import { notyHelper } from '../core/notices.ts'
import { t } from '../core/translations.ts'

/** No quantity, price or discount has so many figures in a row. */
export const isBarcode = (text: string): boolean => /\d{8}/.test(text)

/** Whether the cursor is in a text, which takes what is scanned there, such as a serial number for a remark. */
export function isInText(): boolean {
  const box = document.activeElement
  const isText = box instanceof HTMLInputElement ? box.type === 'text' && !box.inputMode : box?.tagName === 'TEXTAREA'
  return isText && !endedSignIn.isShown
}

/** Says that a code went nowhere: its user is busy with something else, but sees the page. */
export const refuseScan = (code: string): void =>
  notyHelper.notify(t('{{code}} was not added. Please scan it again after this.', { code }), 'warning', {
    modal: false,
    timeout: 10_000,
  })
