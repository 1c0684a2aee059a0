import { IconCamera, IconPhoto } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { cameraCaptureServices } from '../../core/cameraCaptureServices.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { t } from '../../core/translations.ts'
import { type PictureSettings, takePicture } from '../../device/takePicture.ts'
import type { FieldProps } from '../fieldProps.ts'
import { usePageScreen } from '../pageScreen.ts'
import { ControlButton } from './ControlButton.tsx'
import { ControlFrame } from './ControlFrame.tsx'
import styles from './KvCameraCapture.module.css'
import { useControl } from './useControl.ts'

/** All texts, as definitions write them. */
export interface CameraOptions {
  /** "good" when absent. */
  quality?: 'best' | 'good' | 'medium'
  /** "medium" when absent. */
  size?: 'big' | 'medium' | 'small'
  type?: 'JPG' | 'JPEG' | 'PNG'
  cameraDirection?: 'FRONT' | 'BACK'
  edit?: 'true'
  saveCopy?: 'true'
}

/** A picture taken with the camera or chosen from the device, kept as a data address. */
export const KvCameraCapture = observer(function KvCameraCapture(props: FieldProps<CameraOptions>) {
  const control = useControl(props)
  const [isBusy, setBusy] = useState(false)
  const screen = usePageScreen()
  const { value, readOnly, change, element } = control

  const take = async (from: PictureSettings['from']) => {
    setBusy(true)
    try {
      change(await takePicture({ ...readSettings(props.options), from }))
    } catch (failure) {
      const isCancelled = failure instanceof Error && /cancel/i.test(failure.message)
      notyHelper.notify(t(notices[from][isCancelled ? 0 : 1]), 'warning')
    } finally {
      setBusy(false)
    }
  }
  const showFull = () => {
    cameraCaptureServices.addImg(value as string)
    modalHelper.showModal({ id: 'modalPicture', type: 'modal', templateUrl: 'CameraCaptureModalView', opener: screen })
  }
  return (
    <ControlFrame control={control}>
      <div id={element.id} role="group" aria-label={props.label} className={styles.camera}>
        {typeof value === 'string' && value && (
          <button type="button" className={styles.thumbnail} aria-label={t('Show the whole picture')} onClick={showFull}>
            <img src={value} alt="" />
          </button>
        )}
        {!readOnly && (
          <>
            <ControlButton beside icon={IconPhoto} title={t('Choose a picture')} disabled={isBusy} press={() => void take('library')} />
            <ControlButton beside icon={IconCamera} title={t('Take a picture')} disabled={isBusy} press={() => void take('camera')} />
          </>
        )}
      </div>
    </ControlFrame>
  )
})

const notices = {
  camera: ['Cancel Capture Image!', 'Opps, Error in Capture Image! Please Try Again'],
  library: ['Cancel Select Image!', 'Opps, Error in Select Image! Please Try Again'],
} as const

const readSettings = ({ quality = 'good', size = 'medium', type, cameraDirection, edit, saveCopy }: CameraOptions = {}) => ({
  quality: { best: 100, good: 70, medium: 50 }[quality] ?? 100,
  size: { big: 1080, medium: 640, small: 256 }[size],
  format: type === 'PNG' ? ('PNG' as const) : ('JPEG' as const),
  direction: cameraDirection === 'BACK' ? ('BACK' as const) : ('FRONT' as const),
  edit: edit === 'true',
  saveCopy: saveCopy === 'true',
})
