import { stampNames, stamps, userDefined, userDefinedNames } from '../columns.ts'
import type { Column, Table } from '../table.ts'

interface PersonnelList extends Pick<Table, 'entity' | 'title' | 'table' | 'prefix'> {
  /** What its records are called in the labels, e.g. "Branch Code". */
  word: string
  /** Name columns without prefix, with their labels. */
  names: Readonly<Record<string, string>>
  /** The column for a remark. */
  remark: 'note' | 'description'
  remarkLabel?: string
  activeLabel?: string
  key?: string
}

const lists: readonly PersonnelList[] = [
  {
    entity: 'EmployeeBranch',
    title: 'Branch (Location)',
    table: 'py_companybranchmst',
    prefix: 'cb_',
    word: 'Branch',
    names: { name1: 'Branch Name 1', name2: 'Branch Name 2' },
    remark: 'description',
  },
  {
    entity: 'Division',
    table: 'py_divisionmst',
    prefix: 'division_',
    word: 'Division',
    names: { name: 'Division Name' },
    remark: 'description',
    activeLabel: 'Active',
  },
  { entity: 'Section', table: 'py_sectionmst', prefix: 'section_', word: 'Section', names: { name: 'Section Name' }, remark: 'description' },
  { entity: 'Factory', table: 'py_factorymst', prefix: 'factory_', word: 'Factory', names: { name: 'Factory Name' }, remark: 'description' },
  { entity: 'Grade', table: 'py_grademst', prefix: 'grade_', word: 'Grade', names: { name1: 'Grade Name 1', name2: 'Grade Name 2' }, remark: 'description' },
  {
    entity: 'CostControl',
    table: 'pr_costctrmst',
    prefix: 'costctr_',
    word: 'Cost Control',
    names: { name1: 'Cost Control Name 1', name2: 'Cost Control Name 2' },
    remark: 'note',
    remarkLabel: 'Cost Control Note',
  },
  {
    entity: 'JobClass',
    table: 'pr_jobclassmst',
    prefix: 'jobclass_',
    word: 'Job Class',
    names: { name1: 'Job Class Name', name2: 'Job Class Name 2' },
    remark: 'note',
  },
  { entity: 'City', table: 'pr_citymst', prefix: 'city_', word: 'City', names: { name1: 'City Name', name2: 'City Name 2' }, remark: 'note' },
  { entity: 'Hostel', table: 'pr_hostelmst', prefix: 'hostel_', word: 'Hostel', names: { name1: 'Hostel Name', name2: 'Hostel Name 2' }, remark: 'note' },
  { entity: 'Locker', table: 'pr_lockermst', prefix: 'locker_', word: 'Locker', names: { name1: 'Locker Name', name2: 'Locker Name 2' }, remark: 'note' },
  {
    entity: 'Religion',
    table: 'pr_religionmst',
    prefix: 'religion_',
    word: 'Religion',
    names: { name1: 'Religion Name', name2: 'Religion Name 2' },
    remark: 'note',
  },
  {
    entity: 'Nationality',
    table: 'thp_nationality',
    prefix: 'nt_',
    key: 'nt_id',
    word: 'Nationality',
    names: { name1: 'Nationality Name', name2: 'Nationality Name 2' },
    remark: 'note',
  },
  { entity: 'Race', table: 'thp_race', prefix: 'rc_', key: 'rc_id', word: 'Race', names: { name1: 'Race Name', name2: 'Race Name 2' }, remark: 'note' },
  {
    entity: 'MaritalStatus',
    table: 'thp_marital',
    prefix: 'mt_',
    key: 'mt_id',
    word: 'Marital Status',
    names: { name1: 'Marital Status Name', name2: 'Marital Status Name 2' },
    remark: 'note',
  },
]

/** The short lists that describe an employee: a code, a name or two and a remark each. */
export const personnelLists: readonly Table[] = lists.map(
  ({ entity, title, table, prefix, key = `${prefix}no`, word, names, remark, remarkLabel, activeLabel }) => {
    const code = `${prefix}code`
    const named = Object.keys(names).map((name) => prefix + name)
    const active = `${prefix}active`
    const nameColumns = Object.entries(names).map(([name, label], i): [string, Column] => [
      prefix + name,
      { type: 'text', label, required: i === 0, quick: true },
    ])
    return {
      entity,
      title,
      table,
      prefix,
      key: [key],
      columns: {
        [key]: { type: 'serial', label: 'No.' },
        [code]: { type: 'code', label: `${word} Code`, required: true, quick: true },
        ...Object.fromEntries(nameColumns),
        [prefix + remark]: { type: 'note', label: remarkLabel },
        [`${prefix}flag`]: { type: 'flag' },
        [`${prefix}status`]: { type: 'text' },
        ...userDefined(prefix),
        [`${prefix}sorting`]: { type: 'integer' },
        [active]: { type: 'flag', label: activeLabel, initial: 1, quick: true },
        ...stamps(prefix),
      },
      groups: {
        General: [code, ...named, prefix + remark, active],
        'User Defined': userDefinedNames(prefix),
        System: [key, `${prefix}sorting`, `${prefix}status`, `${prefix}flag`, ...stampNames(prefix)],
      },
      list: [code, named[0]!, active],
      search: [code, named[0]!, active],
      listers: ['*'],
    }
  },
)
