import { shortenStem } from '../../common/rules/shortenStem.ts'

/**
 * A name that every file system takes: without a path, without characters that some refuse, and short enough in any
 * language.
 */
export function toFileName(name: string): string {
  const own = name
    .replace(/^.*[/\\]/, '')
    .replace(/[<>:"|?*\p{C}]/gu, '')
    // Windows drops closing dots; a leading one hides the file.
    .replace(/^[\s.]+|[\s.]+$/g, '')
  const [, stem, extension = ''] = /^(.*?)(\.\w{1,8})?$/su.exec(own)!
  return (shortenStem(stem!) || 'file') + extension
}
