import { IconChevronUp, IconMessage, IconMessageOff } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import type { NotificationRow } from '../../../common/actions/notifications/notificationEvent.ts'
import { language, t } from '../../core/translations.ts'
import { holdFocus } from '../holdFocus.ts'
import { useLayer } from '../useLayer.ts'
import styles from './KvNotification.module.css'
import { clearMessages, loadMessages, messages, goTo, toggleNotification } from './messages.ts'

/** The user's notifications beside the page; each leads to the record that it is about. */
export const KvNotification = observer(function KvNotification() {
  const { notifies, hasFailed } = messages
  const close = () => toggleNotification(true)
  // On a wide screen they stand beside the page.
  useLayer(matchMedia('(width < 768px)').matches && close)
  return (
    <aside
      ref={holdFocus}
      className={styles.panel}
      aria-label={t('Messages')}
      onKeyDown={(event) => event.key === 'Escape' && close()}
    >
      <header>
        <IconMessage size={20} stroke={1.6} aria-hidden />
        <button type="button" disabled={!notifies?.length} onClick={() => void clearMessages()}>
          {t('CLEAR ALL')}
        </button>
      </header>
      <div className={styles.rows}>
        {notifies?.map((row) => (
          <Message key={row.NotificationTarget.noti_event_id} row={row} />
        ))}
        {!hasFailed && notifies?.length === 0 && <Hint text="No messages" />}
        {hasFailed && <Hint text="The messages could not be loaded." again={() => void loadMessages()} />}
      </div>
      <button type="button" className={styles.handle} title={t('Close')} aria-label={t('Close')} onClick={close}>
        <IconChevronUp size={20} stroke={1.6} aria-hidden />
      </button>
    </aside>
  )
})

const Message = observer(function Message({ row }: { row: NotificationRow }) {
  const { noti_type, noti_desc, noti_figures, noti_desc_status: status, noti_sys_last_mod_date } = row
  const [date, time] = writeMoment(noti_sys_last_mod_date)
  return (
    <button type="button" className={styles.message} onClick={() => goTo(row)}>
      <strong>{t(noti_type)}</strong>
      <span>{status && <b data-status={status}>{t(status)}</b>}</span>
      <span className={styles.about}>{t(noti_desc, JSON.parse(noti_figures ?? '{}') as Record<string, unknown>)}</span>
      <time>
        {date} <span>{time}</span>
      </time>
    </button>
  )
})

const Hint = ({ text, again }: { text: string; again?: () => void }) => (
  <p className={styles.hint}>
    <IconMessageOff size={24} stroke={1.6} aria-hidden />
    {t(text)}
    {again && (
      <button
        type="button"
        onClick={(event) => {
          event.currentTarget.closest('aside')?.focus() // the button goes, the focus stays in the panel
          again()
        }}
      >
        {t('Retry')}
      </button>
    )}
  </p>
)

/** The service sends the company's wall-clock time as if it were UTC. Years are counted alike in every language. */
function writeMoment(moment: string): [string, string] {
  const at = new Date(moment)
  const locale = `${language.current}-u-ca-gregory`
  if (Number.isNaN(at.getTime())) return ['', '']
  return [
    at.toLocaleDateString(locale, { dateStyle: 'medium', timeZone: 'UTC' }),
    at.toLocaleTimeString(locale, { timeStyle: 'short', timeZone: 'UTC' }),
  ]
}
