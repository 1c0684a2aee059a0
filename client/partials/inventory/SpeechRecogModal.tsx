/*
 * Shows one large button that starts listening and another that closes the page. The controller
 * does the work; `isListening` is read while rendering, so the pressed state follows it.
 */
import { ActionIcon, Button } from '@mantine/core'
import { IconMicrophone } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { ButtonBar } from '../../components/entry/ButtonBar.tsx'
import { t } from '../../core/translations.ts'
import type SpeechRecogModalCtrl from '../../screens/sales/catalogue/SpeechRecogModalCtrl.ts'
import styles from './SlidePage.module.css'

/** A large microphone to press before speaking. */
export default observer(function SpeechRecogModal({ screen }: { screen: SpeechRecogModalCtrl }) {
  // The label encloses the microphone, so a press on the words counts as a press on the button.
  // The words also give it its name, as the icon is hidden from screen readers.
  return (
    <div className={styles.page}>
      <label className={styles.speech}>
        <ActionIcon size={96} radius={48} aria-pressed={screen.isListening} onClick={() => void screen.listen()}>
          <IconMicrophone size={44} stroke={1.6} aria-hidden />
        </ActionIcon>
        {t('click on the button to speak')}
      </label>
      <ButtonBar isModal>
        <Button variant="default" onClick={() => screen.closeModal()}>
          {t('Close')}
        </Button>
      </ButtonBar>
    </div>
  )
})
