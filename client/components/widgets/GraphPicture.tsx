import { type ReactNode, useState } from 'react'
import type { ReportGraph } from '../../../common/actions/dashboard/dashboard.ts'
import { addressOf } from '../../core/config.ts'
import { t } from '../../core/translations.ts'
import styles from './GraphPicture.module.css'

interface Props {
  /** Its address may still be on its way. */
  graph: Omit<ReportGraph, 'picture'> & { picture?: string }
  /** Stands on the card when there is no picture; without it the card goes. */
  otherwise?: ReactNode
}

/** A graph that the report server has drawn. Its card keeps the place until the picture is there. */
export function GraphPicture({ graph, otherwise }: Props) {
  const [state, setState] = useState<'loading' | 'shown' | 'missing'>('loading')
  if (state === 'missing') return otherwise ? <span className={styles.card}>{otherwise}</span> : null
  const { graph_no, picture } = graph
  return (
    <span className={styles.card} data-state={state}>
      <img
        src={picture && addressOf(picture)}
        alt={`${t('Report graph')} ${graph_no}`}
        onLoad={() => setState('shown')}
        onError={() => setState('missing')}
      />
    </span>
  )
}
