import { observable, observableRef } from 'mobx'
import { describeRefusal, type Translate } from './describeRefusal.ts'
import { events } from './events.ts'
import { HttpFailure, isUnreachable } from './http.ts'
import { Unsupported } from '../device/Unsupported.ts'

export type NoticeType = 'alert' | 'success' | 'warning' | 'error' | 'warn' | 'info'

export interface NoticeButton {
  text: string
  danger?: boolean
  /** The cursor begins here rather than at the first: a key pressed unseen, or a scanner's Enter, changes nothing. */
  isHarmless?: boolean
  /** Runs after the notice has closed. */
  press: () => void
}

export interface NoticeOptions {
  /** Veils the page behind. True when absent. Without buttons the next click or key closes the notice. */
  modal?: boolean
  layout?: 'topRight' | 'topCenter' | 'topLeft' | 'center'
  /**
   * Milliseconds, or false to stay until closed. 3000 when absent; a refusal stays at least as long as it takes to read.
   * A notice with buttons never times out.
   */
  timeout?: number | false
  progressBar?: boolean
  buttons?: NoticeButton[]
  /** Stays until one of its buttons is pressed; a notice that comes meanwhile is shown afterwards. */
  insists?: boolean
  /** A second line in large type, to be read from an arm's length. */
  large?: string
  /** Picture in place of the type's own. */
  icon?: 'offline' | 'online'
  /** Runs after the notice has closed. */
  done?: () => void
  /** Runs in place of an answer when the user has gone without one. */
  abandoned?: () => void
}

interface FailureOptions extends NoticeOptions {
  /** What was tried, translated; it stands before the reason. */
  before?: string
  /** In place of the one that follows from the answer. */
  type?: NoticeType
}

export interface Notice extends NoticeOptions {
  id: number
  type: NoticeType
  text: string
}

/** The notice on screen; a new one closes the one before. */
export const notices = observable({ current: undefined as Notice | undefined }, { current: observableRef })

/** A question veils the page: nothing beneath it may be pressed, nor read out as if it could be. */
export const isPageAsked = (): boolean => Boolean(notices.current?.modal && notices.current.buttons?.length)

let lastId = 0
let postponed: Notice | undefined

export const notyHelper = {
  /** Shows a notice. The text is shown as text, never as markup. */
  notify(text: string, type: NoticeType = 'alert', options: NoticeOptions = {}): void {
    const notice: Notice = {
      modal: true,
      layout: 'topRight',
      timeout: 3000,
      progressBar: true,
      ...options,
      id: ++lastId,
      type,
      text,
    }
    if (notice.timeout) notice.timeout = Math.max(notice.timeout, readingTimeOf(notice))
    if (notices.current?.insists) {
      if (notice.insists || !postponed?.insists) postponed = notice
      return
    }
    notyHelper.close()
    notices.current = notice
  },

  /** Shows a failed call in the service's own words, translated where a translator is given. */
  displayError(failure: unknown, translate?: Translate, { before, type, ...options }: FailureOptions = {}): void {
    if (failure instanceof HttpFailure && failure.isTold) return
    if (translate && isLostWrite(failure)) return tellLostWrite(failure, translate)
    const { status, data } = failure instanceof HttpFailure ? failure : { status: -1, data: undefined }
    const key = data?.error_description || data?.statusText || textWithoutReply(failure, Boolean(translate))
    const text = translate ? describeRefusal({ ...data, error_description: key }, translate) : key
    notyHelper.notify(
      before ? `${before.trim()} ${text}` : text,
      type ?? (status === 200 ? 'success' : status > 0 || failure instanceof Unsupported ? 'warning' : 'error'),
      options,
    )
  },

  /** Closes the open notice, unless it insists on an answer. */
  close(): void {
    if (!notices.current?.insists) end()
    else if (!postponed?.insists) postponed = undefined
  },

  /** A button of the open notice was pressed. */
  answer(button: NoticeButton): void {
    end()
    button.press()
    if (postponed && !notices.current) notices.current = postponed
    postponed = undefined
  },
}

// Whoever comes next must not read a question about another's records, nor answer it under his own name.
events.on('signedOut', () => {
  const open = [notices.current, postponed].filter((notice) => notice !== undefined)
  notices.current = open.find(({ buttons }) => !buttons)
  postponed = undefined
  for (const { buttons, abandoned } of open) if (buttons) abandoned?.()
})

/** Milliseconds that a refusal needs to be read; 0 for any other notice. */
export const readingTimeOf = ({ type, text }: Pick<Notice, 'type' | 'text'>): number =>
  /^(warn|error)/.test(type) ? 3000 + 1000 * Math.ceil(Math.max(text.length - 40, 0) / 20) : 0

function end() {
  const closing = notices.current
  notices.current = undefined
  closing?.done?.()
}

/** Without an answer of the service, such as when a proxy has given up waiting for one. */
const isLostWrite = (failure: unknown): failure is HttpFailure =>
  failure instanceof HttpFailure && isUnreachable(failure) && !failure.data && Boolean(failure.request.id)

/** The service may have stored it: taken for failed, it would be entered twice. */
function tellLostWrite({ listing }: HttpFailure, translate: Translate) {
  const text = listing
    ? translate('This may or may not have been saved. Please look in "{{list}}" before you enter it again.', {
        list: translate(listing.replace(/^.*\//, '')),
      })
    : translate('It is not known whether this was saved. Please check before you enter it anew.')
  const buttons = [{ text: translate('Ok'), press: () => undefined }]
  notyHelper.notify(text, 'warning', { timeout: false, buttons })
}

function textWithoutReply(failure: unknown, isTranslated: boolean): string {
  if (!(failure instanceof HttpFailure)) return (failure instanceof Error && failure.message) || 'Unknown error'
  if (failure.status === -1) return 'Cannot connect to server. Please check internet connection and try again.'
  // The translations know each status by its number; newer HTTP versions send no words of their own.
  return (!isTranslated && failure.message) || `HTTP ${failure.status}`
}
