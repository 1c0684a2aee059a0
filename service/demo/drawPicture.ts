import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'

const fontFile = '@fontsource-variable/ibm-plex-sans/files/ibm-plex-sans-latin-wght-normal.woff2'
/** The client's letters: a picture sees no font of the page around it. */
let font: string | undefined

/** An SVG picture of drawn shapes and texts. */
export function drawPicture(
  { width, height, ground }: { width: number; height: number; ground: string },
  shapes: string,
): string {
  font ??= readFileSync(createRequire(import.meta.url).resolve(fontFile), 'base64')
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">
    <style>@font-face { font-family: Plex; font-weight: 100 700; src: url(data:font/woff2;base64,${font}) } text { font-family: Plex, sans-serif }</style>
    <rect width="${width}" height="${height}" fill="${ground}"/>${shapes}</svg>`
}

export const escapeMarkup = (words: string): string =>
  words.replace(/[<>&"]/g, (character) => `&#${character.charCodeAt(0)};`)
