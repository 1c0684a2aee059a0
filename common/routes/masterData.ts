/**
 * Master-data entities by module path, each with its key fields in the order of the address.
 * An entity opens at the module path and its name, its listing at the same path followed by "Listing".
 */
export const masterData: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  '/HumanResource/Master': {
    City: 'city_no',
    CostControl: 'costctr_no',
    Department: 'dept_id',
    Division: 'division_no',
    Employee: 'emp_id',
    EmployeeBranch: 'cb_no',
    EmployeeBranchMap: 'cb_no emp_id',
    EmployeeCategory: 'cat_id',
    EmployeeCompany: 'comp_id',
    EmployeeType: 'etype_id',
    Factory: 'factory_no',
    Grade: 'grade_no',
    Holiday: 'hol_id',
    HolidayScheme: 'schem_id',
    Hostel: 'hostel_no',
    JobClass: 'jobclass_no',
    JobTitle: 'job_id',
    LeavePatternAdjustment: 'lspt_id',
    LeaveScheme: 'lshd_id',
    Locker: 'locker_no',
    MaritalStatus: 'mt_id',
    Nationality: 'nt_id',
    Project: 'project_id',
    Race: 'rc_id',
    Religion: 'religion_no',
    Section: 'section_no',
    TimePattern: 'wpt_id',
    WeeklyPattern: 'wpd_id',
  },
  '/Approval/Master': {
    Approval: 'approval_no',
    ApprovalBudget: 'budget_no',
  },
  '/HumanResource/Transaction': {
    WorkSchedule: 'ws_employee ws_date',
  },
  '/Accounting/Master': {
    Account: 'acct_no',
    Area: 'area_no',
    Bank: 'bank_no',
    BankAccount: 'ba_no',
    BankBranch: 'bb_no',
    BusinessNature: 'bn_no',
    Company: 'comp_id',
    Country: 'cnty_no',
    Creditor: 'crdt_no',
    Currency: 'crcy_no',
    Debtor: 'dbtr_no',
    Job: 'jb_no',
    PaymentMethod: 'pm_no',
    RefNoStat: 'sref_type1 sref_type2 sref_referer sref_cur',
    RefnoBatchControl: 'refctrl_batch_no refctrl_class refctrl_type1 refctrl_type2',
    SalesMan: 'slmn_no',
    Source: 'srce_no',
    State: 'stte_no',
    TaxGroup: 'vat_no',
    Term: 'term_no',
  },
  '/Inventory/Master': {
    Brand: 'brnd_no',
    Category: 'cate_no',
    Color: 'color_no',
    Company: 'comp_id',
    Country: 'cnty_no',
    DeliveryAddress: 'dlto_no',
    InventoryDocumentStatus: 'idocstat_id',
    InventoryGroup: 'grpinv_no',
    Job: 'jb_no',
    Model: 'modl_no',
    PostCode: 'post_no',
    Product: 'prdt_no',
    Store: 'st_no',
  },
  '/SetupUtilities/Application': {
    ClientApps: 'ca_id',
  },
  '/SetupUtilities/DisplaySetting': {
    Language: 'lang_no',
    ListItem: 'list_id',
  },
  '/SetupUtilities/Accessibility': {
    OpenCompanyMap: 'comp_id opa_id',
  },
  '/SetupUtilities/UserSetup/Authorization': {
    MOLpayInformation: 'mp_no',
    Role: 'role_no',
  },
  '/SetupUtilities/UserSetup': {
    User: 'user_no',
  },
  '/Documents/Master': {
    DocumentsManagement: 'doc_no',
    QelBillControl: 'bill_no',
  },
}

/** Module paths that hold an entity's form and listing. */
export const modulesOf = (entity: string): string[] =>
  Object.keys(masterData).filter((module) => Object.hasOwn(masterData[module]!, entity))
