import { useEffect, useState } from 'react'
import { events } from '../../core/events.ts'
import { t } from '../../core/translations.ts'
import styles from './KvProgressBar.module.css'

type State = 'idle' | 'loading' | 'blocking'

/**
 * Striped bar on top while something loads; a blocking one veils the page and takes all input. One end closes any
 * number of beginnings.
 */
export function KvProgressBar() {
  const [state, setState] = useState<State>('idle')
  const [loadedPercentage, setPercentage] = useState<number>()
  useEffect(() => {
    const stop = [
      events.on('beginLoading', (blocks) => {
        setState(blocks ? 'blocking' : 'loading')
        setPercentage(undefined)
      }),
      events.on('setLoadingProgress', setPercentage),
      events.on('endLoading', () => setState('idle')),
    ]
    return () => stop.forEach((off) => off())
  }, [])
  if (state === 'idle') return null
  return (
    <div className={styles.overlay} data-blocks={state === 'blocking' || undefined}>
      <div
        className={styles.bar}
        style={{ width: `${loadedPercentage || 100}%` }}
        role="progressbar"
        aria-label={t('Loading')}
      />
    </div>
  )
}
