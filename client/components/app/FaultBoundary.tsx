import { Component, type ReactNode } from 'react'
import { t } from '../../core/translations.ts'
import { PlainPage } from './PlainPage.tsx'

/** Keeps the rest of the application standing when a page breaks or can't be loaded. */
export class FaultBoundary extends Component<{ children: ReactNode }, { failure?: Error }> {
  override state: { failure?: Error } = {}

  static getDerivedStateFromError(failure: Error) {
    return { failure }
  }

  override componentDidCatch(failure: Error) {
    console.error(failure)
  }

  override render() {
    if (!this.state.failure) return this.props.children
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
