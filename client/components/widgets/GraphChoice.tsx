/*
 * Draws each offered graph as a toggle button, or a short notice when there are none. It keeps no
 * choice itself: a press hands the graph's number to the caller, and the check mark follows once
 * the caller passes a new list of chosen numbers.
 */
import { IconCheck } from '@tabler/icons-react'
import type { ReportGraph } from '../../../common/actions/dashboard/dashboard.ts'
import { t } from '../../core/translations.ts'
import styles from './GraphChoice.module.css'
import { GraphPicture } from './GraphPicture.tsx'
import { NoData } from './Section.tsx'

interface Props {
  graphs: readonly ReportGraph[]
  chosen: readonly number[]
  /**
   * Called for choosing and for dropping alike; the caller tells which by its own list.
   */
  toggle: (number: number) => void
}

/** The graphs that the report server offers, to be chosen by pressing them. */
export function GraphChoice({ graphs, chosen, toggle }: Props) {
  if (!graphs.length) return <NoData text={t('No data')} />
  return (
    <div className={styles.graphs}>
      {graphs.map((graph) => {
        const isSelected = chosen.includes(graph.graph_no)
        return (
          <button key={graph.graph_no} type="button" aria-pressed={isSelected} onClick={() => toggle(graph.graph_no)}>
            <GraphPicture graph={graph} otherwise={`${t('Report graph')} ${graph.graph_no}`} />
            {isSelected && <IconCheck size={24} stroke={2} aria-hidden />}
          </button>
        )
      })}
    </div>
  )
}
