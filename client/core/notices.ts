import { observable } from 'mobx'
import { HttpFailure } from './http.ts'

export type NoticeType = 'alert' | 'success' | 'warning' | 'error' | 'warn' | 'info'

export interface NoticeOptions {
  /** Blocks the page behind. True when absent. */
  modal?: boolean
  layout?: 'topRight' | 'topCenter' | 'center'
  /** Milliseconds, or false to stay until closed. 3000 when absent; a notice with buttons never times out. */
  timeout?: number | false
  progressBar?: boolean
  buttons?: { text: string; danger?: boolean; press: () => void }[]
  /** Runs after the notice has closed. */
  done?: () => void
}

export interface Notice extends NoticeOptions {
  id: number
  type: NoticeType
  text: string
}

/** The notice on screen; a new one closes the one before. */
export const notices = observable({ current: undefined as Notice | undefined })

let lastId = 0

export const notyHelper = {
  /** Shows a notice. The text is shown as text, never as markup. */
  notify(text: string, type: NoticeType = 'alert', options: NoticeOptions = {}): void {
    notyHelper.close()
    notices.current = { modal: true, layout: 'topRight', timeout: 3000, progressBar: true, ...options, id: ++lastId, type, text }
  },

  /** Shows a failed call in the service's own words, translated where a translator is given. */
  displayError(failure: unknown, translate?: (key: string, values?: Record<string, unknown>) => string): void {
    const data = failure instanceof HttpFailure ? failure.data : undefined
    const key =
      data?.error_description ||
      data?.statusText ||
      (failure instanceof Error && failure.message) ||
      (failure instanceof HttpFailure ? 'Cannot connect to server. Please check internet connection and try again.' : 'Unknown error')
    const values = Object.fromEntries((data?.fields ?? []).map((name) => [name, translate?.(name) ?? name]))
    const status = failure instanceof HttpFailure ? failure.status : -1
    notyHelper.notify(translate ? translate(key, values) : key, status === 200 ? 'success' : status > 0 ? 'warning' : 'error')
  },

  close(): void {
    const closing = notices.current
    notices.current = undefined
    closing?.done?.()
  },
}
