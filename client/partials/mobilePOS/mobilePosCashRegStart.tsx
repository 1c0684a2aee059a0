/*
 * Asks for the opening amount on the shared `TillFormView`, which does the saving, and adds the
 * counter's name and a box bound to `screen.amount`. As long as it is shown, scanned codes are
 * refused, wherever the cursor is.
 */
import { observer } from 'mobx-react-lite'
import type MobilePosCashRegStartCtrl from '../../screens/pos/MobilePosCashRegStartCtrl.ts'
import { refuseScan } from '../../screens/pos/missedScans.ts'
import { nameCounter } from '../../screens/pos/nameCounter.ts'
import { FigureBox } from './FigureBox.tsx'
import TillFormView from './TillFormView.tsx'
import { useStrayScans } from '../../components/useStrayScans.ts'

/** Asks for the cash that the drawer begins with. */
export default observer(function MobilePosCashRegStart({ screen }: { screen: MobilePosCashRegStartCtrl }) {
  // May be missing; the heading is then left out, and the amount can be entered all the same.
  const { counter } = screen
  // The first customer may be waiting already.
  useStrayScans(() => true, refuseScan)
  return (
    <TillFormView screen={screen}>
      {counter && <h2>{nameCounter(counter)}</h2>}
      <FigureBox isMain label="Open Counter Amount" placeholder="Enter Total Amount" record={screen} field="amount" />
    </TillFormView>
  )
})
