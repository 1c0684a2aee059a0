import { t } from '../../core/translations.ts'
import { KvButton } from '../controls/KvButton.tsx'
import styles from './KeptClocks.module.css'

interface Props {
  /** The station's sign-in is over. */
  isSignedOut: boolean
  /** Clocks whose employee nobody has found, each by its code and time. */
  unknown: readonly string[]
  /** Drops them. */
  clear: () => void
}

/** What a station tells about clocks that stay with it. */
export const KeptClocks = ({ isSignedOut, unknown, clear }: Props) => (
  <>
    {isSignedOut && (
      <p className={styles.line}>
        {t('This station is signed out. Clocks are kept here until somebody signs in again.')}
      </p>
    )}
    {unknown.length > 0 && (
      <div className={styles.line}>
        <p>
          {t('Nobody was found for these clocks. They are kept here:')} {unknown.join(', ')}
        </p>
        <KvButton title={t('DELETE')} press={clear} />
      </div>
    )}
  </>
)
