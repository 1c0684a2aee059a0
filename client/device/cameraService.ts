import { deviceShell } from './deviceShell.ts'
import type { PhotoSettings } from './DeviceShellService.ts'

/**
 * A photo at an address that the page can show and fetch, or the reason why there is none; it holds "cancel" when the
 * user took none.
 */
export type PictureResult = { success: true; imageURI: string } | { success: false; err: string }

export const cameraService = {
  /** Takes one photo in full quality. Never fails. */
  async getPicture(direction: PhotoSettings['direction']): Promise<PictureResult> {
    try {
      return { success: true, imageURI: URL.createObjectURL(await deviceShell.takePhoto({ direction })) }
    } catch (failure) {
      return { success: false, err: failure instanceof Error ? failure.message : String(failure) }
    }
  },
}
