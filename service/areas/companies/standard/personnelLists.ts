import { rowsOf } from '../../../entities/rowsOf.ts'
import type { Records } from '../../../entities/storeRecords.ts'

/** What employee records choose from. */
export const personnelLists: Records = {
  Nationality: rowsOf('nt_code nt_name1', [
    ['MY', 'Malaysian'],
    ['TH', 'Thai'],
    ['SG', 'Singaporean'],
    ['ID', 'Indonesian'],
    ['CN', 'Chinese'],
    ['OT', 'Other'],
  ]),
  Race: rowsOf('rc_code rc_name1', [
    ['MLY', 'Malay'],
    ['CHN', 'Chinese'],
    ['IND', 'Indian'],
    ['THA', 'Thai'],
    ['OTH', 'Other'],
  ]),
  Religion: rowsOf('religion_code religion_name1', [
    ['ISL', 'Islam'],
    ['BUD', 'Buddhism'],
    ['CHR', 'Christianity'],
    ['HIN', 'Hinduism'],
    ['OTH', 'Other'],
  ]),
  MaritalStatus: rowsOf('mt_code mt_name1', [
    ['S', 'Single'],
    ['M', 'Married'],
    ['D', 'Divorced'],
    ['W', 'Widowed'],
  ]),
  EmployeeType: rowsOf('etype_code etype_name', [
    ['FT', 'Full-time'],
    ['PT', 'Part-time'],
    ['CT', 'Contract'],
    ['IN', 'Internship'],
  ]),
}
