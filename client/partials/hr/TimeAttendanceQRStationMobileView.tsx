/*
 * Joins the tablet's station controls to the screen. The code image and the keypad's record go
 * down to the tablet, while a request to scan goes to `openQrScan` and a typed code to
 * `takePhoto`. Below it stand the kept clocks and, when there is some, the position advice.
 */
import { observer } from 'mobx-react-lite'
import { KeptClocks } from '../../components/clock/KeptClocks.tsx'
import { KvQrStationTablet } from '../../components/clock/KvQrStationTablet.tsx'
import { PageHeading } from '../../components/PageHeading.tsx'
import { t } from '../../core/translations.ts'
import type Station from '../../screens/attendance/clocks/TimeAttendanceQRStationMobileCtrl.ts'

export default observer(function TimeAttendanceQRStationMobileView({ screen }: { screen: Station }) {
  return (
    <>
      <PageHeading title={t('Time Clock Station')} />
      <KvQrStationTablet
        imageUrl={screen.qrCodeImg}
        record={screen.keypad}
        openQrScan={() => void screen.openQrScan()}
        checkWithKeyin={(code) => void screen.takePhoto(code)}
      />
      <KeptClocks isSignedOut={screen.isSignedOut} unknown={screen.unknownClocks} clear={() => screen.clearUnknown()} />
      {screen.positionAdvice && <p>{screen.positionAdvice}</p>}
    </>
  )
})
