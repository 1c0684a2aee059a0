import { observer } from 'mobx-react-lite'
import { KvButton } from '../components/controls/KvButton.tsx'
import { t } from '../core/translations.ts'
import type DefaultPrinterCtrl from '../screens/pos/printers/DefaultPrinterCtrl.ts'
import TillFormView from './mobilePOS/TillFormView.tsx'

/** The company's printer settings. */
export default observer(function DefaultPrinter({ screen }: { screen: DefaultPrinterCtrl }) {
  const buttons = (
    <>
      {screen.canTest && <KvButton title={t('TEST PRINT')} press={() => void screen.actionButton()} />}
      <KvButton title={t('CLOSE')} press={() => screen.closeSetup()} />
    </>
  )
  return <TillFormView screen={screen} buttons={buttons} />
})
