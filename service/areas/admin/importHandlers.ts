/*
 * Takes employees from an uploaded sheet, row by row, and reports which rows went in and which
 * were refused and why. What the database already holds is read once into sets, each row is turned
 * into clean texts and checked against them, and the accepted ones are collected as records.
 * Nothing is written until all rows are checked, so a refused row does not stop the others. The
 * table lock has to precede the reading of the sets, or they could be out of date by the time of
 * the insert.
 */
import {
  type ExtendedEmployee,
  importedFields,
  type ImportRow,
  type RefusedRow,
} from '../../../common/actions/admin/employeeImport.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { longestOf } from '../../../common/dictionary/longestOf.ts'
import { isEmailAddress } from '../../../common/rules/isEmailAddress.ts'
import { makeAlike, makeCode } from '../../../common/rules/makeAlike.ts'
import { readSheetDate } from '../../../common/rules/readSheetDate.ts'
import type { Handlers, Row } from '../../core/call.ts'
import { isCode } from '../../database/columnTypes.ts'
import { sql } from '../../database/sql.ts'
import { insertAll } from '../../entities/save.ts'

const employees = tableOf('Employee')!
/** Rows of one statement. */
const batch = 500

export const importHandlers: Handlers<typeof ExtendedEmployee> = {
  async setEmployeesImport(call, { rows }) {
    // Nobody takes a code between the check and the write, which would fail all rows for the sake of one.
    await call.db.run(sql`lock table thp_employee in share row exclusive mode`)
    // The aliases have to match the keys of Known, as the result is read by those names.
    const known = await call.db.row<Record<keyof Known, string[]>>(sql`select
      array(select emp_code from thp_employee where emp_sys_delete_flag = 0) as codes,
      array(select concat_ws(' ', emp_firstname, emp_lastname, emp_datejoined::text) from thp_employee
        where emp_lastname > '' and emp_datejoined is not null and emp_sys_delete_flag = 0) as people,
      array(select dept_id::text from thp_department where dept_sys_delete_flag = 0) as departments,
      array(select lower(dept_deptname) from thp_department where dept_active = 1 and dept_sys_delete_flag = 0
        group by 1 having count(*) > 1) as shared`)
    const inLowerCase = (texts: readonly string[]) => new Set(texts.map((text) => text.toLowerCase()))
    const codes = inLowerCase(known!.codes)
    const others = {
      people: inLowerCase(known!.people),
      departments: new Set(known!.departments),
      shared: new Set(known!.shared),
    }

    const records: Row[] = []
    const successList: ImportRow[] = []
    const failList: RefusedRow[] = []
    for (const row of rows) {
      const texts = readTexts(row)
      const reason = findFault(texts, { codes, ...others })
      // Lengths are looked at only if findFault has no complaint, so a row is refused for one
      // reason at a time.
      const refusal = reason ? { reason } : findTooLong(texts)
      if (refusal) {
        failList.push({ ...row, ...refusal })
        continue
      }
      // An accepted code counts as taken for the rows after it: of two rows whose codes differ
      // only in case, the second is refused.
      codes.add(texts.emp_code.toLowerCase())
      successList.push(row)
      const values = { ...texts, emp_datejoined: readSheetDate(texts.emp_datejoined) }
      // Empty texts are stored as null, not as empty strings.
      records.push(Object.fromEntries(Object.entries(values).map(([field, text]) => [field, text || null])))
    }
    // 1200 records go in as 500, 500 and 200; with none accepted, no statement runs.
    for (let start = 0; start < records.length; start += batch)
      await insertAll(call, employees, records.slice(start, start + batch))
    return { successList, failList }
  },
}

type Texts = Record<(typeof importedFields)[keyof typeof importedFields], string>

/**
 * Gives each imported field a string, empty if the row lacks it, so the checks need not deal with
 * null. A number such as 42 becomes "42".
 */
const readTexts = (row: ImportRow) =>
  Object.fromEntries(
    Object.entries(importedFields).map(([heading, field]) => {
      const value = row[heading] ?? ''
      const text = typeof value === 'string' ? value : JSON.stringify(value)
      return [field, isCode(employees.columns[field]!) ? makeCode(text) : makeAlike(text).trim()]
    }),
  ) as Texts

interface Known {
  /**
   * In lower case, and grows while a list is read.
   */
  codes: ReadonlySet<string>
  /** First name, last name and date of joining of whoever has all three. */
  people: ReadonlySet<string>
  /**
   * Ids as text, because the value in a row is text too.
   */
  departments: ReadonlySet<string>
  /** Names that several departments bear. */
  shared: ReadonlySet<string>
}

/** Why a row can't become an employee, as a translation key. */
function findFault(texts: Texts, { codes, people, departments, shared }: Known): string | undefined {
  // The checks run in order and the first that fails gives the reason.
  const { emp_deptid, emp_datejoined, ...words } = texts
  if (!words.emp_code) return 'The employee code is missing.'
  if (!words.emp_firstname) return 'The first name is missing.'
  if (codes.has(words.emp_code.toLowerCase())) return 'The employee code is taken.'
  // Only an id is accepted here. A name is refused, with a reason of its own if several active
  // departments share it; an empty value passes.
  if (emp_deptid && !departments.has(emp_deptid))
    return shared.has(emp_deptid.toLowerCase())
      ? 'Several departments have this name. Please choose one.'
      : 'The department is unknown.'
  if (emp_datejoined && !readSheetDate(emp_datejoined)) return 'The date is not valid.'
  // A listing that was exported and given other codes would add everybody once more, and nobody can be deleted.
  const person = [words.emp_firstname, words.emp_lastname, readSheetDate(emp_datejoined)].join(' ')
  // The key must have the order, spacing and lower case of the people query, such as "anna lee"
  // followed by the date, or nobody would be recognised.
  if (people.has(person.toLowerCase())) return 'This employee is here already, under another code.'
  if (words.emp_email && !isEmailAddress(words.emp_email)) return 'The email address is not valid.'
  return undefined
}

/** The first text that its column can't hold, by its heading, with the most letters that it may have. */
function findTooLong(texts: Texts): Pick<RefusedRow, 'reason' | 'heading' | 'limit'> | undefined {
  for (const [heading, field] of Object.entries(importedFields)) {
    const limit = longestOf(employees.columns[field]!)
    // A column without a limit takes any length. With a limit of 20, a text of 20 passes and one
    // of 21 is refused.
    if (limit && texts[field].length > limit)
      return { reason: '{{fields}}: At most {{limit}} characters.', heading, limit }
  }
  return undefined
}
