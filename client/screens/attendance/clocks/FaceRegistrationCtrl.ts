/*
 * Plugs a computer's webcam into the shared registration flow: opening checks access and starts
 * the stream, and a press runs registerChosen, which calls capture back for the resized picture.
 */
import { clockRoutes } from '../../../../common/actions/attendance/clocks/clockRoutes.ts'
import { replace } from '../../../core/router.ts'
import { t } from '../../../core/translations.ts'
import { deviceShell } from '../../../device/deviceShell.ts'
import { resizePicture } from '../../../device/resizePicture.ts'
import { Webcam } from '../../../device/Webcam.ts'
import { FaceRegistrationScreen } from './FaceRegistrationScreen.ts'
import { tellUntilPressed } from './tellUntilPressed.ts'

/** Registers faces with a computer's webcam. */
export default class FaceRegistrationCtrl extends FaceRegistrationScreen {
  readonly webcam = new Webcam()

  override async open(): Promise<void> {
    if (!(await this.openRegistration())) return
    // Leaves before isOpen is set and before the webcam is started.
    if (deviceShell.isDeviceShellApp()) return replace(clockRoutes.facesMobile)
    this.isOpen = true
    if (!Webcam.isOffered()) return tellUntilPressed('This browser does not support camera access.', 'error')
    await this.webcam.start().catch(({ name }: Error) => {
      // The start may fail only after the user has left, and the message must not appear then.
      if (!this.closed) tellUntilPressed(t('There was an error with accessing the camera stream: ') + t(name), 'error')
    })
  }

  override close(): void {
    super.close()
    this.webcam.stop()
  }

  takePhoto(): Promise<void> {
    return this.registerChosen()
  }

  protected capture(): Promise<string> {
    // Thrown within registerChosen's try, so the failure is displayed and canTake becomes true
    // again.
    if (!this.webcam.isReady) throw new Error('The camera shows no picture.')
    return resizePicture(this.webcam.video)
  }
}
