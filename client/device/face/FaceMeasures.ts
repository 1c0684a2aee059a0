import type { FaceSample } from '../../../common/actions/attendance/clocks/employee.ts'
import type { Point } from './landmarks.ts'

/** A face is turned by at least these degrees when its facing ratio lies below the first or above the second. */
const turns = [
  [80, 0.2, 3],
  [75, 0.3, 2.5],
  [60, 0.4, 2],
  [45, 0.5, 1.7],
  [30, 0.6, 1.6],
  [15, 0.85, 1.15],
] as const

/** By this much a shape may lie outside those of the samples. */
const leeway = 0.01

/** What the points of a face tell: its proportions, which way it looks, and whose it may be. */
export abstract class FaceMeasures {
  /** The 71 points of the last picture; false when no face was found. */
  positions: readonly Point[] | false = false
  /** What the face is matched against; the caller fills it. */
  samples: FaceSample[] = []
  facing = { direction: '', degree: 0 }
  bigEnough = false

  /** Height in pixels of the picture that the points lie in. */
  protected abstract get pictureHeight(): number

  /** Shows the outcome of a check. */
  protected abstract tell(line: string, isPassed: boolean): void

  /** The distance between two points; 0 when both are missing. */
  _getVM(points: readonly (Point | undefined)[]): number {
    const isPair = (value: unknown) => Array.isArray(value) && value.length === 2
    if (isPair(points) && !points[0] && !points[1]) return 0
    if (!isPair(points) || !points.every((point) => isPair(point) && point!.every(Number.isFinite)))
      throw new Error('_getVLength requires 2 points in array')
    const [one, other] = points as [Point, Point]
    return Math.hypot(one[0] - other[0], one[1] - other[1])
  }

  #between = (...places: number[]) => this._getVM(places.map((place) => (this.positions || [])[place]))

  /** Widths of the right and the left eye, and the gap between them. */
  _getVMRE = (): number => this.#between(23, 25)
  _getVMLE = (): number => this.#between(28, 30)
  _getBTWE = (): number => this.#between(25, 30)
  /** From one edge of the face to the top of the nose, against the same from the other edge. */
  _getFR = (): number => this.#between(0, 33) / this.#between(33, 14)
  /** Width and length of the nose. */
  _getVMNH = (): number => this.#between(35, 39)
  _getVMNV = (): number => this.#between(33, 37)
  /** Width of the face, and its height from the top of the nose to the chin. */
  _getVMFH = (): number => this.#between(0, 14)
  _getVMFV = (): number => this.#between(33, 7)

  getNoseShape = (): number => this._getVMNV() / this._getVMNH()
  getFaceShape = (): number => this._getVMFV() / this._getVMFH()

  isFacingStraight(): boolean {
    this.facing = { direction: '', degree: 0 }
    if (!this.positions) return false
    const ratio = this._getFR()
    const [degree = 0] = turns.find(([, least, most]) => ratio < least || ratio > most) ?? []
    this.facing = { direction: degree ? (ratio < 1 ? 'right' : 'left') : 'straight', degree }
    this.tell(`Facing ${this.facing.direction}: approx. ${degree}°`, !degree)
    return !degree
  }

  isFaceBigEnough(): boolean {
    if (!this.positions) return false
    const coverage = (100 * this._getVMFV()) / this.pictureHeight
    this.bigEnough = coverage >= 20
    this.tell(`Face big enough: ${this.bigEnough ? 'Yes' : 'No'}, ${Math.floor(coverage)}% coverage`, this.bigEnough)
    return this.bigEnough
  }

  isFaceMatchSamples(): boolean {
    const isAmong = (shape: number, field: keyof FaceSample) => {
      const known = this.samples.map((sample) => Number(sample[field]))
      return shape >= Math.min(...known) - leeway && shape <= Math.max(...known) + leeway
    }
    return isAmong(this.getFaceShape(), 'face_shape') && isAmong(this.getNoseShape(), 'nose_shape')
  }
}
