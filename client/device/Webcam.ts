/** A computer's camera and its live picture, which a page puts where it is to be seen. */
export class Webcam {
  readonly video = Object.assign(document.createElement('video'), { muted: true, playsInline: true })
  #stream: MediaStream | undefined
  #isStopped = false

  static isOffered = (): boolean => Boolean(navigator.mediaDevices)

  /** What asks for the camera that looks away from the screen, where there is one. */
  static async findBackCamera(): Promise<MediaTrackConstraints | undefined> {
    const devices = await navigator.mediaDevices.enumerateDevices().catch(() => [])
    const back = devices.findLast(({ kind, label }) => kind === 'videoinput' && /back/i.test(label))
    return back && { deviceId: { exact: back.deviceId }, facingMode: 'environment' }
  }

  get tracks(): MediaStreamTrack[] {
    return this.#stream?.getVideoTracks() ?? []
  }

  /** The camera runs: it was granted, and nobody has unplugged it since. */
  get isOn(): boolean {
    return !this.#isStopped && Boolean(this.#stream?.active)
  }

  /** There is a picture to read. Of a camera that was unplugged the last one stays. */
  get isReady(): boolean {
    return this.isOn && this.video.readyState >= this.video.HAVE_CURRENT_DATA
  }

  /** Asks for the camera and plays it. Fails with the browser's own error. */
  async start(wanted?: MediaTrackConstraints): Promise<void> {
    if (!Webcam.isOffered()) throw new Error('This browser does not support camera access.')
    this.#stream = await navigator.mediaDevices.getUserMedia({ video: wanted ?? true })
    // The user may have left while the browser was asking him.
    if (this.#isStopped) return this.stop()
    this.video.srcObject = this.#stream
    await this.video.play()
  }

  /** Releases the camera for good. */
  stop(): void {
    this.#isStopped = true
    for (const track of this.tracks) track.stop()
    this.video.srcObject = null
  }
}
