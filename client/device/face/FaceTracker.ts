import { type Point, toLandmarks } from './landmarks.ts'

/** Pixels that the points may move between two frames of a face that is held still. */
const steady = 2

/** Finds the points of a face in a photo or a camera's picture. The library is loaded on demand, beside the page. */
export class FaceTracker {
  /** Points of the last picture; false when it held no face. */
  positions: Point[] | false = false
  /** Pixels by which the points moved on average since the picture before. */
  convergence = Infinity
  #worker: Worker | undefined
  #run = 0

  /** The box around the face: left, top, width and height. */
  get parameters(): number[] {
    if (!this.positions) return []
    const [across, down] = [this.positions.map(([x]) => x), this.positions.map(([, y]) => y)]
    const [left, top] = [Math.min(...across), Math.min(...down)]
    return [left, top, Math.max(...across) - left, Math.max(...down) - top]
  }

  /** Loads the library before the first face is waiting for it. */
  prepare(): Worker {
    this.#worker ??= new Worker(new URL('./faceWorker.ts', import.meta.url), { type: 'module' })
    return this.#worker
  }

  /** Follows the face until `stop`. `converged` runs whenever it stands still; a photo is looked at once. */
  async start(source: HTMLVideoElement | HTMLCanvasElement, converged: () => void): Promise<void> {
    const run = ++this.#run
    const isPhoto = source instanceof HTMLCanvasElement
    const { width, height } = source
    const context = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d')!
    this.positions = false
    do {
      context.drawImage(source, 0, 0, width, height)
      const found = await this.#ask(context.getImageData(0, 0, width, height))
      if (run !== this.#run) return
      const before: Point[] | false = this.positions
      this.positions = found ? toLandmarks(found) : false
      this.convergence = isPhoto && found ? 0 : movement(before, this.positions)
      if (isPhoto || this.convergence < steady) converged()
    } while (!isPhoto && run === this.#run)
  }

  stop(): void {
    this.#run++
  }

  /** Gives the library's memory back. */
  release(): void {
    this.stop()
    this.#worker?.terminate()
    this.#worker = undefined
  }

  /** Marks the points on a surface of the picture's size. */
  draw(overlay: HTMLCanvasElement): void {
    const context = Object.assign(overlay.getContext('2d')!, { fillStyle: '#9bfd71' })
    for (const [x, y] of this.positions || []) context.fillRect(x - 1, y - 1, 2, 2)
  }

  #ask(picture: ImageData): Promise<Point[] | undefined> {
    const { port1, port2 } = new MessageChannel()
    this.prepare().postMessage(picture, [port2])
    return new Promise((resolve) => {
      port1.onmessage = ({ data }) => {
        port1.close()
        resolve(data)
      }
    })
  }
}

function movement(before: Point[] | false, now: Point[] | false): number {
  if (!before || !now) return Infinity
  return now.reduce((sum, [x, y], at) => sum + Math.hypot(x - before[at]![0], y - before[at]![1]), 0) / now.length
}
