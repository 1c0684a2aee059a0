import type { ReportedEmployee } from '../../../common/actions/hranalytics/reportRows.ts'
import { entityResource, type Row } from '../../core/resource.ts'

const attributes = ['emp_id', 'emp_code', 'emp_firstname', 'emp_lastname', 'emp_nicname']

/** All employees who fit some conditions, by code. */
export const readCheckList = async (where: Row): Promise<ReportedEmployee[]> =>
  (
    await entityResource<ReportedEmployee>('Employee', []).getSelectOptions({
      where,
      attributes,
      orderColumn: 'emp_code',
    })
  ).data
