/*
 * Feeds the shared registration flow with photos from takePhoto.
 */
import { FaceRegistrationScreen } from './FaceRegistrationScreen.ts'
import { takePhoto } from './takePhoto.ts'

/** Registers faces with the camera of a phone or tablet. */
export default class FaceRegistrationMobileCtrl extends FaceRegistrationScreen {
  override async open(): Promise<void> {
    this.isOpen = await this.openRegistration()
  }

  openCamera(): Promise<void> {
    return this.registerChosen()
  }

  protected capture(): Promise<string | undefined> {
    return takePhoto('BACK')
  }

  /**
   * Skips the base's clearing, so the registered face stays in facePicture when no photo is taken.
   */
  protected override retake(): void {
    void this.openCamera()
  }
}
