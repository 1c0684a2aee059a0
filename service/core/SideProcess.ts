import { type ChildProcess, fork } from 'node:child_process'
import { join } from 'node:path'

export interface SideLimits {
  /** Milliseconds that one job may take. */
  time: number
  /** Megabytes of objects that the process may hold; Node's own limit when left out. */
  memory?: number
}

/** Milliseconds that a process waits for more work. */
const idleTime = 20_000

/**
 * A process beside the service, for work that would hold up or bring down all others. It does one job at a time, is
 * started when needed and ends when idle, and never keeps the service from ending.
 */
export class SideProcess {
  readonly #script: string
  readonly #limits: SideLimits
  #process: ChildProcess | undefined
  #timer: NodeJS.Timeout | undefined

  /** `script`: where its built code lies, from the folder `service`. */
  constructor(script: string, limits: SideLimits) {
    this.#script = script
    this.#limits = limits
  }

  /** What the process answers to a job. Fails when it ends without an answer; the next job gets a new process. */
  async run<Answer>(job: object): Promise<Answer> {
    const worker = this.#process?.connected ? this.#process : this.#start()
    worker.ref()
    worker.channel?.ref()
    this.#endAfter(this.#limits.time)
    try {
      return await new Promise<Answer>((resolve, reject) => {
        const fail = () => reject(new SideProcessEnded(`The process of ${this.#script} has ended.`))
        worker.once('close', fail)
        worker.once('message', (answer) => {
          worker.off('close', fail)
          resolve(answer as Answer)
        })
        worker.send(job, (error) => error && fail())
      })
    } finally {
      worker.unref()
      worker.channel?.unref()
      this.#endAfter(idleTime)
    }
  }

  #start(): ChildProcess {
    const { memory } = this.#limits
    const started = fork(join(import.meta.dirname, '..', this.#script), {
      serialization: 'advanced',
      execArgv: memory ? [`--max-old-space-size=${memory}`] : [],
      // Libraries tell much about themselves, and a fault's trace may hold all their code.
      stdio: 'ignore',
    })
    this.#process = started
    const end = () => void started.kill('SIGKILL')
    process.once('exit', end)
    const forget = () => {
      process.off('exit', end)
      if (this.#process === started) this.#process = undefined
    }
    return started.on('error', forget).on('close', forget)
  }

  #endAfter(time: number) {
    clearTimeout(this.#timer)
    this.#timer = setTimeout(() => {
      this.#process?.kill('SIGKILL')
      this.#process = undefined
    }, time).unref()
  }
}

/** The process took too much time or memory, or something else ended it. */
export class SideProcessEnded extends Error {}
