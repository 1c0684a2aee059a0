import type { LeaveBudget } from '../../../common/actions/access/myProfile.ts'
import { t } from '../../core/translations.ts'
import { momentFormat } from '../../forms/momentFormat.ts'
import type { FieldProps } from '../fieldProps.ts'
import styles from './LeaveTable.module.css'

/** What is left of an employee's leave, one row for each kind. The options are the list of rows. */
export const LeaveTable = ({ options = {} }: FieldProps<readonly LeaveBudget[] | Record<string, unknown>>) => (
  <table className={styles.table}>
    <thead>
      <tr>
        {['Type', 'Adjustment', 'Balance', 'Expire'].map((heading) => (
          <th key={heading}>{t(heading)}</th>
        ))}
      </tr>
    </thead>
    <tbody>
      {Object.values(options)
        .filter((row): row is LeaveBudget => typeof row === 'object' && row !== null)
        .map((row, place) => (
          <tr key={place}>
            <td>{row.approval_name1}</td>
            <td>{row.budget_number}</td>
            <td>{row.budget_balance}</td>
            <td>{row.budget_end_date && momentFormat(row.budget_end_date, 'YYYY-MM-DD')}</td>
          </tr>
        ))}
    </tbody>
  </table>
)
