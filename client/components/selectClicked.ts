/** The box in which the user has clicked since he came to it. */
let clicked: HTMLInputElement | undefined

/**
 * Selects the text of a box that is clicked, so that what is typed next replaces it. The browser gives up what was selected
 * before the click, as in a slide's first box or after a look into another window: a 5 would make 15 or 51 of 1. So the
 * first click selects it once more; the next one places the cursor.
 */
export function selectClicked(box: HTMLInputElement): void {
  box.select()
  if (box === clicked) return
  clicked = box
  box.addEventListener('blur', () => (clicked = undefined), { once: true })
  const { value } = box
  setTimeout(() => {
    if (box === clicked && box.value === value) box.select()
  })
}
