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
  const { graph_no, picture } = graph
  const [isShown, setShown] = useState(false)
  /** A later address may have a picture again. */
  const [missing, setMissing] = useState<string>()
  if (missing && missing === picture) return otherwise ? <span className={styles.card}>{otherwise}</span> : null
  return (
    <span className={styles.card} data-state={isShown ? 'shown' : 'loading'}>
      <img
        src={picture && addressOf(picture)}
        alt={`${t('Report graph')} ${graph_no}`}
        onLoad={() => setShown(true)}
        onError={() => setMissing(picture)}
      />
    </span>
  )
}
