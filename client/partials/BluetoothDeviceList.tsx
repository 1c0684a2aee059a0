import { useMediaQuery } from '@mantine/hooks'
import { observer } from 'mobx-react-lite'
import { KvButton } from '../components/controls/KvButton.tsx'
import { KvGridTable } from '../components/grid/KvGridTable.tsx'
import { t } from '../core/translations.ts'
import type BluetoothDeviceListCtrl from '../screens/pos/printers/BluetoothDeviceListCtrl.ts'
import styles from './mobilePOS/TillFormView.module.css'

/** Bluetooth printers nearby; a tap connects one. */
export default observer(function BluetoothDeviceList({ screen }: { screen: BluetoothDeviceListCtrl }) {
  const isNarrow = useMediaQuery('(max-width: 768px)')
  return (
    <div className={styles.form}>
      <KvGridTable
        title={t(isNarrow ? 'Discovered' : 'Discovered Devices')}
        tableConfig={screen.tableConfig}
        clickRow={({ id, name }) => void screen.viewDevice(id as string, name as string)}
      />
      <h2>{t('Supported printer models')}</h2>
      <p>CodeSoft {t('Portable Themal Printer')} HP-M200(Android)</p>
      <p>CodeSoft {t('Portable Themal Printer')} HP-M200E(Android&amp;iOS)</p>
      <footer>
        <KvButton title={t('TEST PRINT')} press={() => void screen.testPrint()} />
        <KvButton mode="primary" title={t('DISCOVER')} press={() => void screen.discover()} />
      </footer>
    </div>
  )
})
