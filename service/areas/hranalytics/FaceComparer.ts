import { type ChildProcess, fork } from 'node:child_process'
import { join } from 'node:path'

/** Faces farther apart are those of two people. */
const mostDistance = 0.6

/** Milliseconds that the process waits for more work, and that it may take for one pair. */
const idleTime = 20_000
const longestWork = 300_000

/** Compares one pair of pictures at a time, in a process that is started when needed and ends when idle. */
export class FaceComparer {
  #process: ChildProcess | undefined
  #timer: NodeJS.Timeout | undefined

  /** Whether both pictures show the same face. Fails when the process ends without an answer. */
  async isSameFace(registered: Buffer, photo: Buffer): Promise<boolean> {
    const process = (this.#process ??= this.#start())
    this.#endAfter(longestWork)
    const distance = await new Promise<number | null>((resolve, reject) => {
      const fail = () => reject(new Error('The process that compares faces has ended.'))
      process.once('close', fail)
      process.once('message', (answer: { distance: number | null }) => {
        process.off('close', fail)
        resolve(answer.distance)
      })
      process.send([registered, photo], (error) => error && fail())
    })
    this.#endAfter(idleTime)
    return distance !== null && distance <= mostDistance
  }

  #start(): ChildProcess {
    const started = fork(join(import.meta.dirname, 'faceProcess.js'), {
      serialization: 'advanced',
      execArgv: [],
      // The library tells much about itself, and a fault's trace would hold all its code.
      stdio: 'ignore',
    })
    const forget = () => this.#process === started && (this.#process = undefined)
    return started.on('error', forget).on('close', forget)
  }

  #endAfter(time: number) {
    clearTimeout(this.#timer)
    this.#timer = setTimeout(() => {
      this.#process?.kill()
      this.#process = undefined
    }, time).unref()
  }
}
