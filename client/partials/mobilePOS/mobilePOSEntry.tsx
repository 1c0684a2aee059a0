/*
 * Draws the till for an open session and turns keys and taps into calls of the screen, which holds
 * the bill. Payment buttons, their function keys, F2 and a tap on a line all go through `slide`,
 * so that what is typed before the dialog appears is kept for it. While a bill is being saved,
 * function keys wait for the answer of `isPaid`. The subtotal and the lines are components of
 * their own, so a change to the bill need not redraw the whole page.
 */
import { useWindowEvent } from '@mantine/hooks'
import { IconBarcode, IconCash, IconCreditCard, IconLock, IconReceiptOff, IconTicket } from '@tabler/icons-react'
import { when } from 'mobx'
import { observer } from 'mobx-react-lite'
import { memo, useEffect, useRef } from 'react'
import type { PosSession } from '../../../common/actions/pos/posCashReg.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import { natures } from '../../../common/rules/tillBill.ts'
import { ControlButton } from '../../components/controls/ControlButton.tsx'
import { keepKeysFor } from '../../components/keysAhead.ts'
import { TrailTools } from '../../components/frame/TrailTools.tsx'
import { endedSignIn } from '../../core/endedSignIn.ts'
import { modals } from '../../core/modals.ts'
import { notices } from '../../core/notices.ts'
import { t } from '../../core/translations.ts'
import type MobilePosEntryCtrl from '../../screens/pos/MobilePosEntryCtrl.ts'
import type { PosBillLine } from '../../screens/pos/MobilePosEntryCtrl.ts'
import { noteMissed } from '../../screens/pos/missedScans.ts'
import { nameSession, tellOpening } from '../../screens/pos/nameCounter.ts'
import { showMoney, showQuantity } from '../../screens/pos/tillFigures.ts'
import { today } from '../../forms/dates.ts'
import { decodeName } from '../../forms/decodeName.ts'
import styles from './mobilePOSEntry.module.css'
import { ProductSearch } from './ProductSearch.tsx'
import { ProductSelection } from './ProductSelection.tsx'
import { useStrayScans } from '../../components/useStrayScans.ts'

interface Props {
  screen: MobilePosEntryCtrl
}

/**
 * Looked up by the nature of a payment type. The value may be undefined because a till can offer
 * natures that have no entry here, and those are paid by tapping their button.
 */
const ways: Record<number, { Icon: typeof IconCash; key: string } | undefined> = {
  [natures.cash]: { Icon: IconCash, key: 'F8' },
  [natures.card]: { Icon: IconCreditCard, key: 'F9' },
}

/** What is typed meanwhile is meant for the slide that comes, not for the search. */
const slide = (coming: Promise<unknown>) => keepKeysFor(coming.then(() => modals.open.length > 0))

/** Meanwhile such keys are meant for the next bill. When this one is not saved after all, they would pay or change it. */
async function isPaid(screen: MobilePosEntryCtrl) {
  // Waits for the end of the saving, however it turned out; the outcome is judged by the dialogs
  // below.
  await when(() => !screen.isSaving)
  // Its slide closes right after.
  await new Promise((next) => setTimeout(next))
  // A dialog that is still open means that this bill is not done with, so the answer is false.
  return !modals.open.length
}

