/*
 * Wraps drawn shapes into a complete SVG document and embeds the fonts that its letters need. The
 * table of fonts is built at the first picture and kept for the life of the process, while the
 * font files themselves are read again for each picture. Shapes go into the document as they are,
 * so words from elsewhere have to pass through escapeMarkup before they become part of them.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'

const find = createRequire(import.meta.url).resolve

/** The client's fonts with the letters that each file holds: a picture sees no font of the page around it. */
function listFonts(): [file: string, ranges: string][] {
  const chinese = '@fontsource-variable/noto-sans-sc'
  const slices = JSON.parse(readFileSync(find(`${chinese}/unicode.json`), 'utf8')) as Record<string, string>
  return [
    ['@fontsource-variable/ibm-plex-sans/files/ibm-plex-sans-latin-wght-normal.woff2', 'U+0-FF'],
    ['@fontsource/ibm-plex-sans-thai-looped/files/ibm-plex-sans-thai-looped-thai-500-normal.woff2', 'U+E01-E5B'],
    ...Object.entries(slices).map(([slice, ranges]): [string, string] => [
      `${chinese}/files/noto-sans-sc-${slice.replace(/[[\]]/g, '')}-wght-normal.woff2`,
      ranges,
    ]),
  ]
}

let fonts: { file: string; ranges: string; holds: RegExp }[] | undefined

/** Font rules for the letters of a text and no others. */
function embedFonts(text: string): string {
  fonts ??= listFonts().map(([file, ranges]) => {
    const letters = ranges.replace(/(?:U\+)?([\da-f]+),?\s*/gi, '\\u{$1}')
    return { file, ranges, holds: new RegExp(`[${letters}]`, 'u') }
  })
  // The first font in the list that holds a letter is taken, and the set keeps it once however
  // many letters need it. A letter that no font holds gives an empty list, which flat drops.
  const needed = new Set(
    Array.from(new Set(text), (letter) => fonts!.find(({ holds }) => holds.test(letter)) ?? []).flat(),
  )
  const rules = [...needed].map(
    ({ file, ranges }) => `@font-face { font-family: Plex; font-weight: 100 700; unicode-range: ${ranges};
      src: url(data:font/woff2;base64,${readFileSync(find(file), 'base64')}) }`,
  )
  return rules.join('')
}

/** An SVG picture of drawn shapes and texts. */
export function drawPicture(
  { width, height, ground }: { width: number; height: number; ground: string },
  shapes: string,
): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">
    <style>${embedFonts(shapes)} text { font-family: Plex, sans-serif }</style>
    <rect width="${width}" height="${height}" fill="${ground}"/>${shapes}</svg>`
}

export const escapeMarkup = (words: string): string =>
  words.replace(/[<>&"]/g, (character) => `&#${character.charCodeAt(0)};`)
