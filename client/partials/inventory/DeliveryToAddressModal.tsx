/*
 * Offers a search box over a list of addresses, where a press on one passes the whole address to
 * screen.choose. Typing writes to screen.typed, and the list is drawn from screen.found, so the
 * choice of what matches lies with the screen and not here. Closing goes through modalHelper under
 * the modal's own name and chooses nothing.
 */
import { Button, TextInput } from '@mantine/core'
import { IconSearch } from '@tabler/icons-react'
import { runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { ButtonBar } from '../../components/entry/ButtonBar.tsx'
import { Hint } from '../../components/Hint.tsx'
import { modalHelper } from '../../core/modals.ts'
import { t } from '../../core/translations.ts'
import { toAddress } from '../../screens/sales/deliveryAddresses.ts'
import type DeliveryToAddressModalCtrl from '../../screens/sales/DeliveryToAddressModalCtrl.ts'
import { joinAddress } from '../../screens/sales/entryHeader.ts'
import styles from './SlidePage.module.css'

/** The places where a debtor takes his goods; a press chooses one. */
export default observer(function DeliveryToAddressModal({ screen }: { screen: DeliveryToAddressModalCtrl }) {
  // The hint needs both values: found may be empty while addresses is still undefined, and then
  // nothing is said. Once addresses is there, an empty found means "No Data Found". All three are
  // read during rendering, which is what makes the observer follow them.
  const { addresses, found, typed } = screen
  return (
    <div className={styles.page}>
      <TextInput
        type="search"
        data-autofocus
        aria-label={t('Search By Delivery Address Code/Name')}
        placeholder={t('Search By Delivery Address Code/Name')}
        leftSection={<IconSearch size={18} stroke={1.6} aria-hidden />}
        value={typed}
        onChange={(event) => runInAction(() => (screen.typed = event.currentTarget.value))}
      />
      {found.length > 0 && (
        <ul className={styles.addresses}>
          {found.map((address) => (
            <li key={address.dlto_no}>
              <button type="button" onClick={() => screen.choose(address)}>
                {address.dlto_code} - {address.dlto_name1}
                <span>{joinAddress(toAddress(address))}</span>
              </button>
            </li>
          ))}
        </ul>
      )}
      {addresses && !found.length && <Hint text="No Data Found" />}
      <ButtonBar
        isModal
        start={
          <Button variant="default" onClick={() => modalHelper.close(screen.context.modalName)}>
            {t('Close')}
          </Button>
        }
      >
        {null}
      </ButtonBar>
    </div>
  )
})
