/** Kinds of files that the service keeps: what they are called and how their first bytes look. */
const kinds: readonly { extension: string; mimeType: string; starts: (bytes: Buffer) => boolean }[] = [
  {
    extension: 'png',
    mimeType: 'image/png',
    starts: (bytes) => bytes.subarray(0, 8).equals(Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])),
  },
  {
    extension: 'jpg',
    mimeType: 'image/jpeg',
    starts: (bytes) => bytes[0] === 0xff && bytes[1] === 0xd8 && bytes[2] === 0xff,
  },
  { extension: 'gif', mimeType: 'image/gif', starts: (bytes) => /^GIF8[79]a/.test(bytes.toString('latin1', 0, 6)) },
  {
    extension: 'webp',
    mimeType: 'image/webp',
    // The four bytes between the two marks hold the size, so they are skipped.
    starts: (bytes) => bytes.toString('latin1', 0, 4) === 'RIFF' && bytes.toString('latin1', 8, 12) === 'WEBP',
  },
  { extension: 'pdf', mimeType: 'application/pdf', starts: (bytes) => bytes.toString('latin1', 0, 5) === '%PDF-' },
  {
    extension: 'docx',
    mimeType: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
    starts: (bytes) => isOffice(bytes, 'word/'),
  },
  {
    extension: 'xlsx',
    mimeType: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
    starts: (bytes) => isOffice(bytes, 'xl/'),
  },
  {
    extension: 'pptx',
    mimeType: 'application/vnd.openxmlformats-officedocument.presentationml.presentation',
    starts: (bytes) => isOffice(bytes, 'ppt/'),
  },
]

/**
 * A zip stores its entry names unpacked, so the folder that tells the formats apart can be found
 * without opening the archive. The function is declared after the list, which works because the
 * list calls it only when a file is judged.
 */
const isOffice = (bytes: Buffer, folder: string) =>
  bytes.toString('latin1', 0, 4) === 'PK\x03\x04' && bytes.includes('[Content_Types].xml') && bytes.includes(folder)

/** Older office files, and newer ones with a password, share one container; their name tells them apart. */
const sealedOffice = new Map([
  ['doc', 'application/msword'],
  ['xls', 'application/vnd.ms-excel'],
  ['ppt', 'application/vnd.ms-powerpoint'],
  ...kinds.flatMap(({ extension, mimeType }) =>
    mimeType.includes('officedocument') ? [[extension, mimeType] as const] : [],
  ),
])

export interface FileKind {
  extension: string
  mimeType: string
}

/** What a file really is, whatever it calls itself; undefined for anything but pictures and documents. */
export function readKind(name: string, bytes: Buffer): FileKind | undefined {
  // The bytes win over the name: a PNG called pay.pdf is found here and kept as png.
  const found = kinds.find(({ starts }) => starts(bytes))
  if (found) return { extension: found.extension, mimeType: found.mimeType }
  // A name without a dot counts as its own extension: txt gives txt.
  const extension = name.split('.').pop()?.toLowerCase() ?? ''
  const sealed = sealedOffice.get(extension)
  // Here the name decides: these eight bytes called pay.xlsx are kept as xlsx, while under a .png
  // name they fall through and are refused.
  if (sealed && bytes.toString('hex', 0, 8) === 'd0cf11e0a1b11ae1') return { extension, mimeType: sealed }
  // Text has no signature, so it is known by its name and by what it lacks: a zero byte, or a
  // start that looks like markup or a script. A notes.txt that begins with #!/bin/sh ends up
  // undefined.
  const isPlain =
    ['txt', 'csv'].includes(extension) && !bytes.includes(0) && !/^\s*(<|#!|%!)/.test(bytes.toString('utf8', 0, 200))
  return isPlain ? { extension, mimeType: extension === 'csv' ? 'text/csv' : 'text/plain' } : undefined
}
