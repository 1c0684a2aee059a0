import { autorun } from 'mobx'
import { type RefObject, useEffect } from 'react'
import { root } from '../../core/root.ts'
import { route } from '../../core/router.ts'
import { takeFocus } from '../takeFocus.ts'

/**
 * Names the window after a page's heading, as it stands at the moment. Whoever has followed a link begins at the field
 * that asks for it, else at the heading.
 */
export function usePageHeading(place: RefObject<HTMLElement | null>, isReadable: boolean, isModal: boolean): void {
  useEffect(() => {
    const page = place.current
    if (!isReadable || !page) return
    takeFocus(page)
    // A dialog has a name of its own, and holds the focus.
    if (isModal) return
    let hasBegun = route.entry <= 1
    const begin = () => {
      const heading = page.querySelector('h1')
      if (hasBegun || !heading) return
      hasBegun = true
      if (page.querySelector('[data-autofocus]') || isBusy(page)) return
      heading.tabIndex = -1
      heading.focus({ preventScroll: true })
    }
    const name = () => {
      begin()
      const record = page.querySelector('h1')?.dataset.record
      // Whoever has several records open, or works for several companies, knows the windows apart.
      document.title = [record, nameOf(page), root.compName, 'KestrovaERP'].filter(Boolean).join(' – ')
    }
    const stop = autorun(name)
    const watched = new MutationObserver(name)
    watched.observe(page, { childList: true, subtree: true, characterData: true, attributeFilter: ['data-record'] })
    return () => {
      stop()
      watched.disconnect()
    }
  }, [place, isReadable, isModal])
}

/** Whoever types already, or answers a question, is left alone. */
const isBusy = (page: HTMLElement) =>
  page.contains(document.activeElement) || Boolean(document.activeElement?.closest('[role$="dialog"], input, textarea'))

/** A heading without the small type beside it. That of a paper on the page is in the paper's language. */
const nameOf = (page: HTMLElement) =>
  [...(page.querySelector('h1:not(article h1)')?.childNodes ?? [])]
    .filter(({ nodeName }) => nodeName !== 'SMALL')
    .map(({ textContent }) => textContent)
    .join('')
    .trim()
