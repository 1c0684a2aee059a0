import { observable, observableRef } from 'mobx'
import type { Screen } from './screen.ts'

export interface ModalRequest {
  /** Identifier of the modal page. */
  id: string
  /**
   * A panel that slides over the screen when absent or "default"; "modal" for a centred dialog, "success", "info",
   * "warning" or "danger" for a coloured one.
   */
  type?: string
  title?: string
  /** Page to show, relative to "partials/", e.g. "core/BankModalEntryView". */
  templateUrl: string
  /** Screen built for the page; the page's own when absent. */
  controller?: string
  /** Only an answer or leaving the page beneath ends it: it has no cross, and Escape does nothing. */
  insists?: boolean
  /** The screen that opens it. */
  opener?: Screen
  /** Runs when a modal entry page hands back the key of the record it added. */
  added?: (key: unknown) => void
}

/** Open modal pages, the newest last. What draws them comes with the first one, and notes then where the focus was. */
export const modals = observable({ open: [] as ModalRequest[], areDrawn: false }, { open: observableRef })

export const modalHelper = {
  /** Opens a modal page and answers its id, made unique among the open ones. */
  showModal(request: ModalRequest): string {
    const taken = modals.open.some(({ id }) => id === request.id)
    const id = taken ? `${request.id}_${modals.open.length + 1}` : request.id
    modals.open = [...modals.open, { ...request, id }]
    return id
  },

  /** Closes one modal page, or all. */
  close(id?: string): void {
    modals.open = id === undefined ? [] : modals.open.filter((modal) => modal.id !== id)
  },

  /** Hands the key of a record added in a modal entry page to whoever opened it, and closes the page. */
  closeEntry(id: string, key: unknown): void {
    const modal = modals.open.find((open) => open.id === id)
    modalHelper.close(id)
    modal?.added?.(key)
  },
}
