import type { Icon } from '@tabler/icons-react'
import { useState } from 'react'
import { notyHelper, type NoticeType } from '../../core/notices.ts'
import { t } from '../../core/translations.ts'
import { findAction } from '../../resources/byName.ts'
import styles from '../KvActionButtons.module.css'

interface Props {
  title: string
  icon: Icon
  disabled: boolean
  /** The call that the button makes, by name. */
  model: string
  method: string
  input: Record<string, unknown>
  /** What stands in the placeholders of the outcome. */
  values?: Record<string, unknown>
  /** Runs after the call, whether it succeeded or not. */
  tried?: () => void
  /** Stands before the reason of a failure. */
  failed?: string
  /** Asks the user first; false when he thinks better of it. */
  confirm?: () => Promise<boolean>
}

/** A button in a row that asks the service to do something for its record, and tells the outcome. */
export function RowCall({
  title,
  icon: CallIcon,
  disabled,
  model,
  method,
  input,
  values,
  tried,
  failed,
  confirm,
}: Props) {
  const [isRunning, setIsRunning] = useState(false)
  const run = async () => {
    if (confirm && !(await confirm())) return
    setIsRunning(true)
    try {
      const action = await findAction(model, method)
      const { result, message, status } = await action!(input)
      notyHelper.notify(t(message, values), result ? (status as NoticeType) : 'warning')
    } catch (failure) {
      notyHelper.displayError(failure, t, { before: failed && t(failed) })
    } finally {
      setIsRunning(false)
      tried?.()
    }
  }
  return (
    <button
      type="button"
      className={styles.button}
      aria-label={t(title)}
      title={t(title)}
      disabled={disabled || isRunning}
      onClick={() => void run()}
    >
      <CallIcon size={16} stroke={1.6} aria-hidden />
    </button>
  )
}
