/*
 * Builds the employee rows of the demo data, along with the branch assignments and projects that
 * refer to them. A compact table holds one line for each person, and `employees` widens it by
 * laying the department's values from `work` over it, then the personal exceptions from
 * `ownWeeks`, then what follows from the person's own fields. Dates are counted from the `today`
 * that the caller passes, so they move along with it. Employee codes tie the parts together:
 * `emp_parentid`, `ownWeeks` and `assignmentRecords` all repeat codes of the table, so a changed
 * code must be changed in each of them.
 */
import type { Row } from '../../core/call.ts'
import { rowsOf } from '../../entities/rowsOf.ts'
import type { Records } from '../../entities/storeRecords.ts'
import { addDays } from '../../../common/rules/businessDays.ts'

/**
 * Superiors stand before their people, and the manager first in his department. Those who can sign in report to one who
 * can, so that their requests get approved. `born` is the age in years, `joined` the length of service in days.
 */
const people = rowsOf(
  'emp_code emp_firstname emp_lastname emp_nicname emp_gender emp_race emp_deptid emp_jobid emp_branchid emp_parentid born joined',
  [
    ['E001', 'Aminah', 'Rahman', null, 'F', 'MLY', 'MGT', 'MD', 'HQ', null, 52, 5200],
    ['E002', 'Farid', 'Hashim', null, 'M', 'MLY', 'MGT', 'GM', 'HQ', 'E001', 46, 4100],
    ['E003', 'Siew Lan', 'Chua', 'Lan', 'F', 'CHN', 'MGT', 'EA', 'HQ', 'E001', 39, 2600],
    ['E004', 'Daniel', 'Fernandez', 'Danny', 'M', 'OTH', 'MGT', 'AUD', 'HQ', 'E001', 41, 1500],
    ['E005', 'Wei Jian', 'Tan', 'WJ', 'M', 'CHN', 'SAL', 'SM', 'HQ', 'E001', 38, 3300],
    ['E006', 'Rajesh', 'Nair', 'Raj', 'M', 'IND', 'SAL', 'SE', 'HQ', 'E005', 31, 1900],
    ['E007', 'Nurul Huda', 'Zainal', 'Nurul', 'F', 'MLY', 'SAL', 'SE', 'HQ', 'E005', 29, 1300],
    ['E008', 'Kah Hoe', 'Lim', null, 'M', 'CHN', 'SAL', 'SE', 'PNG', 'E005', 35, 2200],
    ['E009', 'Ravi', 'Subramaniam', null, 'M', 'IND', 'SAL', 'SE', 'HQ', 'E005', 38, 2450],
    ['E010', 'Ploy', 'Srisuk', null, 'F', 'THA', 'SAL', 'SE', 'HDY', 'E005', 33, 1100],
    ['E011', 'Hafiz', 'Osman', null, 'M', 'MLY', 'SAL', 'SE', 'KLG', 'E005', 27, 620],
    ['E012', 'Jia Yi', 'Ng', 'Joey', 'F', 'CHN', 'SAL', 'SC', 'HQ', 'E005', 26, 410],
    ['E013', 'Kavitha', 'Raman', null, 'F', 'IND', 'ACC', 'FM', 'HQ', 'E001', 48, 3900],
    ['E014', 'Pui Yee', 'Cheong', null, 'F', 'CHN', 'ACC', 'ACT', 'HQ', 'E013', 36, 2300],
    ['E015', 'Izzati', 'Kamal', 'Zati', 'F', 'MLY', 'ACC', 'AA', 'HQ', 'E013', 28, 900],
    ['E016', 'Boon Keat', 'Ooi', 'BK', 'M', 'CHN', 'ACC', 'AA', 'PNG', 'E013', 30, 1250],
    ['E017', 'Natcha', 'Wongsa', 'Nat', 'F', 'THA', 'ACC', 'AA', 'HDY', 'E013', 29, 760],
    ['E018', 'Somchai', 'Boonmee', 'Chai', 'M', 'THA', 'HRD', 'HRM', 'HQ', 'E001', 45, 2800],
    ['E019', 'Farah Nadia', 'Yusof', 'Farah', 'F', 'MLY', 'HRD', 'HRE', 'HQ', 'E018', 32, 1600],
    ['E020', 'Prakash', 'Menon', null, 'M', 'IND', 'HRD', 'HRE', 'HQ', 'E018', 37, 2050],
    ['E021', 'Zulkifli', 'Ahmad', 'Zul', 'M', 'MLY', 'WHS', 'WM', 'KLG', 'E002', 50, 4400],
    ['E022', 'Mei Ling', 'Wong', null, 'F', 'CHN', 'WHS', 'STC', 'KLG', 'E001', 34, 1750],
    ['E023', 'Arumugam', 'Pillai', 'Aru', 'M', 'IND', 'WHS', 'STK', 'KLG', 'E021', 42, 2900],
    ['E024', 'Kian Seng', 'Teh', null, 'M', 'CHN', 'WHS', 'STK', 'KLG', 'E021', 39, 2150],
    ['E025', 'Syafiq', 'Idris', null, 'M', 'MLY', 'WHS', 'DRV', 'KLG', 'E021', 30, 980],
    ['E026', 'Murugan', 'Selvam', null, 'M', 'IND', 'WHS', 'DRV', 'KLG', 'E021', 47, 3600],
    ['E027', 'Danial', 'Haris', null, 'M', 'MLY', 'WHS', 'PCK', 'KLG', 'E021', 24, 330],
    ['E028', 'Chee Keong', 'Yap', null, 'M', 'CHN', 'WHS', 'PCK', 'KLG', 'E021', 26, 540],
    ['E029', 'Anong', 'Chaiyasit', 'Nong', 'F', 'THA', 'WHS', 'STK', 'HDY', 'E021', 31, 870],
    ['E030', 'Amirul', 'Hakim', null, 'M', 'MLY', 'WHS', 'PCK', 'KLG', 'E021', 22, 150],
    ['E031', 'Grace', 'Anthony', null, 'F', 'OTH', 'OUT', 'OM', 'SRJ', 'E002', 40, 3050],
    ['E032', 'Siti Hajar', 'Ismail', 'Siti', 'F', 'MLY', 'OUT', 'CSH', 'SRJ', 'E001', 27, 1020],
    ['E033', 'Yong Sheng', 'Low', null, 'M', 'CHN', 'OUT', 'CSH', 'SRJ', 'E031', 23, 290],
    ['E034', 'Thivya', 'Ganesan', null, 'F', 'IND', 'OUT', 'CSH', 'SRJ', 'E031', 25, 480],
    ['E035', 'Azman', 'Salleh', null, 'M', 'MLY', 'OUT', 'SHA', 'SRJ', 'E031', 33, 1340],
    ['E036', 'Hui Min', 'Khor', 'Min', 'F', 'CHN', 'OUT', 'OS', 'PNG', 'E031', 36, 2380],
    ['E037', 'Nadia', 'Rosli', null, 'F', 'MLY', 'OUT', 'CSH', 'PNG', 'E036', 24, 360],
    ['E038', 'Vikram', 'Das', 'Vik', 'M', 'IND', 'OUT', 'SHA', 'PNG', 'E036', 28, 700],
    ['E039', 'Kanya', 'Rattana', null, 'F', 'THA', 'OUT', 'CSH', 'PNG', 'E036', 26, 590],
    ['E040', 'Hong Jie', 'Foo', null, 'M', 'CHN', 'OUT', 'SHA', 'SRJ', 'E031', 21, 60],
  ],
)

