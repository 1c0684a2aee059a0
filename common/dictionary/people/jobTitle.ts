import { stampNames, stamps, userDefined, userDefinedNames } from '../columns.ts'
import type { Table } from '../table.ts'
import { paperNames, papers } from './papers.ts'

export const jobTitle: Table = {
  entity: 'JobTitle',
  table: 'thp_jobtitle',
  prefix: 'job_',
  key: ['job_id'],
  columns: {
    job_id: { type: 'serial', label: 'No.' },
    job_code: { type: 'code', label: 'Job Code', required: true, quick: true },
    job_name: { type: 'text', label: 'Job Title', required: true, quick: true },
    job_desc: { type: 'note', label: 'Job Description', quick: true },
    ...papers('job_'),
    job_flag: { type: 'flag', initial: 1, quick: true },
    job_status: { type: 'text' },
    ...userDefined('job_'),
    job_sorting: { type: 'integer' },
    ...stamps('job_'),
  },
  groups: {
    General: ['job_code', 'job_name', 'job_desc', 'job_flag'],
    Documents: paperNames('job_'),
    'User Defined': userDefinedNames('job_'),
    System: ['job_id', 'job_sorting', 'job_status', ...stampNames('job_')],
  },
  list: ['job_code', 'job_name', 'job_flag'],
  listers: ['*'],
}
