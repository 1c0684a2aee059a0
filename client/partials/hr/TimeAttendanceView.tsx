/*
 * Lets an employee clock by taking a photo, once a face is registered. `registed` chooses between
 * two pages: the camera button, which calls `takePhoto`, and a prompt whose button calls
 * `faceRegistration`. While the screen is busy the camera button is disabled, so a second press
 * cannot start another photo.
 */
import { Progress } from '@mantine/core'
import { IconCamera, IconUserScan } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { PageHeading } from '../../components/PageHeading.tsx'
import { t } from '../../core/translations.ts'
import type TimeAttendanceCtrl from '../../screens/attendance/clocks/TimeAttendanceCtrl.ts'
import styles from './PhoneClock.module.css'

/** The camera button that clocks, or the prompt to register a face first. */
export default observer(function TimeAttendanceView({ screen }: { screen: TimeAttendanceCtrl }) {
  const { registed, progress, isBusy } = screen
  // A progress of 0 gives the standing invitation and no bar; at 40, say, the text comes from
  // `displayProgress` and the bar is filled to 40 percent. The same text names the bar for screen
  // readers.
  const step = t(progress ? screen.displayProgress : 'Clock in or out')
  return (
    <div className={styles.page}>
      <PageHeading title={t('Clock-In Anywhere')} />
      {registed ? (
        <div className={styles.middle}>
          <button
            type="button"
            className={styles.camera}
            aria-label={t('Clock in or out')}
            disabled={isBusy}
            onClick={() => void screen.takePhoto()}
          >
            <IconCamera size={72} stroke={1.2} aria-hidden />
          </button>
          <div className={styles.progress}>
            <p>{step}</p>
            {progress > 0 && <Progress value={progress} aria-label={step} />}
          </div>
        </div>
      ) : (
        <>
          <div className={styles.middle}>
            <IconUserScan size={96} stroke={1} aria-hidden />
            <p>{t("You haven't register your face. Please press the button bellow to register.")}</p>
          </div>
          <KvButton title={t('PROCESS')} mode="primary" size="full" press={() => void screen.faceRegistration()} />
        </>
      )}
    </div>
  )
})
