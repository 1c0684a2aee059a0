import { badRequest, takesTooMuch } from '../../core/appError.ts'
import type { Session } from '../../core/call.ts'
import { logFault } from '../../core/logFault.ts'
import { SideProcess, SideProcessEnded } from '../../core/SideProcess.ts'
import { Shares } from '../../database/Shares.ts'
import type { JobAnswer, Jobs } from './fileProcess.ts'

type Worker = <Name extends keyof Jobs>(
  session: Session,
  name: Name,
  input: Parameters<Jobs[Name]>[0],
) => Promise<Awaited<ReturnType<Jobs[Name]>>>

/** Does one job at a time, in a process of its own. Companies take turns, and their users: none waits for all of another's. */
function employ(time: number): Worker {
  const worker = new SideProcess('areas/files/fileProcess.js', { time, memory: 1000 })
  const turns = new Shares(1)
  return async (session, name, input) => {
    const answer = await turns
      .run(() => worker.run<JobAnswer>([name, input]), session.company.schema, String(session.userNo))
      .catch((error: unknown) => {
        if (!(error instanceof SideProcessEnded)) throw error
        logFault(`${name} took too long or too much memory`, error, session)
        throw takesTooMuch()
      })
    if ('refusal' in answer) throw badRequest(answer.refusal.message, answer.refusal.fields, answer.refusal.more)
    if ('fault' in answer) throw Object.assign(new Error(`${name} failed`), { stack: answer.fault })
    return answer.result as never
  }
}

/** Pictures have a process of their own: somebody waits at a clock while a workbook takes its minute. */
export const workOnPictures = employ(30_000)
export const workOnSheets = employ(60_000)
