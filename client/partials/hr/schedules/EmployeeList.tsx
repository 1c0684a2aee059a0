import type { Icon } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { t } from '../../../core/translations.ts'
import type { EmployeeItem } from '../../../forms/employeeItem.ts'
import styles from './EmployeeList.module.css'

/** The employees beside a planner's work, one line each; a long list scrolls. */
export const EmployeeList = ({ children }: { children: ReactNode[] }) =>
  children.length > 0 && (
    <ul className={styles.list} aria-label={t('Employee')}>
      {children}
    </ul>
  )

interface LineProps {
  employee: EmployeeItem
  toggle: () => void
  /** A colour or a mark at the end of the line. */
  children?: ReactNode
}

/** An employee who can be ticked. */
export const CheckLine = observer(({ employee, toggle, children }: LineProps) => (
  <li>
    <label>
      <input id={`chkEmp_${employee.emp_id}`} type="checkbox" checked={employee.isChecked} onChange={toggle} />
      <span>{employee.text}</span>
      {children}
    </label>
  </li>
))

export interface MarkProps {
  icon: Icon
  /** Translation key of what it means. */
  text: string
  tone?: 'success' | 'warning' | 'error' | 'info' | 'muted'
  /** In the legend: translation key of what to do about it, and the address of the screen for that. */
  advice?: string
  href?: string
}

/** A sign that the legend explains. */
export const Mark = ({ icon: Icon, text, tone }: MarkProps) => (
  <Icon className={styles.mark} data-tone={tone} size={18} stroke={1.8} role="img" aria-label={t(text)} />
)

export const Legend = ({ marks }: { marks: readonly MarkProps[] }) => (
  <ul className={styles.legend}>
    {marks.map(({ icon: Icon, text, tone, advice, href }) => (
      <li key={text} title={advice && t(advice)}>
        <Icon className={styles.mark} data-tone={tone} size={16} stroke={1.8} aria-hidden />
        {href ? <a href={href}>{t(text)}</a> : t(text)}
      </li>
    ))}
  </ul>
)
