/**
 * What is pasted or dragged onto a figure or a date takes its place: between its digits it would make another one, such as
 * 0.05000 of 500, and behind a date it would be dropped. What the user has selected of it is replaced alone, and the minus
 * that he has typed ahead stays. Call once.
 */
export function replaceFigures(): void {
  addEventListener('paste', ({ target }) => {
    if (isFigure(target) && target.selectionStart === target.selectionEnd && /\d/.test(target.value)) target.select()
  })
  addEventListener('drop', (event) => {
    const { target, dataTransfer } = event
    const text = dataTransfer?.getData('text').trim()
    if (!isFigure(target) || target.readOnly || !text) return
    event.preventDefault()
    target.focus()
    target.select()
    document.execCommand('insertText', false, text)
  })
}

/** On touch screens a date has no keyboard of its own at first. */
const isFigure = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && ['decimal', 'numeric', 'none'].some((keyboard) => keyboard === target.inputMode)