/** How each department works: its week, and the leave and hours that follow from it. */
const work: Readonly<Record<string, Row>> = {
  MGT: { emp_workpattern_day: 'OFFICE', emp_leavescheme: 'EXE', emp_gradeid: 'G1' },
  SAL: { emp_workpattern_day: 'OFFICE', emp_leavescheme: 'EXE', emp_gradeid: 'G2' },
  ACC: { emp_workpattern_day: 'OFFICE', emp_leavescheme: 'EXE', emp_gradeid: 'G2' },
  HRD: { emp_workpattern_day: 'OFFICE', emp_leavescheme: 'EXE', emp_gradeid: 'G2' },
  WHS: { emp_workpattern_day: 'WAREHOUSE', emp_leavescheme: 'STD', emp_gradeid: 'G3' },
  OUT: { emp_workpattern_day: 'SHOP-A', emp_leavescheme: 'STD', emp_gradeid: 'G3' },
}

/** Two packers load at night, two cashiers both open and close, and the newcomer has no week yet. */
const ownWeeks: Readonly<Record<string, Row>> = {
  E027: { emp_workpattern_day: 'NIGHT' },
  E028: { emp_workpattern_day: 'NIGHT' },
  E033: { emp_workpattern_day2: 'SHOP-B' },
  E039: { emp_workpattern_day2: 'SHOP-B' },
  E040: { emp_workpattern_day: null },
}

