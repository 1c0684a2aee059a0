/*
 * Places the screen's fields and its picture in the shared KeyingForm, which brings the title, the
 * saving buttons and the handling of keys; screen.standing appears beside the title.
 */
import { observer } from 'mobx-react-lite'
import type KeyingCtrl from '../../screens/accounting/KeyingCtrl.ts'
import styles from './KeyingForm.module.css'
import { Attachment, Fields, KeyingForm } from './KeyingForm.tsx'

/** A journal, a claim or a receipt. */
export default observer(function KeyingView({ screen }: { screen: KeyingCtrl }) {
  return (
    <KeyingForm screen={screen} kind={screen.standing}>
      <div className={styles.fields}>
        <Fields screen={screen} fields={screen.fields} />
        <Attachment screen={screen} />
      </div>
    </KeyingForm>
  )
})
