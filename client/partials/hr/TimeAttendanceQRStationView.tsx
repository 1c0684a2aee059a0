/*
 * Draws a clock station: the live camera picture with the station's code, a box for typed employee
 * codes, and the state of the connection. Enter in the box calls `onValidateEmpCode`, and the
 * outcome is read from `clocktimeMsg`, which blurs the picture and lays a tick or a cross over it.
 * The box's name, `emp_code`, is also what the click handler looks up to give it the focus, so the
 * two must change together.
 */
import { observer } from 'mobx-react-lite'
import { KeptClocks } from '../../components/clock/KeptClocks.tsx'
import { LivePicture } from '../../components/clock/LivePicture.tsx'
import { KvButton } from '../../components/controls/KvButton.tsx'
import type { ControlHandle } from '../../components/controls/ControlHandle.ts'
import { KvTextBox } from '../../components/controls/KvTextBox.tsx'
import { reload } from '../../core/router.ts'
import { t } from '../../core/translations.ts'
import type TimeAttendanceQRStationCtrl from '../../screens/attendance/clocks/TimeAttendanceQRStationCtrl.ts'
import styles from './TimeAttendanceQRStationView.module.css'

/**
 * Strokes within the 250 by 250 `viewBox` below. `pathLength` of 1 makes dashes count as fractions
 * of the whole path, so one dash style fits both shapes whatever their real length.
 */
const symbols = { tick: 'M25 120 L90 190 L230 45', cross: 'M45 45 L205 205 M205 45 L45 205' }

/** The camera's picture with the station's code, and the box for typed codes. */
export default observer(function TimeAttendanceQRStationView({ screen }: { screen: TimeAttendanceQRStationCtrl }) {
  // `connectionStatus` has three cases: undefined shows no text, true shows online, and false
  // shows signed out or offline by `isSignedOut`. The `role="status"` element stays mounted while
  // messages come and go, since screen readers announce changes inside a region they already know.
  // Keying the message by its id draws a repeated text anew.
  const { state, clocktimeMsg: message, qrCodeImg, connectionStatus, isSignedOut } = screen
  // Any state besides running and unsupported returns false, which React draws as an empty page.
  if (state !== 'running') return state === 'unsupported' && <p>{t('Browser is not supported')}</p>
  // Without a message this picks the cross, but the drawing is then left out altogether.
  const symbol = message?.isGood ? symbols.tick : symbols.cross
  return (
    // Wherever somebody has clicked, the next one can type.
    <div className={styles.station} onClick={() => screen.find<ControlHandle>('emp_code')?.element?.focus()}>
      <h1 className={styles.unseen}>{t('Time Clock Station')}</h1>
      <div className={styles.camera}>
        <LivePicture webcam={screen.webcam} isBlurred={Boolean(message)}>
          <div role="status">
            {message && (
              <div key={message.id} className={styles.outcome} data-good={message.isGood || undefined}>
                <svg viewBox="0 0 250 250" aria-hidden>
                  <path d={symbol} pathLength={1} />
                  <path d={symbol} pathLength={1} />
                </svg>
                <p>
                  {message.owner && <small>{message.owner}</small>}
                  {t(message.text)}
                </p>
              </div>
            )}
          </div>
          {qrCodeImg && <img className={styles.code} src={qrCodeImg} alt={t('QR Code')} />}
        </LivePicture>
      </div>
      <div className={styles.keyIn}>
        <KvTextBox
          name="emp_code"
          record={screen.typed}
          field="emp_code"
          label={t('Employee Code')}
          focus
          options={{ placeholder: t('Employee Code'), onenter: true, autocomplete: 'off' }}
          entered={() => void screen.onValidateEmpCode()}
        />
      </div>
      <p className={styles.connection} data-online={connectionStatus || undefined}>
        {connectionStatus !== undefined && t(connectionStatus ? '*Online' : isSignedOut ? '*Signed out' : '*Offline')}
      </p>
      <div className={styles.kept}>
        <KeptClocks isSignedOut={isSignedOut} unknown={screen.unknownClocks} clear={() => screen.clearUnknown()} />
      </div>
      <div className={styles.buttons}>
        <p>{screen.cameraAdvice || screen.positionAdvice}</p>
        <KvButton title={t('RELOAD')} press={reload} />
        {screen.isClockInLogs && <KvButton title={t('CLEAR LOGS')} press={() => void screen.manualClearLogs()} />}
      </div>
    </div>
  )
})
