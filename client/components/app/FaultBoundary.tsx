import { Component, type ReactNode } from 'react'
import { t } from '../../core/translations.ts'
import { PlainPage } from './PlainPage.tsx'

interface Props {
  children: ReactNode
  /** Stands in the place of what broke; an offer to load the page again when absent. */
  otherwise?: ReactNode
}

/** Keeps the rest of the application standing when a page breaks or can't be loaded. */
export class FaultBoundary extends Component<Props, { failure?: Error }> {
  override state: { failure?: Error } = {}

  static getDerivedStateFromError(failure: Error) {
    return { failure }
  }

  override componentDidCatch(failure: Error) {
    console.error(failure)
  }

  override render() {
    if (!this.state.failure) return this.props.children
    if (this.props.otherwise !== undefined) return this.props.otherwise
    return (
      <PlainPage
        title={t('This page could not be shown')}
        text={t('Please load it again. What you saved before is safe.')}
        button={t('Reload this page')}
        press={() => location.reload()}
      />
    )
  }
}
