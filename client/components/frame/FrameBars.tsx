import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { root } from '../../core/root.ts'
import { takeFocus } from '../takeFocus.ts'
import { KvBreadcrumb } from './KvBreadcrumb.tsx'
import { KvNotification } from './KvNotification.tsx'
import { KvSidebar } from './KvSidebar.tsx'
import { KvTopMenu } from './KvTopMenu.tsx'
import { SideNavigation } from './SideNavigation.tsx'

/** Everything of the frame but the page. */
export default observer(function FrameBars() {
  // The page beside them may have been waiting for its place.
  useEffect(() => takeFocus(document.querySelector('main')), [])
  return (
    <>
      <KvTopMenu />
      <SideNavigation />
      <KvSidebar />
      <KvBreadcrumb />
      {root.notification && <KvNotification />}
    </>
  )
})
