import { deviceShell } from '../device/deviceShell.ts'
import type { PhotoSettings } from '../device/DeviceShellService.ts'
import { whileLoading } from './whileLoading.ts'

export interface PictureSettings extends PhotoSettings {
  from: 'camera' | 'library'
  /** 1 to 100. */
  quality: number
  /** Longest side in pixels; the picture's own when absent. */
  size?: number
  /** Greatest width in pixels. */
  width?: number
  format: 'JPEG' | 'PNG'
}

/**
 * Takes or chooses a picture and answers it as a data address. Fails with a message that holds "cancel" when the user
 * gives up. An old phone takes seconds to make it smaller: nobody can save meanwhile, or the record would lack it.
 */
export async function takePicture(settings: PictureSettings): Promise<string> {
  const file = await (settings.from === 'camera' ? deviceShell.takePhoto(settings) : deviceShell.choosePhoto(settings))
  return whileLoading(() => shrink(file, settings))
}

async function shrink(file: Blob, { size, width = Infinity, quality, format }: PictureSettings): Promise<string> {
  const picture = await createImageBitmap(file)
  const scale = Math.min(1, width / picture.width, (size ?? Infinity) / Math.max(picture.width, picture.height))
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(picture.width * scale)
  canvas.height = Math.round(picture.height * scale)
  const pen = canvas.getContext('2d')!
  // A JPEG has no transparent ground: it would become black.
  if (format === 'JPEG') {
    pen.fillStyle = '#ffffff'
    pen.fillRect(0, 0, canvas.width, canvas.height)
  }
  pen.drawImage(picture, 0, 0, canvas.width, canvas.height)
  picture.close()
  const type = `image/${format.toLowerCase()}`
  return canvas.toDataURL(type, quality / 100).replace(type, `image/${format}`)
}
