import decodeQR from 'qr/decode.js'

const surface = { width: 800, height: 600 }

/** Makes a reader of QR codes in a camera's picture; none in a browser that can't draw. */
export function openCodeReader(): ((video: HTMLVideoElement) => string | undefined) | undefined {
  const canvas = Object.assign(document.createElement('canvas'), surface)
  const context = canvas.getContext('2d', { willReadFrequently: true })
  if (!context) return undefined
  return (video) => {
    const scale = Math.min(1, surface.width / video.videoWidth, surface.height / video.videoHeight)
    const [width, height] = [Math.floor(video.videoWidth * scale), Math.floor(video.videoHeight * scale)]
    context.drawImage(video, 0, 0, width, height)
    try {
      return decodeQR(context.getImageData(0, 0, width, height), { timeLimit: 100 })
    } catch {
      return undefined
    }
  }
}
