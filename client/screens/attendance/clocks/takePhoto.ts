import { cameraService } from '../../../device/cameraService.ts'
import type { PhotoSettings } from '../../../device/DeviceShellService.ts'
import { resizePicture } from '../../../device/resizePicture.ts'

/** A new photo in the size that is sent, as a data URL; nothing when the user takes none. */
export async function takePhoto(direction: PhotoSettings['direction']): Promise<string | undefined> {
  const taken = await cameraService.getPicture(direction)
  if (!taken.success) {
    if (/cancel|no image/i.test(taken.err)) return undefined
    throw new Error(taken.err)
  }
  try {
    return await resizePicture(taken.imageURI)
  } finally {
    URL.revokeObjectURL(taken.imageURI)
  }
}
