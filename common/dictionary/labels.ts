import type { Table } from './table.ts'

/** English label of a column: its own, else built from its name. */
export function labelOf(table: Table, name: string): string {
  const own = table.columns[name]?.label
  if (own) return own
  const rest = name.startsWith(table.prefix) ? name.slice(table.prefix.length) : name
  // Where a table has both, "active" says whether a record is in use and "flag" is a free mark.
  if (rest === 'flag' && Object.hasOwn(table.columns, `${table.prefix}active`)) return 'Flag'
  return fixed[rest] ?? rest.split('_').filter(Boolean).map(toWord).join(' ')
}

/** English heading of an entity's screens: its own, else its name in words, e.g. "Bank Account". */
export const titleOf = ({ title, entity }: Pick<Table, 'title' | 'entity'>): string =>
  title ?? entity.replace(/([a-z0-9])([A-Z])/g, '$1 $2').replace(/([A-Z])([A-Z][a-z])/g, '$1 $2')

const fixed: Record<string, string> = {
  flag: 'Active Flag',
  active: 'Active Flag',
  ref: 'Reference',
  sys_last_mod_date: 'Modified',
  sys_last_mod_user: 'Modified By',
  sys_add_date: 'Created',
  sys_add_user: 'Created By',
  sys_add_family: 'Created By',
  sys_delete_flag: 'Deleted',
}

const capitals = new Set('ap ar bac bnm cga cif cn fi gl gst id msic ot po rgb rmcd sa sn sst st vat wt'.split(' '))

/** Shortened parts of column names in full. */
const words: Record<string, string> = {
  acc: 'Account',
  acno: 'Account No',
  amt: 'Amount',
  analcode: 'Analysis Code',
  buss: 'Business',
  chk: 'Check',
  crs: 'Course',
  cur: 'Current',
  desc: 'Description',
  disc: 'Discount',
  doc: 'Document',
  dt: 'Detail',
  emp: 'Employee',
  est: 'Estimate',
  fax: 'Fax No',
  grp: 'Group',
  hd: 'Header',
  imp: 'Import',
  inv: 'Inventory',
  mlb: 'Last Month Balance',
  mob: 'Month Opening Balance',
  off: 'Office',
  ord: 'Order',
  postcode: 'Post Code',
  prd: 'Product',
  prdt: 'Product',
  refno: 'Reference No',
  tel: 'Tel No',
  tmp: 'Temporary',
  transno: 'Transaction No',
  userdefine: 'User Defined',
}

function toWord(part: string): string {
  const [, word = '', number = ''] = /^(.*?)(\d*)$/.exec(part) ?? []
  const text =
    (word === 'add' && number ? 'Address' : words[word]) ??
    (capitals.has(word) ? word.toUpperCase() : word.charAt(0).toUpperCase() + word.slice(1))
  return number && text ? `${text} ${number}` : text + number
}
