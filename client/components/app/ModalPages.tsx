// Imported here, these styles come in one file with those of the forms.
import '@mantine/core/styles.layer.css'
import { runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { type ComponentProps, useEffect, useMemo, useState } from 'react'
import { screenOfPage } from '../../core/buildPage.ts'
import { closeModalPage } from '../../core/leaving.ts'
import { type ModalRequest, modals } from '../../core/modals.ts'
import { isPageAsked } from '../../core/notices.ts'
import { root } from '../../core/root.ts'
import { route } from '../../core/router.ts'
import { t } from '../../core/translations.ts'
import { basePathOf } from '../../forms/entryPaths.ts'
import { KvModal } from '../controls/KvModal.tsx'
import { takeKeys } from '../keysAhead.ts'
import { useLayer } from '../useLayer.ts'
import { FaultBoundary } from './FaultBoundary.tsx'
import classes from './ModalPages.module.css'
import { ScreenView } from './ScreenView.tsx'
import { useHeldFocus } from './useHeldFocus.ts'

/** The open modal pages, one upon the other. Only the newest takes input. */
export default observer(function ModalPages() {
  useEffect(() => runInAction(() => void (modals.areDrawn = true)), [])
  return modals.open.map((request, index) => (
    <ModalPage key={request.id} request={request} isTop={index === modals.open.length - 1} isAsked={isPageAsked()} />
  ))
})

/** A centred dialog, or a panel that slides over the page. Escape closes it. */
function ModalPage({ request, isTop, isAsked }: { request: ModalRequest; isTop: boolean; isAsked: boolean }) {
  const { id, type, title, templateUrl, controller, opener, insists } = request
  const [isShown, setShown] = useState(false)
  const place = useHeldFocus<HTMLElement>(isShown, isTop && !isAsked)
  useEffect(() => (isShown ? takeKeys(id) : undefined), [isShown, id])
  // It goes by the rights of the page beneath, and knows nothing of the record there.
  const context = useMemo(
    () => ({ path: basePathOf(route), params: {}, keys: [], opener, modalName: id }),
    [opener, id],
  )
  const close = () => closeModalPage(id)
  useLayer(!insists && close)
  const Veil = !type || type === 'default' ? KvPageSlide : Dialog
  return (
    <Veil inert={!isTop || isAsked}>
      <section
        ref={place}
        id={id}
        className={classes.panel}
        role="dialog"
        aria-modal
        aria-label={title ? t(title) : undefined}
        aria-labelledby={title ? undefined : `${id}_title`}
        tabIndex={-1}
        onKeyDown={(event) => {
          // An open list inside the page takes the key for itself.
          const isTaken =
            event.defaultPrevented || (event.target as HTMLElement).closest('[data-mantine-stop-propagation="true"]')
          if (event.key === 'Escape' && !isTaken && !insists) close()
        }}
      >
        <KvModal type={type} title={title} close={insists ? undefined : close}>
          <FaultBoundary>
            <ScreenView
              page={templateUrl}
              screenName={controller ?? screenOfPage(templateUrl)}
              context={context}
              shown={useMemo(() => () => setShown(true), [])}
            />
          </FaultBoundary>
        </KvModal>
      </section>
    </Veil>
  )
}

/** Lies over the page but leaves the frame free, and makes room for the notifications when they are opened. */
const KvPageSlide = observer((props: ComponentProps<'div'>) => (
  <div className={classes.veil} data-type="slide" data-messages={root.notification || undefined} {...props} />
))

const Dialog = (props: ComponentProps<'div'>) => <div className={classes.veil} data-type="dialog" {...props} />
