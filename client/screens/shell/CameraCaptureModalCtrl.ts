import { cameraCaptureServices } from '../../core/cameraCaptureServices.ts'
import { modalHelper } from '../../core/modals.ts'
import { Screen } from '../../core/screen.ts'

/** A picture over the whole screen. The next click, Enter, Escape or the device's back button closes it. */
export default class CameraCaptureModalCtrl extends Screen {
  imgSrc = cameraCaptureServices.getImg()
  #stop = new AbortController()
  #isLeaving = false

  override async open(): Promise<void> {
    const { signal } = this.#stop
    // "Back" leaves the picture, not the page beneath.
    history.pushState(history.state, '')
    window.addEventListener('popstate', this.#leave, { signal })
    window.addEventListener(
      'keydown',
      (event) => {
        if (event.key !== 'Enter' && event.key !== 'Escape') return
        event.preventDefault()
        event.stopPropagation()
        this.hide()
      },
      { signal, capture: true },
    )
  }

  hide(): void {
    // A second step back would leave the form beneath.
    if (!this.#isLeaving) history.back()
    this.#isLeaving = true
  }

  #leave = () => modalHelper.close(this.context.modalName)

  override close(): void {
    super.close()
    this.#stop.abort()
  }
}
