import { when } from 'mobx'
import { useEffect, useRef, useState } from 'react'
import { type BuiltPage, buildPage } from '../../core/buildPage.ts'
import { events } from '../../core/events.ts'
import { guardChanges } from '../../core/leaving.ts'
import { isPublicPage } from '../../core/guard.ts'
import { loadForms } from '../../core/loadForms.ts'
import { notyHelper } from '../../core/notices.ts'
import { reloadOnceConnected } from '../../core/reloadOnceConnected.ts'
import type { ScreenContext } from '../../core/screen.ts'
import { language, t } from '../../core/translations.ts'
import { PageScreen } from '../pageScreen.ts'
import { FaultBoundary } from './FaultBoundary.tsx'
import classes from './ScreenView.module.css'
import { usePageHeading } from './usePageHeading.ts'

interface Props {
  /** Page relative to "partials/". */
  page: string
  screenName: string
  context: ScreenContext
  /** Runs once the page can be read. */
  shown?: () => void
}

/** Sign-in pages, the main page and the menus bring the few styles that they need. */
const isLight = (page: string) => isPublicPage(page) || ['MainView', 'core/MenuView'].includes(page)

/** Builds a screen, shows its page and ends the screen when the page goes. */
export function ScreenView({ page, screenName, context, shown }: Props) {
  const [built, setBuilt] = useState<BuiltPage>()
  const [failure, setFailure] = useState<unknown>()
  useEffect(() => {
    let isLeft = false
    events.emit('beginLoading')
    Promise.all([buildPage(page, screenName, context), isLight(page) || loadForms()])
      .finally(() => isLeft || events.emit('endLoading'))
      .then(([found]) => isLeft || setBuilt(found))
      .catch(async (thrown: unknown) => {
        // Beneath a modal page stands what the user has typed: no new start for its sake.
        const isComing = !isLeft && !context.modalName && (await reloadOnceConnected())
        if (isComing || isLeft) return
        setFailure(thrown)
        shown?.()
      })
    return () => {
      isLeft = true
    }
  }, [page, screenName, context, shown])
  if (failure) throw failure
  if (!built) return null
  return (
    <FaultBoundary>
      <StandingPage {...built} shown={shown} />
    </FaultBoundary>
  )
}

/** Opens the screen as soon as its page stands; the page is seen once its texts are there. */
function StandingPage({ Page, screen, shown }: BuiltPage & Pick<Props, 'shown'>) {
  const [isReadable, setReadable] = useState(false)
  useEffect(() => {
    // Many a slide goes by the opening of the page beneath.
    if (screen.context.modalName) guardChanges(screen)
    screen.open().catch((failure: unknown) => {
      if (screen.closed) return
      events.emit('endLoading')
      notyHelper.displayError(failure, t)
    })
    const stop = when(
      () => language.pending === 0,
      () => {
        setReadable(true)
        shown?.()
      },
    )
    return () => {
      stop()
      screen.close()
    }
  }, [screen, shown])
  const place = useRef<HTMLDivElement>(null)
  usePageHeading(place, isReadable, Boolean(screen.context.modalName))
  return (
    <PageScreen value={screen}>
      <div ref={place} className={classes.page} data-waiting={!isReadable || undefined}>
        <Page screen={screen} />
      </div>
    </PageScreen>
  )
}
