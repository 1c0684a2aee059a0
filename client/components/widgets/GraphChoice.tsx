import type { ReportGraph } from '../../../common/actions/dashboard/dashboard.ts'
import { t } from '../../core/translations.ts'
import styles from './GraphChoice.module.css'
import { GraphPicture } from './GraphPicture.tsx'
import { NoData } from './Section.tsx'

interface Props {
  graphs: readonly ReportGraph[]
  chosen: readonly number[]
  toggle: (number: number) => void
}

/** The graphs that the report server offers, to be chosen by pressing them. */
export function GraphChoice({ graphs, chosen, toggle }: Props) {
  if (!graphs.length) return <NoData text={t('No data')} />
  return (
    <div className={styles.graphs}>
      {graphs.map((graph) => {
        const place = chosen.indexOf(graph.graph_no)
        return (
          <button key={graph.graph_no} type="button" aria-pressed={place >= 0} onClick={() => toggle(graph.graph_no)}>
            <GraphPicture graph={graph} otherwise={`${t('Report graph')} ${graph.graph_no}`} />
            {place >= 0 && <b>{place + 1}</b>}
          </button>
        )
      })}
    </div>
  )
}
