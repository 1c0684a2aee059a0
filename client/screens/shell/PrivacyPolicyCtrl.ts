import { modalHelper } from '../../core/modals.ts'
import { Screen } from '../../core/screen.ts'
import { loadParts } from '../../core/translations.ts'

/** Says what the application keeps about its users. */
export default class PrivacyPolicyCtrl extends Screen {
  override async open(): Promise<void> {
    await loadParts('PrivacyPolicy')
  }

  leave(): void {
    modalHelper.close(this.context.modalName)
  }
}
