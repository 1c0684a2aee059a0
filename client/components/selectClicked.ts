import { isEntered } from './useKeptSelection.ts'

/**
 * Selects the text of a box that is clicked, so that what is typed next replaces it. The browser gives up what was selected
 * before the click, as in a slide's first box or after a look into another window: a 5 would make 15 or 51 of 1. So it is
 * selected once more, at the latest for the first key: a slow page gets that together with the click.
 */
export function selectClicked(box: HTMLInputElement): void {
  const { value } = box
  const selectAgain = () => {
    clearTimeout(timer)
    box.removeEventListener('keydown', selectAgain)
    if (box === document.activeElement && box.value === value) box.select()
  }
  const timer = setTimeout(selectAgain)
  box.addEventListener('keydown', selectAgain)
  box.select()
}

/** The box in which the user has clicked since he came to it, and the text that stood there. */
let clicked: { box: HTMLInputElement; text: string } | undefined

/** Does so at the first click; the next ones place the cursor, but a double click means the whole text. */
export function selectAtFirst(box: HTMLInputElement): void {
  const { value: text, selectionStart, selectionEnd } = box
  const isAgain = box === clicked?.box && text === clicked.text
  if (isAgain && (selectionStart === selectionEnd || isEntered(box))) return
  clicked = { box, text }
  box.addEventListener('blur', () => (clicked = undefined), { once: true })
  selectClicked(box)
}
