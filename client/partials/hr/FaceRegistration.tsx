import { Button } from '@mantine/core'
import { IconCamera, IconUser } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { t } from '../../core/translations.ts'
import type { Webcam } from '../../device/Webcam.ts'
import { employeeOptions } from '../../forms/personnelOptions.ts'
import type { FaceRegistrationScreen } from '../../screens/attendance/clocks/FaceRegistrationScreen.ts'
import { PageHeading } from '../../components/PageHeading.tsx'
import { KvSelectList } from '../../components/selects/KvSelectList.tsx'
import { LivePicture } from '../../components/clock/LivePicture.tsx'
import styles from './FaceRegistration.module.css'

interface Props {
  screen: FaceRegistrationScreen
  webcam?: Webcam
  /** Translation key of the button. */
  action: string
  take: () => Promise<void>
}

/** The choice of an employee, his picture, and the button that takes a new one. */
export const FaceRegistration = observer(function FaceRegistration({ screen, webcam, action, take }: Props) {
  if (!screen.isOpen) return null
  const picture = screen.facePicture && <img src={screen.facePicture} alt={t('Registered face')} />
  return (
    <div className={styles.page}>
      <PageHeading title={t('FaceRegistration')} />
      <KvSelectList
        name="employee"
        label={t('Employee')}
        record={screen.choice}
        field="employee"
        options={{ ...employeeOptions, afterSelected: () => void screen.afterSelected() }}
      />
      <div className={styles.picture}>
        {webcam ? (
          <LivePicture webcam={webcam}>{picture}</LivePicture>
        ) : (
          picture || <IconUser size={96} stroke={1} aria-hidden />
        )}
      </div>
      <Button
        leftSection={<IconCamera size={20} stroke={1.6} aria-hidden />}
        disabled={!screen.canTake}
        onClick={() => void take()}
      >
        {t(action)}
      </Button>
    </div>
  )
})
