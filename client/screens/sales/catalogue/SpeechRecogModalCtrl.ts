import { modalHelper } from '../../../core/modals.ts'
import { Screen } from '../../../core/screen.ts'
import { deviceShell } from '../../../device/deviceShell.ts'
import type ProductListCtrl from './ProductListCtrl.ts'

/** iOS never stops listening by itself, so the user has this long, in milliseconds. */
const speakingTime = 2000

/** Listens for the product that the catalogue is to search for. */
export default class SpeechRecogModalCtrl extends Screen {
  isListening = false

  async listen(): Promise<void> {
    if (this.isListening) return
    this.isListening = true
    const timer = setTimeout(() => this.#stop(), speakingTime)
    await (this.context.opener as ProductListCtrl).listen()
    clearTimeout(timer)
    this.isListening = false
    this.closeModal()
  }

  closeModal(): void {
    modalHelper.close(this.context.modalName)
  }

  override close(): void {
    super.close()
    if (this.isListening) this.#stop()
  }

  #stop() {
    deviceShell.stopListening().catch(() => undefined)
  }
}
