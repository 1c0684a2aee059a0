/*
 * Lays out a session's closing figures on a `Paper`, section by section, with the row "Different"
 * marked and the tally beneath.
 */
import { observer } from 'mobx-react-lite'
import type ClosingReportDetailCtrl from '../../screens/pos/ClosingReportDetailCtrl.ts'
import { Facts, Paper } from './Paper.tsx'

/** The figures of a session, and whether its drawer was right. */
export default observer(function ClosingView({ screen }: { screen: ClosingReportDetailCtrl }) {
  // May be empty: these children are worked out before `Paper` decides to leave them out, hence
  // the guards.
  const { receipt: closing } = screen
  return (
    <Paper isPlain screen={screen} title="Closing Report(Reprint)">
      {closing?.sections.map((facts, place) => (
        <Facts key={place} facts={facts} strong="Different" />
      ))}
      {closing && <p data-tally={closing.tally}>{closing.tally}</p>}
    </Paper>
  )
})
