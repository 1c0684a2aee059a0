import { notyHelper } from '../core/notices.ts'
import { t } from '../core/translations.ts'

/** A browser silently drops the end of a pasted text that is too long for its box: the user is told. Call once. */
export function tellCut(): void {
  addEventListener('paste', ({ target, clipboardData }) => {
    const isLine = target instanceof HTMLInputElement
    if ((!isLine && !(target instanceof HTMLTextAreaElement)) || target.readOnly || target.maxLength < 0) return
    const pasted = clipboardData?.getData('text').replace(isLine ? /[\r\n]/g : /\r(?=\n)/g, '') ?? ''
    const { value, selectionStart, selectionEnd, maxLength: limit } = target
    const kept = value.length - ((selectionEnd ?? 0) - (selectionStart ?? 0))
    if (kept + pasted.length <= limit) return
    const text = t('Only {{limit}} characters fit here. The end of the pasted text is missing.', { limit })
    notyHelper.notify(text, 'warning', { modal: false })
  })
}
