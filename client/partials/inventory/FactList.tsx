import { Fragment, type ReactNode } from 'react'
import styles from './FactList.module.css'

/** Labels with their values beside them, one pair a line. */
export const FactList = ({ facts }: { facts: readonly (readonly [label: string, value: ReactNode])[] }) => (
  <dl className={styles.facts}>
    {facts.map(([label, value]) => (
      <Fragment key={label}>
        <dt>{label}</dt> <dd>{value}</dd>
      </Fragment>
    ))}
  </dl>
)
