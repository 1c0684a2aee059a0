import { clockRoutes } from '../../../../common/actions/attendance/clocks/clockRoutes.ts'
import { ExtendedEmployee } from '../../../../common/actions/attendance/clocks/employee.ts'
import { HttpFailure } from '../../../core/http.ts'
import { notyHelper } from '../../../core/notices.ts'
import { openScreen } from '../../../core/openScreen.ts'
import { resource } from '../../../core/resource.ts'
import { Screen } from '../../../core/screen.ts'
import { t } from '../../../core/translations.ts'
import { whileLoading } from '../../../core/whileLoading.ts'
import { mark, noRules, refuse } from '../../../forms/validation.ts'
import { registerFace, toPictureUrl } from './clockPictures.ts'
import { tellUntilPressed } from './tellUntilPressed.ts'

/** Registers employees' faces, one after the other; webcam and phone differ in how the photo is taken. */
export abstract class FaceRegistrationScreen extends Screen {
  readonly choice: { employee: number | null } = { employee: null }
  /** The registered face or the photo just taken, as a data URL. */
  facePicture = ''
  isOpen = false
  /** An employee is chosen whose face may be taken. */
  canTake = false
  #choices = 0

  /** A photo in the size that is sent; nothing when the user takes none. */
  protected abstract capture(): Promise<string | undefined>

  /** Runs when the user wants to replace a registered face. */
  protected retake(): void {
    this.facePicture = ''
    this.canTake = true
  }

  protected async openRegistration(): Promise<boolean> {
    return Boolean(await openScreen(this, { part: 'TimeAttendance', right: clockRoutes.faces, denied: 'page' }))
  }

  /** Follows the select list: shows the face that the chosen employee has already. */
  async afterSelected(): Promise<void> {
    const [emp_id, choice] = [this.choice.employee, ++this.#choices]
    this.canTake = false
    this.facePicture = ''
    notyHelper.close()
    if (!emp_id) return
    const found = await resource(ExtendedEmployee)
      .getEmployeeFaceRegis({ emp_id })
      .catch(() => undefined)
    if (choice !== this.#choices || this.closed) return
    this.canTake = !found?.emp_picture
    if (!found?.emp_picture) return
    this.facePicture = toPictureUrl(found.emp_picture, 'jpg')
    const buttons = [
      { text: t('Re-register'), press: () => this.retake() },
      { text: t('Cancel'), press: () => this.#clear() },
    ]
    notyHelper.notify(t('EmployeeFaceHasBeecRegisted'), 'info', { modal: false, timeout: false, buttons })
  }

  /** Takes a photo and makes it the chosen employee's face. */
  protected async registerChosen(): Promise<void> {
    const { employee } = this.choice
    // The face would go to the employee chosen before.
    if (mark(this.choice, noRules())) return
    if (!employee) return refuse(this.choice, 'employee', t('employee cannot be blank'), 'error')
    this.canTake = false
    try {
      const photo = await this.capture()
      if (!photo) return void (this.canTake = true)
      this.facePicture = photo
      await whileLoading(() => registerFace(employee, photo))
      tellUntilPressed('FaceRegistrationDone', 'success', () => this.#clear())
    } catch (failure) {
      this.facePicture = ''
      this.canTake = true
      const buttons = [{ text: t('OK'), press: () => {} }]
      const isRefused = failure instanceof HttpFailure && failure.data
      notyHelper.displayError(failure, t, isRefused ? { type: 'error', timeout: false, buttons } : {})
    }
  }

  #clear() {
    this.choice.employee = null
    void this.afterSelected()
  }
}
