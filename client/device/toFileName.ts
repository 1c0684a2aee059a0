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
  // File systems count bytes, up to 255; a letter takes up to four.
  const [, stem, extension = ''] = /^(.{0,60}).*?(\.\w{1,8})?$/u.exec(own)!
  return (stem || 'file') + extension
}
