import type MobilePosCashRegStartCtrl from '../../screens/pos/MobilePosCashRegStartCtrl.ts'
import { FigureBox } from './FigureBox.tsx'
import TillFormView from './TillFormView.tsx'

/** Asks for the cash that the drawer begins with. */
export default function MobilePosCashRegStart({ screen }: { screen: MobilePosCashRegStartCtrl }) {
  return (
    <TillFormView screen={screen}>
      <FigureBox isMain label="Open Counter Amount" placeholder="Enter Total Amount" record={screen} field="amount" />
    </TillFormView>
  )
}
