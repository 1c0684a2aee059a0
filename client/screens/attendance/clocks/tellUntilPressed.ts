import { type NoticeType, notyHelper } from '../../../core/notices.ts'
import { t } from '../../../core/translations.ts'

/** A notice that stays until its one button is pressed. Text and button are translation keys; `large` stands as it is. */
export const tellUntilPressed = (
  text: string,
  type: NoticeType,
  press = () => {},
  button = 'OK',
  large?: string,
): void => notyHelper.notify(t(text), type, { timeout: false, large, buttons: [{ text: t(button), press }] })
