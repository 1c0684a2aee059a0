import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { config } from '../../core/config.ts'
import { t } from '../../core/translations.ts'
import logo from '../../images/logo.svg'
import classes from './PublicPage.module.css'

interface Props {
  /** Heading of the panel; what stands in it may bring its own. */
  title?: string
  children: ReactNode
  /** Stands at the top right. */
  tools?: ReactNode
  /** Stand in the footer, after the year and at its end. */
  links?: ReactNode
  address?: ReactNode
  /** A tap on the version. */
  versionTapped?: () => void
}

/** Frame of the pages that open without a sign-in: name above, one panel, footer below. */
export const PublicPage = observer(function PublicPage({
  title,
  children,
  tools,
  links,
  address,
  versionTapped,
}: Props) {
  return (
    <div className={classes.page}>
      <header className={classes.header}>
        <span className={classes.name}>
          <img src={logo} alt="" width={24} height={24} />
          {t('app_name')}
        </span>
        <div className={classes.tools}>{tools}</div>
      </header>
      <section className={classes.panel}>
        {title && <h1 className={classes.title}>{title}</h1>}
        {children}
      </section>
      <footer className={classes.footer}>
        <span>{new Date().getFullYear()}</span>
        {links}
        <span>{t('app_name')}</span>
        <span>{t('app_short_name')}</span>
        {/* Support staff taps it; for everybody else it is plain text. */}
        <span className={classes.version} onClick={versionTapped}>
          {t('Version')} {config.appVersion}
        </span>
        {address}
      </footer>
    </div>
  )
})
