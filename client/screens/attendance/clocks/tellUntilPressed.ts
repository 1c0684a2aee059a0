import { type NoticeType, notyHelper } from '../../../core/notices.ts'
import { t } from '../../../core/translations.ts'

/** A notice that stays until its one button is pressed. Both texts are translation keys. */
export const tellUntilPressed = (text: string, type: NoticeType, press = () => {}, button = 'OK'): void =>
  notyHelper.notify(t(text), type, { timeout: false, buttons: [{ text: t(button), press }] })
