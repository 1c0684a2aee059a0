import { observer } from 'mobx-react-lite'
import type { OfferedCounter } from '../../../common/actions/pos/posCashReg.ts'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { t } from '../../core/translations.ts'
import type MobilePOSCashRegisterMasterCtrl from '../../screens/pos/MobilePOSCashRegisterMasterCtrl.ts'
import { nameCounter } from '../../screens/pos/nameCounter.ts'
import { showTime } from '../../screens/pos/tillFigures.ts'
import styles from './TillFormView.module.css'
import TillFormView from './TillFormView.tsx'

interface Props {
  screen: MobilePOSCashRegisterMasterCtrl
}

/** Asks for a new counter, and offers those that exist. */
export default observer(function MobilePOSCashRegisterMaster({ screen }: Props) {
  const { isOpen, offered, identity, isReadOnly } = screen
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
                  <small>{tellOpening(counter, screen.timeZone)}</small>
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

const tellOpening = ({ tcr_opentime, user_login_name: user }: OfferedCounter, timeZone: string) =>
  tcr_opentime ? t('Open since {{time}}, {{user}}', { time: showTime(tcr_opentime, timeZone).slice(0, 16), user }) : ''
