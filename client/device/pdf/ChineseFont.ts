import type { TextRun } from './toTextRuns.ts'

/** The parts that a font's package is cut into, such as "[21]", and the characters of each: "U+9f94,U+9f98-9f99". */
export type FontRanges = Readonly<Record<string, string>>

/**
 * Chinese has too many characters for one file: each text gets the parts that hold its own. Packages named first go
 * first, so that a text in one script stays in one drawing. Russian letters are a part too.
 */
export class ChineseFont {
  readonly #parts = new Map<number, string>()

  /** By the name of each package, such as "sc". */
  constructor(packages: Readonly<Record<string, FontRanges>>) {
    for (const [name, ranges] of Object.entries(packages))
      for (const [part, characters] of Object.entries(ranges))
        if (part.startsWith('[') || part === 'cyrillic')
          for (const character of readRanges(characters))
            if (!this.#parts.has(character)) this.#parts.set(character, `${name}-${part.replace(/[[\]]/g, '')}`)
  }

  /** Gives each Chinese text of a document its fonts, named by their parts. */
  spread<Node>(node: Node): Node {
    if (Array.isArray(node))
      return node.flatMap((one) => (isChinese(one) ? this.#split(one) : [this.spread(one)])) as Node
    if (typeof node !== 'object' || node === null) return node
    return Object.fromEntries(Object.entries(node).map(([field, value]) => [field, this.spread(value)])) as Node
  }

  /** A character that no part has stays with the one before it. */
  #split(run: TextRun): { text: string; font: string }[] {
    const runs: { text: string; font: string }[] = []
    for (const character of run.text) {
      const last = runs.at(-1)
      const font = this.#parts.get(character.codePointAt(0)!) ?? last?.font ?? 'Sarabun'
      if (last?.font === font) last.text += character
      else runs.push({ ...run, text: character, font })
    }
    return runs
  }
}

const isChinese = (node: unknown): node is TextRun => (node as TextRun | null)?.font === 'Noto'

function readRanges(characters: string): number[] {
  return characters.split(',').flatMap((range) => {
    const [first, last = first] = range
      .trim()
      .slice(2)
      .split('-')
      .map((code) => Number.parseInt(code, 16))
    return Array.from({ length: last! - first! + 1 }, (_, place) => first! + place)
  })
}
