import { t } from '../core/translations.ts'
import styles from './KvRejectMessages.module.css'

export interface RejectMessage {
  message: string
  /** Date as shown. */
  date: string
}

interface Props {
  messages: readonly RejectMessage[]
  /** Translation key. */
  title?: string
}

/** Why a record was refused, one line per refusal. */
export function KvRejectMessages({ messages, title = 'Reject Messages' }: Props) {
  return (
    <details className={styles.messages} open>
      <summary>
        {t(title)} <span className={styles.count}>{messages.length}</span>
      </summary>
      <table>
        <tbody>
          {messages.map(({ message, date }, index) => (
            <tr key={index}>
              <td>{message}</td>
              <td>{date}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </details>
  )
}
