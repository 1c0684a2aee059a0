import { mkdir, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { tables } from '../common/dictionary/dictionary.ts'
import { textsOf } from '../common/dictionary/textsOf.ts'
import { labelIn } from '../common/dictionary/words/labelIn.ts'

/**
 * Writes what the browser gets of the dictionary: the list of entities with their keys, and a translation part for each
 * entity.
 * Runs after the service is compiled.
 */
const client = join(import.meta.dirname, '..', '..', 'client')

await write(
  'generated/entities.json',
  tables.map(({ entity, table, key }) => [entity, table, key]),
)
for (const table of tables) {
  const texts = Object.entries(textsOf(table))
  for (const language of ['en', 'th', 'zh'] as const) {
    await write(
      `public/translations/${language}/${table.entity}.json`,
      Object.fromEntries(texts.map(([key, text]) => [key, labelIn(language, text, key) ?? text])),
    )
  }
}

async function write(path: string, content: unknown) {
  const file = join(client, path)
  await mkdir(dirname(file), { recursive: true })
  await writeFile(file, JSON.stringify(content))
}
