export interface PictureSettings {
  from: 'camera' | 'library'
  /** 1 to 100. */
  quality: number
  /** Longest side in pixels; the picture's own when absent. */
  size?: number
  format: 'JPEG' | 'PNG'
  direction: 'FRONT' | 'BACK'
  /** The user may edit the picture. */
  edit?: boolean
  /** A copy goes to the device's photo album. */
  saveCopy?: boolean
}

/** Takes or chooses a picture and answers it as a data address. Fails when the user cancels; browsers ask for a file. */
export async function takePicture(settings: PictureSettings): Promise<string> {
  const { Camera, CameraDirection } = await import('@capacitor/camera')
  const editable = settings.edit ? 'in-app' : 'no'
  const taken =
    settings.from === 'camera'
      ? await Camera.takePhoto({
          cameraDirection: settings.direction === 'BACK' ? CameraDirection.Rear : CameraDirection.Front,
          saveToGallery: settings.saveCopy,
          editable,
          webUseInput: true,
        })
      : (await Camera.chooseFromGallery({ editable, webUseInput: true })).results[0]
  if (!taken?.webPath) throw new Error('Selection cancelled.')
  return shrink(await (await fetch(taken.webPath)).blob(), settings)
}

async function shrink(file: Blob, { size, quality, format }: PictureSettings): Promise<string> {
  const picture = await createImageBitmap(file)
  const scale = Math.min(1, (size ?? Infinity) / Math.max(picture.width, picture.height))
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(picture.width * scale)
  canvas.height = Math.round(picture.height * scale)
  canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height)
  picture.close()
  const type = `image/${format.toLowerCase()}`
  return canvas.toDataURL(type, quality / 100).replace(type, `image/${format}`)
}
