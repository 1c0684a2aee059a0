import { createPortal } from 'react-dom'
import { t } from '../core/translations.ts'
import type CameraCaptureModalCtrl from '../screens/shell/CameraCaptureModalCtrl.ts'
import styles from './CameraCaptureModalView.module.css'

export default function CameraCaptureModalView({ screen }: { screen: CameraCaptureModalCtrl }) {
  return createPortal(
    <button
      type="button"
      className={styles.picture}
      title={t('Close')}
      aria-label={t('Close')}
      onClick={() => screen.hide()}
    >
      <img src={screen.imgSrc} alt="" />
    </button>,
    document.body,
  )
}
