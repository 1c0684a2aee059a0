import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'

/** What the service answers for a user to read, and the fields that it names. */
export interface Refusal {
  text: string
  fields: string[]
}

const root = join(import.meta.dirname, '../..')
const read = (file: string) => readFileSync(join(root, file), 'utf8')

/** Refusals whose text is worked out: these texts, or the files where they stand. */
const workedOut: Readonly<Record<string, string[]>> = {
  'service/areas/attendance/schedules/editorHandlers.ts': [
    '{{fields}}: This day is now leave.',
    '{{fields}}: Employee already have Work Schedule on this day',
  ],
  'service/areas/files/workBeside.ts': [], // hands on what others have refused
  'service/areas/sales/checkSale.ts': ['service/areas/sales/checkSale.ts'],
  'service/core/appError.ts': ['service/core/appError.ts'],
  // Questions, and what else a save tells.
  'service/core/ask.ts': [
    'service/areas/attendance/clocks/demandMeant.ts',
    'service/areas/attendance/schedules/holidayRule.ts',
    'service/areas/attendance/schedules/tellOutdated.ts',
  ],
  'service/entities/checkValues.ts': ['common/rules/checkFigure.ts'],
  'service/wire/refuseWritten.ts': [], // only programs meet it
  'service/wire/sendError.ts': ['service/wire/sendError.ts'],
}

/**
 * Reads every refusal in the service's code. One whose text doesn't stand there, nor in a constant beside it, has to be
 * named above.
 */
export function findRefusals(): Refusal[] {
  return readdirSync(join(root, 'service'), { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.ts') && !/\.test\.ts$|^(testing|demo)\b/.test(file))
    .flatMap((name) => {
      const file = join('service', name).replaceAll('\\', '/')
      const code = read(file)
      return [...code.matchAll(refusal)].flatMap(({ index, 0: start }) => {
        const rest = code.slice(index + start.length).trimStart()
        const [, , literal] = /^(['"])(.+?)\1/.exec(rest) ?? []
        const text = literal ?? constantIn(file, code, /^\w+/.exec(rest)?.[0])
        if (text) return { text, fields: fieldsIn(rest) }
        if (!workedOut[file]) throw new Error(`${file}: the text of this refusal can't be found: ${rest.slice(0, 80)}`)
        return workedOut[file].flatMap((one) =>
          one.endsWith('.ts') ? [...read(one).matchAll(sentence)].map(([, found]) => plain(found!)) : plain(one),
        )
      })
    })
}

const refusal =
  /\b(?:(?:badRequest|notSignedIn|forbidden|notFound)\((?!\))|new AppError\(\s*[\w.]+,\s*[\w']+,|message:(?=\s*'))/g
const sentence = /'([A-Z{][^'\n]* [^'\n]*[.!?])'/g

/** The text of a constant that a file has or imports. */
function constantIn(file: string, code: string, name = '-'): string | undefined {
  const origin = new RegExp(`import \\{[^}]*\\b${name}\\b[^}]*\\} from '(.+?)'`).exec(code)?.[1]
  return new RegExp(`const ${name} =\\s*'(.+?)'`).exec(origin ? read(join(file, '..', origin)) : code)?.[1]
}

const plain = (text: string): Refusal => ({ text, fields: [] })

/** The names in the list that follows a text. */
function fieldsIn(call: string): string[] {
  const [, list = ''] = /^(?:'[^'\n]+'|"[^"\n]+"|\w+),\s*\[([^\]]*)\]/.exec(call) ?? []
  return [...list.matchAll(/'([\w.]+)'/g)].map(([, name]) => name!)
}
