import { useEffect, useState } from 'react'
import styles from './KvFileUpload.module.css'
import { fetchThumbnail } from './storedFile.ts'

/** A small view of a picture that the service keeps; nothing while it isn't there. */
export function StoredPicture({ path, label }: { path: string; label?: string }) {
  const [address, setAddress] = useState<string>()
  useEffect(() => {
    let isShown = true
    fetchThumbnail(path)
      .then((found) => isShown && setAddress(found))
      // The path beside it still leads to the file, and a download tells what is wrong.
      .catch(() => undefined)
    return () => {
      isShown = false
      setAddress(undefined)
    }
  }, [path])
  return <span className={styles.picture}>{address && <img src={address} alt={label ?? ''} />}</span>
}
