import { observer } from 'mobx-react-lite'
import { type ComponentType, type ReactNode, useEffect, useState } from 'react'
import { modals } from '../../core/modals.ts'
import { isPageAsked } from '../../core/notices.ts'
import { root } from '../../core/root.ts'
import { loadParts } from '../../core/translations.ts'
import { isSaving } from '../../core/whileSaving.ts'
import styles from './Frame.module.css'
import { KvProgressBar } from './KvProgressBar.tsx'

/** Stands around every page for the whole run. Pages scroll in "mainModuleContainer". */
export const Frame = observer(function Frame({ children }: { children: ReactNode }) {
  const { requireUI, maximized, notification } = root
  const FrameBars = useFrameBars(requireUI)
  return (
    <div
      className={styles.frame}
      data-ui={requireUI || undefined}
      data-narrow={!maximized || undefined}
      data-messages={notification || undefined}
    >
      {requireUI && (FrameBars ? <FrameBars /> : <div className={styles.loading} />)}
      {/* Screen readers would walk out of a slide, and save the page beneath without what was typed. While a bill is being
          saved, the till takes the next one's scans there. */}
      <div
        id="mainModuleContainer"
        className={styles.scroller}
        inert={(modals.areDrawn && modals.open.length > 0 && !isSaving()) || isPageAsked()}
      >
        <main id="mainContent" className={styles.content}>
          {children}
        </main>
      </div>
      <KvProgressBar />
    </div>
  )
})

/**
 * The bars once they have come; sign-in pages don't wait for them. They are kept as state: a lazy component is drawn only
 * when nothing else is left to do, and one that failed to load stays away for good.
 */
function useFrameBars(isWanted: boolean): ComponentType | undefined {
  const [bars, setBars] = useState<{ FrameBars: ComponentType }>()
  const isMissing = isWanted && !bars
  useEffect(() => {
    if (!isMissing) return
    const load = () =>
      void Promise.all([import('./FrameBars.tsx'), loadParts('Frame')]).then(
        ([{ default: FrameBars }]) => setBars({ FrameBars }),
        () => undefined, // asked for again
      )
    load()
    const timer = setInterval(load, 3000)
    return () => clearInterval(timer)
  }, [isMissing])
  return bars?.FrameBars
}
