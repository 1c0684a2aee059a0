import { Dashboard } from '../../../common/actions/dashboard.ts'
import { resource } from '../../resources/resource.ts'
import { GraphPicture } from './GraphPicture.tsx'
import { useLoaded } from './useLoaded.ts'
import type { WidgetProps } from './widgetProps.ts'

/** The report graphs that the user has chosen, each on a card of its own. */
export function KvWgtKvDashboard({ widgetNo }: WidgetProps) {
  const graphs = useLoaded(async () => (await resource(Dashboard).getDashboardSelection({ uwm_widget_no: widgetNo })).data.graphs)
  return graphs?.map((graph) => (
    <div key={graph.graph_no}>
      <GraphPicture graph={graph} />
    </div>
  ))
}
