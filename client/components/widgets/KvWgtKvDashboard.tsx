import { Dashboard } from '../../../common/actions/dashboard/dashboard.ts'
import { resource } from '../../core/resource.ts'
import { GraphPicture } from './GraphPicture.tsx'
import { useLoaded } from './useLoaded.ts'
import type { WidgetProps } from './widgetProps.ts'

/** The report graphs that the user has chosen, each on a card of its own. */
export function KvWgtKvDashboard({ widgetNo, text }: WidgetProps) {
  const graphs = useLoaded(
    async () => (await resource(Dashboard).getDashboardSelection({ uwm_widget_no: widgetNo })).data.graphs,
  )
  // Empty cards keep the places until the addresses are known.
  const awaited = text.split(',').filter(Boolean)
  return (graphs ?? awaited.map((number) => ({ graph_no: Number(number), picture: undefined }))).map((graph) => (
    <div key={graph.graph_no}>
      <GraphPicture graph={graph} />
    </div>
  ))
}
