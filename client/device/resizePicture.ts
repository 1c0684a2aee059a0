/** Width in pixels of the photos that leave a device. */
const width = 300

/** A photo, or what a camera shows now, scaled down as a JPEG data URL. */
export async function resizePicture(source: string | HTMLVideoElement): Promise<string> {
  const picture = await createImageBitmap(typeof source === 'string' ? await (await fetch(source)).blob() : source)
  const height = Math.round((picture.height * width) / picture.width)
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const context = canvas.getContext('2d')!
  context.imageSmoothingQuality = 'high'
  // A transparent ground would become black.
  context.fillStyle = '#ffffff'
  context.fillRect(0, 0, width, height)
  context.drawImage(picture, 0, 0, width, height)
  picture.close()
  return canvas.toDataURL('image/jpeg', 0.85)
}
