import { observer } from 'mobx-react-lite'
import { useEffect, useMemo } from 'react'
import { root } from '../../core/root.ts'
import { redirect, route } from '../../core/router.ts'
import { checkSession } from '../../core/session.ts'
import { t } from '../../core/translations.ts'
import { FaultBoundary } from './FaultBoundary.tsx'
import { PlainPage } from './PlainPage.tsx'
import { ScreenView } from './ScreenView.tsx'

/** Shows the page of the route in force; each entry builds it afresh. */
export const RouteView = observer(() => {
  const { entry, path, params, keys, page, screen } = route
  const context = useMemo(() => ({ path, params, keys }), [path, params, keys])
  if (!page) return null
  return (
    <FaultBoundary key={entry}>
      <ScreenView page={page} screenName={screen} context={context} missing={<MissingPage />} />
    </FaultBoundary>
  )
})

const MissingPage = observer(() => {
  // Nobody else puts the frame around it.
  useEffect(() => {
    checkSession().then(
      (isSignedIn) => {
        root.requireUI = isSignedIn
      },
      () => undefined,
    )
  }, [])
  return (
    <PlainPage
      title={t('This page is on its way')}
      text={t('It is not ready yet. You will find it here with one of the next updates.')}
      button={t('Back to the main page')}
      press={() => redirect('/')}
    />
  )
})
