import { codeList } from '../codeList.ts'
import type { Table } from '../table.ts'

/** A voucher handed to a customer. */
const voucherCustomer: Table = {
  entity: 'ResrveVoucherCust',
  title: 'Customer Voucher',
  table: 'resrve_voucher_cust',
  prefix: 'rvc_',
  key: ['rvc_vc_no', 'rvc_cust_code'],
  columns: {
    rvc_vc_no: { type: 'reference', to: 'ResrveVoucher', label: 'Voucher' },
    rvc_cust_code: { type: 'text', label: 'Customer Code' },
  },
  readers: ['*'],
  writers: 'calls',
}

/** Courses and their bookings. */
export const reservationTables: readonly Table[] = [
  codeList({ entity: 'ResrveClasslevel', title: 'Class Level', table: 'resrve_classlevel', prefix: 'level_' }),
  codeList({ entity: 'ResrveCourse', title: 'Course', table: 'resrve_course', prefix: 'crs_' }),
  codeList({ entity: 'ResrveCourseReadonly', title: 'Closed Course', table: 'resrve_course_readonly', prefix: 'crs_' }),
  codeList({ entity: 'ResrveCustomer', title: 'Course Customer', table: 'resrve_customer', prefix: 'customer_' }),
  codeList({ entity: 'ResrveDetail', title: 'Booking', table: 'resrve_detail', prefix: 'rdt_' }),
  codeList({ entity: 'ResrveDetailReadonly', title: 'Closed Booking', table: 'resrve_detail_readonly', prefix: 'rdt_' }),
  codeList({ entity: 'ResrveEventFollows', title: 'Follow-up', table: 'resrve_event_follows', prefix: 'ref_' }),
  codeList({ entity: 'ResrveGroupCourse', title: 'Course Group', table: 'resrve_group_course', prefix: 'grp_crs_' }),
  codeList({ entity: 'ResrveMajormst', title: 'Major', table: 'resrve_majormst', prefix: 'rm_' }),
  codeList({ entity: 'ResrveNaturemst', title: 'Course Nature', table: 'resrve_naturemst', prefix: 'h_nature_' }),
  codeList({ entity: 'ResrveNaturemstDetail', title: 'Course Nature Detail', table: 'resrve_naturemst_detail', prefix: 'd_nature_' }),
  codeList({ entity: 'ResrveNaturemstDetailReadonly', title: 'Closed Course Nature Detail', table: 'resrve_naturemst_detail_readonly', prefix: 'd_nature_' }),
  codeList({ entity: 'ResrveSubject', title: 'Subject', table: 'resrve_subject', prefix: 'sub_' }),
  codeList({ entity: 'ResrveTag', title: 'Course Tag', table: 'resrve_tag', prefix: 'tag_' }),
  codeList({ entity: 'ResrveTagCourse', title: 'Tagged Course', table: 'resrve_tag_course', prefix: 'tc_' }),
  codeList({ entity: 'ResrveVoucher', title: 'Voucher', table: 'resrve_voucher', prefix: 'vc_' }),
  voucherCustomer,
]
