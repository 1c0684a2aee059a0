/*
 * Renders a `TillForm` as a page: its own fields first, then what the calling page passes in, a
 * hint with an optional link, and the buttons. Each field works on `screen.record`, and submitting
 * hands over to `screen.save`, so the view itself holds no values.
 */
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { KvField } from '../../components/controls/KvField.tsx'
import { PageHeading } from '../../components/PageHeading.tsx'
import { RouteLink } from '../../components/RouteLink.tsx'
import { t } from '../../core/translations.ts'
import type { TillForm } from '../../screens/pos/TillForm.ts'
import styles from './TillFormView.module.css'

interface Props {
  screen: TillForm
  /** Further fields, and buttons before the one that saves. */
  children?: ReactNode
  buttons?: ReactNode
}

/** A few fields in one column; Enter saves. */
export default observer(function TillFormView({ screen, children, buttons }: Props) {
  // Until the screen is open nothing is drawn, and that includes the children of the calling page.
  if (!screen.isOpen) return null
  return (
    <form
      className={styles.form}
      noValidate
      onSubmit={(event) => {
        // Without this the browser would submit the form by itself and load a page anew.
        event.preventDefault()
        void screen.save()
      }}
    >
      <PageHeading title={t(screen.title)} />
      {screen.fields.map((column) => (
        <KvField key={column.id} above column={column} record={screen.record} readOnly={screen.isReadOnly} />
      ))}
      {children}
      {screen.hint && (
        <p>
          {t(screen.hint)} {screen.link && <RouteLink to={screen.link.to}>{t(screen.link.title)}</RouteLink>}
        </p>
      )}
      <footer>
        {buttons}
        {!screen.isReadOnly && <KvButton type="submit" mode="primary" title={t(screen.button)} />}
      </footer>
    </form>
  )
})
