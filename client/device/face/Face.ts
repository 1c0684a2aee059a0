import { Webcam } from '../Webcam.ts'
import { displaySize, type Length } from './displaySize.ts'
import { FaceMeasures } from './FaceMeasures.ts'
import { FaceTracker } from './FaceTracker.ts'

/**
 * Tracks a face on a photo or a camera's picture inside a host element, and judges it when the tracking stops. The host
 * gets the events "Face.imageLoaded", "Face.startTracking", "Face.trackConverged" and "Face.cameraTrack.ended".
 */
export class Face extends FaceMeasures {
  readonly element: HTMLElement
  readonly score = 0
  /** The camera's picture is shown as in a mirror. */
  mirrorMode = true
  readonly tracker = new FaceTracker()
  isImageReady = false
  isCamReady = false
  isTracking = false
  readonly canvas = layer('canvas')
  readonly overlay = layer('canvas')
  /** The lines of the last judgement. */
  readonly debugLayer = layer('div', { display: 'none', padding: '4px', background: 'rgba(0, 0, 0, 0.5)' })
  img: HTMLImageElement | undefined
  vdo: HTMLVideoElement | undefined
  readonly #size: [width: Length, height: Length]
  #webcam: Webcam | undefined
  #frame = 0

  /** Without an element of this id the face works on one outside the page. */
  constructor(id: string, width?: Length, height?: Length) {
    super()
    if (width && height)
      throw new Error(
        'Specified both width AND height to this function before image is loaded may cause mis-calculation. Please specify only either width OR height',
      )
    this.element = document.getElementById(id) ?? Object.assign(document.createElement('div'), { id })
    const ofHost = (side: 'width' | 'height') =>
      this.element.style[side] || this.element.getAttribute(side) || undefined
    this.#size = [width ?? ofHost('width'), height ?? ofHost('height')]
    Object.assign(this.element.style, { position: 'relative', padding: '0' })
  }

  drawLoop = (): void => {
    this.#frame = requestAnimationFrame(this.drawLoop)
    this.overlay.getContext('2d')!.clearRect(0, 0, this.overlay.width, this.overlay.height)
    this.positions = this.tracker.positions
    this.tracker.draw(this.overlay)
  }

  startDrawLoop = (): void => this.drawLoop()
  stopDrawLoop = (): void => cancelAnimationFrame(this.#frame)
  trackConvergedHandler = (): void => this.stopTracking()

  /** False when there is neither camera nor photo, or the tracking runs already. */
  startTracking(stopsByItself = true): boolean {
    const source = this.isCamReady ? this.vdo : this.isImageReady && this.canvas
    if (this.isTracking || !source) return false
    void this.tracker.start(source, () => stopsByItself && this.trackConvergedHandler())
    this.debugLayer.replaceChildren()
    this.debugLayer.style.display = 'none'
    this.startDrawLoop()
    this.isTracking = true
    this.element.dispatchEvent(new CustomEvent('Face.startTracking'))
    return true
  }

  stopTracking(): void {
    if (!this.isTracking) return
    const { tracker, score } = this
    tracker.stop()
    this.stopDrawLoop()
    this.isTracking = false
    const { positions, parameters, convergence } = tracker
    this.positions = positions
    void this.getSample().then((isValid) => {
      const recognition = { faceShape: this.getFaceShape(), noseShape: this.getNoseShape() }
      const detail = { isValid, score, positions, recognition, parameters, convergence }
      this.element.dispatchEvent(new CustomEvent('Face.trackConverged', { detail, bubbles: true, cancelable: true }))
    })
  }

  /** Whether the face looks straight into the camera and is big enough. */
  async getSample(): Promise<boolean> {
    if (!this.positions) return false
    const checks = [this.isFacingStraight(), this.isFaceBigEnough()]
    this.debugLayer.style.display = 'block'
    return checks.every(Boolean)
  }

  calcDimension(width: Length, height: Length) {
    return displaySize(width, height, { width: this.img?.naturalWidth ?? 640, height: this.img?.naturalHeight ?? 480 })
  }

  /** Shows the photo of an address; fails when it can't be read. */
  async setFaceImage(address: string): Promise<{ result: true }> {
    if (typeof address !== 'string') throw new Error('Must provide face image to be validated')
    const img = Object.assign(new Image(), { src: address })
    await img.decode()
    this.img = img
    const { width, height } = this.#layOut()
    this.canvas.getContext('2d')!.drawImage(img, 0, 0, width, height)
    this.isImageReady = true
    this.element.replaceChildren(this.canvas, this.overlay, this.debugLayer)
    this.element.dispatchEvent(new CustomEvent('Face.imageLoaded'))
    return { result: true }
  }

  /** Shows the camera until `stopFaceCam`; fails when it is refused. */
  async setFaceCam(): Promise<true> {
    const size = this.#layOut()
    const webcam = new Webcam()
    this.#webcam = webcam
    this.vdo = Object.assign(webcam.video, size, { preload: 'auto', loop: true })
    for (const { style } of [this.vdo, this.overlay]) style.transform = this.mirrorMode ? 'scaleX(-1)' : ''
    this.element.replaceChildren(this.canvas, this.vdo, this.overlay, this.debugLayer)
    await webcam.start(size)
    this.isCamReady = webcam.isReady
    for (const track of webcam.tracks)
      track.addEventListener('ended', () => this.element.dispatchEvent(new CustomEvent('Face.cameraTrack.ended')))
    return true
  }

  stopFaceCam(): void {
    this.#webcam?.stop()
    this.isCamReady = false
  }

  protected get pictureHeight(): number {
    return this.canvas.height
  }

  protected tell(line: string, isPassed: boolean): void {
    const shown = Object.assign(document.createElement('div'), { textContent: line })
    shown.style.color = isPassed ? '#9bfd71' : '#ff4444'
    this.debugLayer.append(shown)
  }

  /** Gives host and surfaces the display size, which also empties them. */
  #layOut() {
    const { width, height } = this.calcDimension(...this.#size)
    const asStyle = (length: Length) => (String(length).endsWith('%') ? length : `${length}px`)
    Object.assign(this.element.style, { width: asStyle(width), height: asStyle(height) })
    const pixels = { width: Number.parseInt(String(width), 10), height: Number.parseInt(String(height), 10) }
    for (const surface of [this.canvas, this.overlay]) Object.assign(surface, pixels)
    return pixels
  }
}

function layer<Tag extends 'canvas' | 'div'>(tag: Tag, style: Partial<CSSStyleDeclaration> = {}) {
  const element = document.createElement(tag)
  Object.assign(element.style, { position: 'absolute', top: '0', left: '0' }, style)
  return element
}
