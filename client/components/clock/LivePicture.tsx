import type { ReactNode } from 'react'
import type { Webcam } from '../../device/Webcam.ts'
import styles from './LivePicture.module.css'

interface Props {
  webcam: Webcam
  isBlurred?: boolean
  /** What lies over the picture. */
  children?: ReactNode
}

/** What a webcam sees, as in a mirror; it fills the room that its parent gives. */
export const LivePicture = ({ webcam: { video }, isBlurred, children }: Props) => (
  <div className={styles.frame}>
    <div
      className={styles.picture}
      data-blurred={isBlurred || undefined}
      ref={(host) => {
        if (host && video.parentNode !== host) host.append(video)
      }}
    />
    {children}
  </div>
)
