import { useEffect, useState } from 'react'
import { events } from '../../core/events.ts'
import { t } from '../../core/translations.ts'
import styles from './KvProgressBar.module.css'

/** What the overlay shows; nothing while nothing loads. */
export type Loading = { requireModal?: boolean; loadedPercentage: number } | undefined

/** Striped bar on top while something loads; a blocking one veils the page and takes all input. */
export function KvProgressBar() {
  const [loading, setLoading] = useState<Loading>()
  useEffect(() => watchLoading(setLoading), [])
  if (!loading) return null
  return (
    <div className={styles.overlay} aria-live="polite" data-blocks={loading.requireModal || undefined}>
      <div
        className={styles.bar}
        style={{ width: `${loading.loadedPercentage}%` }}
        role="progressbar"
        aria-label={t('Loading')}
      />
    </div>
  )
}

/** Follows the loading events until the answer is called. One end closes any number of beginnings. */
export function watchLoading(show: (loading: Loading) => void): () => void {
  let loading: Loading
  const stop = [
    events.on('beginLoading', (requireModal) => show((loading = { requireModal, loadedPercentage: 100 }))),
    events.on('setLoadingProgress', (part) => show((loading &&= { ...loading, loadedPercentage: part || 100 }))),
    events.on('endLoading', () => show((loading = undefined))),
  ]
  return () => stop.forEach((off) => off())
}
