import { badRequest } from '../../core/appError.ts'

/** A pixel takes four bytes of memory, however well the file is packed. */
const mostPixels = 50_000_000

/** A small copy for lists. Refuses what is no picture, or a very large one. */
export async function shrinkPicture(picture: Uint8Array): Promise<Uint8Array> {
  const { default: sharp } = await import('sharp')
  const unreadable = () => badRequest('Only JPEG, PNG, GIF and WebP pictures can be taken.', ['file'])
  const { width, height } = await sharp(picture, { limitInputPixels: false })
    .metadata()
    .catch(() => {
      throw unreadable()
    })
  if (width * height > mostPixels) throw badRequest('The picture has more than 50 million pixels.', ['file'])
  return (
    sharp(picture, { limitInputPixels: mostPixels })
      .rotate()
      .resize(300, 300, { fit: 'inside', withoutEnlargement: true })
      // What shows through a transparent ground would else be black.
      .flatten({ background: '#ffffff' })
      .jpeg()
      .toBuffer()
      .catch(() => {
        throw unreadable()
      })
  )
}
