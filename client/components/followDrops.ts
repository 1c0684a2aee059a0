/**
 * What is dragged onto a figure or a date takes its place: dropped between its digits it would make another one, such as
 * 0.05000 of 500. Call once.
 */
export function followDrops(): void {
  addEventListener('drop', (event) => {
    const { target, dataTransfer } = event
    const isFigure = target instanceof HTMLInputElement && target.matches('[inputmode=decimal], [inputmode=numeric]')
    const text = dataTransfer?.getData('text').trim()
    if (!isFigure || target.readOnly || !text) return
    event.preventDefault()
    target.focus()
    target.select()
    document.execCommand('insertText', false, text)
  })
}
