/*
 * Shows an employee's phone page for clocking by code. The middle holds the result of a clocking,
 * a code to hold up to the station, or, when neither is there, a large icon. `scanQR` is started
 * by the button at the bottom, and `showScanButton` governs both that button and the instruction
 * about it, so they appear together only in the opening state.
 */
import { IconCircleCheck, IconQrcode } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { PageHeading } from '../../components/PageHeading.tsx'
import { t } from '../../core/translations.ts'
import type TimeAttendanceQRCtrl from '../../screens/attendance/clocks/TimeAttendanceQRCtrl.ts'
import styles from './PhoneClock.module.css'

/** The time just clocked with the day's earlier ones, or the code to show to the station. */
export default observer(function TimeAttendanceQRView({ screen }: { screen: TimeAttendanceQRCtrl }) {
  // The two are tested separately, so both are drawn if both are set. An empty history leaves out
  // the folded list. Its entries are keyed by place because they are plain values, which may
  // repeat.
  const { clockResult, fallbackCode } = screen
  return (
    <div className={styles.page}>
      <PageHeading title={t('Time Clock')} />
      <div className={styles.middle}>
        {!clockResult && !fallbackCode && (
          <>
            <IconQrcode size={96} stroke={1} aria-hidden />
            {screen.showScanButton && <p>{t('Press the button and scan the code of the station.')}</p>}
          </>
        )}
        {clockResult && (
          <>
            <IconCircleCheck size={64} stroke={1.2} data-done aria-hidden />
            <h2>{clockResult.lastClock}</h2>
            {clockResult.clockHistory.length > 0 && (
              <details className={styles.history}>
                <summary>{t('Clock History')}</summary>
                <ul>
                  {clockResult.clockHistory.map((time, place) => (
                    <li key={place}>{time}</li>
                  ))}
                </ul>
              </details>
            )}
          </>
        )}
        {fallbackCode && (
          <>
            <img src={fallbackCode} alt={t('QR Code')} />
            <p>{t('Not recorded yet. Hold this code up to the station within 5 minutes.')}</p>
          </>
        )}
        {screen.positionAdvice && <p>{screen.positionAdvice}</p>}
      </div>
      {screen.showScanButton && (
        <KvButton title={t('CLOCK_IN_OUT')} mode="primary" size="full" press={() => void screen.scanQR()} />
      )}
    </div>
  )
})
