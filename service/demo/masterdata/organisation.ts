import { rowsOf } from '../../entities/rowsOf.ts'
import type { Records } from '../../entities/storeRecords.ts'

/** Where people work and as what. */
export const organisationRecords: Records = {
  EmployeeCompany: rowsOf('comp_id comp_name1 comp_name2 enterdate', [
    [1, 'Kestrova Trading Sdn. Bhd.', 'Wholesale', '2012-04-02'],
    [2, 'Kestrova Retail Sdn. Bhd.', 'Outlets', '2015-09-01'],
  ]),
  Department: rowsOf('dept_code dept_deptname dept_location dept_deptparentid', [
    ['MGT', 'Management', 'Head Office, level 3'],
    ['SAL', 'Sales', 'Head Office, level 2', 'MGT'],
    ['ACC', 'Accounts', 'Head Office, level 2', 'MGT'],
    ['HRD', 'Human Resource', 'Head Office, level 3', 'MGT'],
    ['WHS', 'Warehouse', 'Klang', 'MGT'],
    ['OUT', 'Outlets', 'Jalan Seroja', 'MGT'],
  ]),
  EmployeeBranch: rowsOf('cb_code cb_name1', [
    ['HQ', 'Head Office'],
    ['KLG', 'Klang Warehouse'],
    ['SRJ', 'Jalan Seroja Outlet'],
    ['PNG', 'Penang Outlet'],
    ['HDY', 'Hat Yai Office'],
  ]),
  JobTitle: rowsOf('job_code job_name', [
    ['MD', 'Managing Director'],
    ['GM', 'General Manager'],
    ['EA', 'Executive Assistant'],
    ['AUD', 'Internal Auditor'],
    ['SM', 'Sales Manager'],
    ['SE', 'Sales Executive'],
    ['SC', 'Sales Coordinator'],
    ['FM', 'Finance Manager'],
    ['ACT', 'Accountant'],
    ['AA', 'Accounts Assistant'],
    ['HRM', 'Human Resource Manager'],
    ['HRE', 'Human Resource Executive'],
    ['WM', 'Warehouse Manager'],
    ['STC', 'Stock Controller'],
    ['STK', 'Storekeeper'],
    ['DRV', 'Driver'],
    ['PCK', 'Packer'],
    ['OM', 'Outlet Manager'],
    ['OS', 'Outlet Supervisor'],
    ['CSH', 'Cashier'],
    ['SHA', 'Shop Assistant'],
  ]),
  Grade: rowsOf('grade_code grade_name1', [
    ['G1', 'Management'],
    ['G2', 'Executive'],
    ['G3', 'General'],
  ]),
  EmployeeCategory: rowsOf('cat_code cat_catname', [
    ['MGMT', 'Management'],
    ['STAFF', 'Staff'],
  ]),
  JobClass: rowsOf('jobclass_code jobclass_name1', [
    ['OFF', 'Office'],
    ['FLD', 'Field'],
    ['SHF', 'Shift'],
  ]),
  Division: rowsOf('division_code division_name', [
    ['WSL', 'Wholesale'],
    ['RTL', 'Retail'],
  ]),
  Section: rowsOf('section_code section_name', [
    ['DRY', 'Dry Goods'],
    ['CLD', 'Cold Room'],
    ['DSP', 'Dispatch'],
  ]),
  Factory: rowsOf('factory_code factory_name', [['PACK', 'Repacking Centre, Klang']]),
  CostControl: rowsOf('costctr_code costctr_name1', [
    ['CC100', 'Administration'],
    ['CC200', 'Sales and Distribution'],
    ['CC300', 'Outlets'],
  ]),
  City: rowsOf('city_code city_name1', [
    ['KUL', 'Kuala Lumpur'],
    ['KLG', 'Klang'],
    ['GTN', 'George Town'],
    ['HDY', 'Hat Yai'],
  ]),
  Hostel: rowsOf('hostel_code hostel_name1', [
    ['H1', 'Klang Hostel, Block A'],
    ['H2', 'Klang Hostel, Block B'],
  ]),
  Locker: rowsOf('locker_code locker_name1', [
    ['L01', 'Warehouse Locker 1'],
    ['L02', 'Warehouse Locker 2'],
    ['L03', 'Outlet Locker 1'],
  ]),
}