/** The till: the bill, the products and their categories. F2 opens the last line, F8 and F9 the payments. */
export default observer(function MobilePOSEntry({ screen }: Props) {
  useWindowEvent('keydown', (event) => {
    // Only payment types that this till offers count: without one of the card nature, F9 finds
    // nothing and is left alone by the next line. If two types share a nature, the key takes the
    // first of them.
    const type = screen.paymentTypes.find(({ tpop_nature }) => ways[tpop_nature]?.key === event.key)
    if ((!type && event.key !== 'F2') || notices.current?.buttons) return
    // This has to come before the check for open dialogs. The payment slide is still open while
    // its bill is being saved, so the other way round a key meant for the next bill would be lost.
    if (screen.isSaving) return keepKeysFor(isPaid(screen), event)
    if (modals.open.length) {
      // It has waited for a slide that stays after all, and what was typed behind it is not meant for that one.
      if (!event.isTrusted) keepKeysFor(Promise.resolve(false))
      return
    }
    // Reached only with no dialog open and nothing being saved. It keeps the browser from doing
    // what it has bound to the same function key.
    event.preventDefault()
    // Without a payment type the key was F2, and `editItem` gets no line, which stands for the
    // last one.
    slide(type ? screen.payment(type) : screen.editItem())
  })
  // While a notice waits for one of its buttons, or the ended sign-in is shown, a scanned code
  // cannot go on the bill and is handed to `noteMissed` instead.
  useStrayScans(() => Boolean(notices.current?.buttons) || endedSignIn.isShown, noteMissed)
  // This return must stay below the hooks, since React needs the same hooks in the same order at
  // each rendering.
  if (!screen.session) return null
  return (
    <div className={styles.till}>
      <TrailTools>
        <span className={styles.cancel}>
          <ControlButton icon={IconReceiptOff} title={t('Cancel Bill')} press={() => screen.cancelBill()} />
        </span>
        <ControlButton icon={IconLock} title={t('Close Counter')} press={() => screen.counterClose()} />
      </TrailTools>
      <section className={styles.bill}>
        <div className={styles.names}>
          <h1>{nameSession(screen.session)}</h1>
          <span title={t('Cashier')}>{screen.session.cashier}</span>
        </div>
        <OldOpening session={screen.session} />
        <header>
          <ProductSearch screen={screen} />
          <ControlButton beside icon={IconBarcode} title={t('Scan')} press={() => void screen.scanQR()} />
        </header>
        <Lines screen={screen} />
        <footer>
          <SubTotal screen={screen} />
          <div className={styles.payments}>
            {screen.paymentTypes.map((type) => {
              // A nature without an entry falls back to the empty object: the icon becomes the
              // ticket and `key` stays undefined, which leaves out both the shortcut attribute and
              // the printed key.
              const { Icon = IconTicket, key } = ways[type.tpop_nature] ?? {}
              const name = t(type.tpop_name1)
              return (
                <button
                  key={type.tpop_no}
                  type="button"
                  title={name}
                  aria-keyshortcuts={key}
                  onClick={() => slide(screen.payment(type))}
                >
                  <Icon size={24} stroke={1.6} aria-hidden />
                  <span>{name}</span>
                  {key && <kbd aria-hidden>{key}</kbd>}
                </button>
              )
            })}
          </div>
        </footer>
      </section>
      <ProductSelection screen={screen} />
    </div>
  )
})

/** Whoever sells in a session that nobody has closed on its day has another float in his drawer. */
function OldOpening({ session: { tcr_opentime, timeZone, User } }: { session: PosSession }) {
  // Both days are taken in the time zone of the session, not in that of the device. What counts is
  // the day and not the hours since: a session opened late on one day is old as soon as the next
  // has begun.
  const isOld = todayIn(timeZone, new Date(tcr_opentime)) < today(timeZone)
  return isOld && <p className={styles.opening}>{tellOpening(tcr_opentime, timeZone, User.user_login_name)}</p>
}

/**
 * Reads the total apart from the page, so that a new sum redraws this paragraph alone.
 */
const SubTotal = observer(({ screen }: Props) => (
  <p className={styles.subTotal}>
    {t('SUBTOTAL : ')}
    <output aria-label={t('Sub Total')}>{showMoney(screen.totalWith().subTotal)}</output>
  </p>
))

const Lines = observer(function Lines({ screen }: Props) {
  const { lines } = screen
  const frame = useRef<HTMLDivElement>(null)
  // Undefined for an empty bill, which the effect below then leaves unscrolled.
  const newest = lines.at(-1)?.id
  // Scrolls to the bottom whenever another line has become the last, be it that one was added or
  // that the last was removed. A change that keeps the last id leaves the scroll position as it
  // is, so correcting a line further up does not make the list jump.
  useEffect(() => {
    if (newest) frame.current?.scrollTo({ top: frame.current.scrollHeight })
  }, [newest])
  return (
    <div ref={frame} className={styles.lines}>
      <table>
        <thead>
          <tr>
            <th>{t('Item')}</th>
            <th>{t('Quantity')}</th>
            <th>{t('Amount')}</th>
          </tr>
        </thead>
        <tbody>
          {lines.map((line) => (
            <Line key={line.id} line={line} screen={screen} />
          ))}
        </tbody>
      </table>
      {!lines.length && (
        <p data-empty-bill>
          {t('Scan or search a product, or tap its tile.')}
          <small>{t('F2 changes the last line.')}</small>
        </p>
      )}
    </div>
  )
})

/**
 * Memoised but not observing: a row is redrawn only when it is given another `line` object, so a
 * changed line has to be replaced and not altered in place. The handler sits on the row, and a
 * click on the button bubbles up to it; the button is there so that the keyboard can reach the
 * line too.
 */
const Line = memo(({ line, screen }: Props & { line: PosBillLine }) => (
  <tr onClick={() => slide(screen.editItem(line))}>
    <td>
      <button type="button" aria-haspopup="dialog">
        {decodeName(line.product.prdt_name1)}
      </button>
      {line.item_discount > 0 && <small>−{line.item_discount}%</small>}
    </td>
    <td>{showQuantity(line.qty)}</td>
    <td>{showMoney(line.amt)}</td>
  </tr>
))
