import { observer } from 'mobx-react-lite'
import { useMemo } from 'react'
import { route } from '../../core/router.ts'
import { FaultBoundary } from './FaultBoundary.tsx'
import { ScreenView } from './ScreenView.tsx'

/** Shows the page of the route in force; each entry builds it afresh. */
export const RouteView = observer(() => {
  const { entry, path, params, keys, page, screen } = route
  const context = useMemo(() => ({ path, params, keys }), [path, params, keys])
  if (!page) return null
  return (
    <FaultBoundary key={entry}>
      <ScreenView page={page} screenName={screen} context={context} />
    </FaultBoundary>
  )
})
