import styles from './Notice.module.css'

/** What a user should know before he goes on with a form. */
export const Notice = ({ text }: { text: string }) => (
  <p className={styles.notice} role="status">
    {text}
  </p>
)
