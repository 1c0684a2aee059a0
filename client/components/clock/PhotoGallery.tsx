import { useState } from 'react'
import styles from './PhotoGallery.module.css'

interface Photo {
  url: string
  caption: string
}

/** Thumbnails; the one that is pressed opens in full size beneath them. */
export function PhotoGallery({ photos }: { photos: readonly Photo[] }) {
  const [opened, setOpened] = useState<number>()
  const full = opened === undefined ? undefined : photos[opened]
  if (!photos.length) return null
  return (
    <div className={styles.gallery}>
      {photos.map(({ url, caption }, place) => (
        <button
          key={place}
          type="button"
          aria-expanded={place === opened}
          onClick={() => setOpened(place === opened ? undefined : place)}
        >
          <img src={url} alt="" />
          {caption}
        </button>
      ))}
      {full && <img className={styles.full} src={full.url} alt={full.caption} />}
    </div>
  )
}
