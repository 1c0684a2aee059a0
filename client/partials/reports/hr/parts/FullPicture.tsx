import { Modal } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { t } from '../../../../core/translations.ts'
import type { RawClockScreen } from '../../../../screens/hranalytics/RawClockScreen.ts'
import styles from './parts.module.css'

/** A clock's photo in full size, until it or the page around it is pressed. */
export const FullPicture = observer(function FullPicture({ screen }: { screen: RawClockScreen }) {
  const close = () => (screen.fullPicture = undefined)
  return (
    <Modal
      centered
      opened={Boolean(screen.fullPicture)}
      title={t('Picture')}
      closeButtonProps={{ 'aria-label': t('Close') }}
      onClose={close}
    >
      <img className={styles.photo} src={screen.fullPicture} alt={t('Picture')} onClick={close} />
    </Modal>
  )
})
