import { observer } from 'mobx-react-lite'
import { cameraCaptureServices } from '../../core/cameraCaptureServices.ts'
import { modalHelper } from '../../core/modals.ts'
import { t } from '../../core/translations.ts'
import type { FieldProps } from '../fieldProps.ts'
import { usePageScreen } from '../pageScreen.ts'
import { ControlFrame } from './ControlFrame.tsx'
import styles from './KvCameraCapture.module.css'
import { type CameraOptions, PictureButtons } from './PictureButtons.tsx'
import { useControl } from './useControl.ts'

/** A picture taken with the camera or chosen from the device, kept as a data address. */
export const KvCameraCapture = observer(function KvCameraCapture(props: FieldProps<CameraOptions>) {
  const control = useControl(props)
  const { value, readOnly, change, element } = control
  const screen = usePageScreen()
  const showFull = () => {
    cameraCaptureServices.addImg(value as string)
    modalHelper.showModal({ id: 'modalPicture', type: 'modal', templateUrl: 'CameraCaptureModalView', opener: screen })
  }
  return (
    <ControlFrame control={control}>
      <div id={element.id} role="group" aria-label={props.label} className={styles.camera}>
        {typeof value === 'string' && value && (
          <button
            type="button"
            className={styles.thumbnail}
            aria-label={t('Show the whole picture')}
            onClick={showFull}
          >
            <img src={value} alt="" />
          </button>
        )}
        {!readOnly && <PictureButtons options={props.options} taken={change} />}
      </div>
    </ControlFrame>
  )
})
