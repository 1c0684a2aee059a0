import { observer } from 'mobx-react-lite'
import { lazy, type ReactNode, Suspense } from 'react'
import { root } from '../../core/root.ts'
import { loadParts } from '../../core/translations.ts'
import styles from './Frame.module.css'
import { KvProgressBar } from './KvProgressBar.tsx'

// Sign-in pages have no frame, so they don't wait for it.
const FrameBars = lazy(async () => {
  await loadParts('Frame')
  return import('./FrameBars.tsx')
})

/** Stands around every page for the whole run. Pages scroll in "mainModuleContainer". */
export const Frame = observer(function Frame({ children }: { children: ReactNode }) {
  const { requireUI, maximized, notification } = root
  return (
    <div
      className={styles.frame}
      data-ui={requireUI || undefined}
      data-narrow={!maximized || undefined}
      data-messages={notification || undefined}
    >
      {requireUI && (
        <Suspense fallback={<div className={styles.loading} />}>
          <FrameBars />
        </Suspense>
      )}
      <div id="mainModuleContainer" className={styles.scroller}>
        <main id="mainContent" className={styles.content}>
          {children}
        </main>
      </div>
      <KvProgressBar />
    </div>
  )
})
