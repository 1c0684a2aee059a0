export const Keyboard = {
  /**
   * Lets the text and password inputs that the page has now be filled through a stand-in at its end, where a phone's
   * keyboard doesn't cover what is typed.
   */
  initUIHandler: (): void => {
    const standIn = (input: HTMLInputElement) => {
      const copy = Object.assign(document.createElement('input'), { type: input.type, value: input.value })
      const form = document.createElement('form')
      form.onsubmit = (event) => {
        event.preventDefault()
        copy.blur()
      }
      copy.onblur = () => {
        // React notices only a value that passes its own setter by, with an event.
        Reflect.set(HTMLInputElement.prototype, 'value', copy.value, input)
        input.dispatchEvent(new Event('input', { bubbles: true }))
        form.remove()
      }
      form.append(copy)
      document.body.append(form)
      copy.focus()
    }
    for (const input of document.querySelectorAll('input')) {
      if (['text', 'password'].includes(input.type)) input.addEventListener('focus', () => standIn(input))
    }
  },
}
