/*
 * Puts the form for a new counter above a list of existing ones, from which one can be handed to
 * the controller. The list appears only while `isOpen` holds and something is offered.
 */
import { observer } from 'mobx-react-lite'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { t } from '../../core/translations.ts'
import type MobilePOSCashRegisterMasterCtrl from '../../screens/pos/MobilePOSCashRegisterMasterCtrl.ts'
import { nameCounter, tellOpening } from '../../screens/pos/nameCounter.ts'
import styles from './TillFormView.module.css'
import TillFormView from './TillFormView.tsx'

interface Props {
  screen: MobilePOSCashRegisterMasterCtrl
}

/** Asks for a new counter, and offers those that exist. */
export default observer(function MobilePOSCashRegisterMaster({ screen }: Props) {
  // A counter that carries this device's `identity` is marked instead of offered, and a read-only
  // screen offers none. `identity` is tested first because an empty one would also equal an empty
  // `cr_userdefine1`.
  const { isOpen, offered, identity, isReadOnly } = screen
  // The opening is told only where there is a time for it; the `!` relies on such a counter having
  // a user name too.
  return (
    <>
      <TillFormView screen={screen} />
      {isOpen && offered.length > 0 && (
        <section className={styles.counters}>
          <h2>{t('Sell as a counter that exists')}</h2>
          <ul>
            {offered.map((counter) => (
              <li key={counter.cr_id}>
                <div>
                  <strong>{nameCounter(counter)}</strong>
                  <small>
                    {counter.tcr_opentime &&
                      tellOpening(counter.tcr_opentime, screen.timeZone, counter.user_login_name!)}
                  </small>
                </div>
                {identity && counter.cr_userdefine1 === identity ? (
                  <em>{t('This device')}</em>
                ) : (
                  !isReadOnly && <KvButton title={t('Choose')} press={() => void screen.choose(counter)} />
                )}
              </li>
            ))}
          </ul>
        </section>
      )}
    </>
  )
})