/**
 * The order of the spreads decides who wins: E027 gets WAREHOUSE from its department and then
 * NIGHT from `ownWeeks`, while E040's null wipes out SHOP-A. People without an own entry spread
 * undefined, which adds nothing. `born` and `joined` are taken out first, so they don't reach the
 * row. `place` counts from 0 and staggers birthdays by 17 days: E002 is born 365 * 46 + 17 = 16807
 * days before today. It also gives the phone number, so a line inserted midway shifts both for
 * everybody below. Nationality follows `emp_race`, but the holiday scheme follows the branch: E018
 * is TH with MY holidays.
 */
export const employees = (today: string): Row[] =>
  people.map(({ born, joined, ...person }, place) => ({
    ...person,
    ...work[String(person.emp_deptid)],
    ...ownWeeks[String(person.emp_code)],
    emp_title_name: person.emp_gender === 'M' ? 'Mr' : 'Ms',
    emp_dob: addDays(today, -365 * Number(born) - 17 * place),
    emp_datejoined: addDays(today, -Number(joined)),
    emp_nationality: person.emp_race === 'THA' ? 'TH' : 'MY',
    emp_marital: Number(born) > 32 ? 'M' : 'S',
    emp_typeid: Number(joined) < 100 ? 'CT' : 'FT',
    emp_catid: person.emp_deptid === 'MGT' ? 'MGMT' : 'STAFF',
    emp_holiday_scheme: person.emp_branchid === 'HDY' ? 'TH' : 'MY',
    emp_country: person.emp_branchid === 'HDY' ? 'TH' : 'MY',
    emp_email: `${[person.emp_firstname, person.emp_lastname].join('.').toLowerCase().replaceAll(' ', '')}@kestrova.example`,
    emp_cellphone: `012-555 ${String(place + 101).padStart(4, '0')}`,
    emp_salesman: ['SM', 'SE'].includes(String(person.emp_jobid)) ? 1 : 0,
    emp_driver: person.emp_jobid === 'DRV' ? 1 : 0,
    comp_id: 1,
  }))

/** Who looks after which branch, and the projects that people work on. */
export const assignmentRecords = (today: string): Records => ({
  EmployeeBranchMap: rowsOf('cb_no emp_id', [
    ['HQ', 'E001'],
    ['HQ', 'E018'],
    ['KLG', 'E021'],
    ['SRJ', 'E031'],
    ['PNG', 'E031'],
    ['PNG', 'E036'],
    ['HDY', 'E005'],
  ]),
  Project: rowsOf('project_code project_name project_managerid start end', [
    ['STOCKTAKE', 'Year-end Stock Count', 'E021', -20, 25],
    ['HDY-FIT', 'Hat Yai Office Fit-out', 'E002', -150, 60],
    ['WEBSHOP', 'Web Shop Launch', 'E005', -60, 120],
  ]).map(({ start, end, ...project }) => ({
    ...project,
    project_start_date: addDays(today, Number(start)),
    project_end_date: addDays(today, Number(end)),
  })),
})
