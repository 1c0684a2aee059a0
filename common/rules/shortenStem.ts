/**
 * A file's name without its kind, short enough for every disk: one takes 255 bytes, some of them for what stands around
 * the name. Both ends stay, since versions and dates stand at the last.
 */
export const shortenStem = (stem: string): string =>
  new TextEncoder().encode(stem).length > 195 ? stem.replace(/^(.{24}).+(.{24})$/su, '$1…$2') : stem
