import { IconCamera, IconQrcode } from '@tabler/icons-react'
import { runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { root } from '../../core/root.ts'
import { t } from '../../core/translations.ts'
import { deviceShell } from '../../device/deviceShell.ts'
import { KvTextBox } from '../controls/KvTextBox.tsx'
import styles from './KvQrStationTablet.module.css'

interface Props {
  /** Picture of the station's code; the place stays empty without one. */
  imageUrl?: string
  /** Observable record that holds the typed employee code as `qrEmpCode`, so that the screen can empty it. */
  record: Record<string, unknown>
  /** Reads the code that an employee's phone shows. */
  openQrScan: () => void
  /** Records the time of the employee whose code was typed. */
  checkWithKeyin: (code: string) => void
}

const numbers = '7894561230'.split('')
const letters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ'.split('')

/** The clock of a tablet on the wall: its code for phones, and a pad to type an employee code. */
export const KvQrStationTablet = observer(function KvQrStationTablet({
  imageUrl,
  record,
  openQrScan,
  checkWithKeyin,
}: Props) {
  const [padNumber, setPadNumber] = useState(true)
  useEffect(() => {
    root.maximized = false
    void deviceShell.lockOrientation('landscape')
  }, [])
  const code = typeof record.qrEmpCode === 'string' ? record.qrEmpCode : ''
  const changePad = () => setPadNumber(!padNumber)
  const activeKey = (key: string) => runInAction(() => (record.qrEmpCode = code + key))
  return (
    <div className={styles.station}>
      <div className={styles.code}>{imageUrl && <img src={imageUrl} alt={t('QR Code')} />}</div>
      <div className={styles.pad}>
        <KvTextBox
          name="qrEmpCode"
          record={record}
          field="qrEmpCode"
          label={t('Employee Code')}
          options={{ spanBtRemove: true, inputmode: 'none', placeholder: t('Employee Code') }}
        />
        <div data-walked className={styles.keys} data-letters={!padNumber || undefined}>
          {(padNumber ? numbers : letters).map((key) => (
            <button key={key} type="button" onClick={() => activeKey(key)}>
              {key}
            </button>
          ))}
          <button type="button" className={styles.change} onClick={changePad}>
            {padNumber ? 'ABC' : '123'}
          </button>
        </div>
        <div className={styles.actions}>
          <button type="button" title={t('Scan')} aria-label={t('Scan')} onClick={openQrScan}>
            <IconQrcode size={28} stroke={1.6} aria-hidden />
            <span>{t('Scan')}</span>
          </button>
          <button
            type="button"
            data-main
            title={t('Clock in or out')}
            aria-label={t('Clock in or out')}
            onClick={() => checkWithKeyin(code)}
          >
            <IconCamera size={28} stroke={1.6} aria-hidden />
            <span>{t('Clock in or out')}</span>
          </button>
        </div>
      </div>
    </div>
  )
})
