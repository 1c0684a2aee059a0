import { codeList } from '../codeList.ts'

const productLists = [
  codeList({ entity: 'Collection', table: 'collectionmst', prefix: 'cllt_' }),
  codeList({ entity: 'Consolidate', table: 'consolidatemst', prefix: 'prdtconsolidate_' }),
  codeList({ entity: 'Cumulative', table: 'cumulativemst', prefix: 'cum_' }),
  codeList({ entity: 'Length', table: 'lengthmst', prefix: 'lgth_' }),
  codeList({ entity: 'MercABC', title: 'ABC Class', table: 'merc_abc', prefix: 'ABC_' }),
  codeList({ entity: 'MercTransCtrl', title: 'Stock Transaction Control', table: 'merc_trans_ctrl', prefix: 'ind_' }),
  codeList({ entity: 'Producttree', title: 'Product Tree', table: 'product_tree', prefix: 'ptree_', key: 'ptree_id' }),
  codeList({ entity: 'ProducttreeLvl', title: 'Product Tree Level', table: 'product_tree_level', prefix: 'level_', key: 'level_id' }),
  codeList({ entity: 'Shelf', table: 'shelfmst', prefix: 'shelf_' }),
  codeList({ entity: 'Size', table: 'sizemst', prefix: 'size_' }),
  codeList({ entity: 'Thickness', table: 'thicknessmst', prefix: 'thck_' }),
  codeList({ entity: 'Weightmst', title: 'Weight', table: 'weightmst', prefix: 'wght_' }),
  codeList({ entity: 'Width', table: 'widthmst', prefix: 'wdth_' }),
]

const tourLists = [
  codeList({ entity: 'Agentmst', title: 'Tour Agency', table: 'agentmst', prefix: 'agnt_', writers: 'administrators' }),
  codeList({ entity: 'TmsDrivermst', title: 'Driver', table: 'tms_drivermst', prefix: 'dvr_' }),
  codeList({ entity: 'Tourguidemst', title: 'Tour Guide', table: 'tour_guidemst', prefix: 'tg_', writers: 'administrators' }),
]

/** Courses that customers reserve, and what belongs to them. */
const reservationLists = [
  codeList({ entity: 'ResrveClasslevel', title: 'Class Level', table: 'resrve_classlevel', prefix: 'level_' }),
  codeList({ entity: 'ResrveCourse', title: 'Course', table: 'resrve_course', prefix: 'crs_' }),
  codeList({ entity: 'ResrveCourseReadonly', title: 'Course', table: 'resrve_course_readonly', prefix: 'crs_' }),
  codeList({ entity: 'ResrveCustomer', title: 'Course Customer', table: 'resrve_customer', prefix: 'customer_' }),
  codeList({ entity: 'ResrveDetail', title: 'Reservation', table: 'resrve_detail', prefix: 'rdt_' }),
  codeList({ entity: 'ResrveDetailReadonly', title: 'Reservation', table: 'resrve_detail_readonly', prefix: 'rdt_' }),
  codeList({ entity: 'ResrveEventFollows', title: 'Reservation Follow-up', table: 'resrve_event_follows', prefix: 'ref_' }),
  codeList({ entity: 'ResrveGroupCourse', title: 'Course Group', table: 'resrve_group_course', prefix: 'grp_crs_' }),
  codeList({ entity: 'ResrveMajormst', title: 'Major', table: 'resrve_majormst', prefix: 'rm_' }),
  codeList({ entity: 'ResrveNaturemst', title: 'Course Nature', table: 'resrve_naturemst', prefix: 'h_nature_' }),
  codeList({ entity: 'ResrveNaturemstDetail', title: 'Course Nature Detail', table: 'resrve_naturemst_detail', prefix: 'd_nature_' }),
  codeList({ entity: 'ResrveNaturemstDetailReadonly', title: 'Course Nature Detail', table: 'resrve_naturemst_detail_readonly', prefix: 'd_nature_' }),
  codeList({ entity: 'ResrveSubject', title: 'Subject', table: 'resrve_subject', prefix: 'sub_' }),
  codeList({ entity: 'ResrveTag', title: 'Course Tag', table: 'resrve_tag', prefix: 'tag_' }),
  codeList({ entity: 'ResrveTagCourse', title: 'Tagged Course', table: 'resrve_tag_course', prefix: 'tc_' }),
  codeList({ entity: 'ResrveVoucher', title: 'Course Voucher', table: 'resrve_voucher', prefix: 'vc_' }),
]

export const inventoryLists = [...productLists, ...tourLists, ...reservationLists]
