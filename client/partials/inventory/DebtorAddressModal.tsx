/*
 * Builds a form from a table of field names and titles, with each field bound to the one record
 * screen.fields. Typed values gather there, and save() takes no arguments because the screen
 * already holds them.
 */
import { Button } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { KvField } from '../../components/controls/KvField.tsx'
import { ButtonBar } from '../../components/entry/ButtonBar.tsx'
import { moveOn } from '../../components/entry/moveOn.ts'
import { t } from '../../core/translations.ts'
import type DebtorAddressModalCtrl from '../../screens/sales/DebtorAddressModalCtrl.ts'
import styles from './SlidePage.module.css'

/**
 * The keys are the field names in screen.fields, and their order here is the order on the page. A
 * new entry becomes a mandatory text field without further code.
 */
const titles = {
  hd_name1: 'Name 1',
  hd_name2: 'Name 2',
  hd_add1: 'Address 1',
  hd_add2: 'Address 2',
  hd_add3: 'Address 3',
  hd_add4: 'Address 4',
  hd_o_tel: 'Office Telephone',
  hd_o_fax: 'Office Fax',
  hd_attention: 'Attention',
}

/** Name and address of the debtor, as one document has them. */
export default observer(function DebtorAddressModal({ screen }: { screen: DebtorAddressModalCtrl }) {
  // Preventing the submit keeps the browser from sending the form and loading the page anew.
  return (
    <form className={styles.page} noValidate onSubmit={(event) => event.preventDefault()} onKeyDown={moveOn}>
      {Object.entries(titles).map(([id, title]) => (
        <KvField key={id} column={{ id, title, type: 'text', mandatory: true, options: {} }} record={screen.fields} />
      ))}
      <ButtonBar isModal>
        <Button data-main onClick={() => screen.save()}>
          {t('SAVE')}
        </Button>
      </ButtonBar>
    </form>
  )
})
