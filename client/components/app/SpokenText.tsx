import { VisuallyHidden } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { spoken } from '../../core/spoken.ts'

/** Stays in the page for its whole run: a place that comes with its text is often not read out. */
export const SpokenText = observer(() => (
  <VisuallyHidden role="status">
    <span key={spoken.count}>{spoken.text}</span>
  </VisuallyHidden>
))
