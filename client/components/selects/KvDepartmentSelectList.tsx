import type { FieldProps } from '../fieldProps.ts'
import { KvSelectList } from './KvSelectList.tsx'

const departments = {
  model: 'ExtendedDepartment',
  modelMethod: 'getDepartment',
  optId: 'dept_id',
  optText: ['dept_code', 'dept_deptname'],
  sorting: { column: 'dept_deptname' },
  placeholder: 'Select Department',
}

/** One of the departments that the signed-in employee may see. */
export const KvDepartmentSelectList = (props: FieldProps) => <KvSelectList {...props} options={departments} />
