import { mkdir, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { tables } from '../common/dictionary/dictionary.ts'
import { textsOf } from '../common/dictionary/textsOf.ts'
import { byColumn } from '../common/dictionary/words/byColumn.ts'
import { th } from '../common/dictionary/words/th.ts'
import { translateLabel } from '../common/dictionary/words/translateLabel.ts'
import { zh } from '../common/dictionary/words/zh.ts'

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
const translate = {
  en: (_key: string, text: string) => text,
  th: (key: string, text: string) => byColumn[key]?.th ?? translateLabel(text, th) ?? text,
  zh: (key: string, text: string) => byColumn[key]?.zh ?? translateLabel(text, zh) ?? text,
}
for (const table of tables) {
  const texts = textsOf(table)
  for (const [language, words] of Object.entries(translate)) {
    await write(
      `public/translations/${language}/${table.entity}.json`,
      Object.fromEntries(Object.entries(texts).map(([key, text]) => [key, words(key, text)])),
    )
  }
}

async function write(path: string, content: unknown) {
  const file = join(client, path)
  await mkdir(dirname(file), { recursive: true })
  await writeFile(file, JSON.stringify(content))
}
