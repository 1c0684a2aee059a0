import { observer } from 'mobx-react-lite'
import { useMemo } from 'react'
import { redirect, route } from '../../core/router.ts'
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

const MissingPage = observer(() => (
  <PlainPage
    title={t('This page is on its way')}
    text={t('It is not ready yet. You will find it here with one of the next updates.')}
    button={t('Back to the main page')}
    press={() => redirect('/')}
  />
))
