import type { importedFields } from './employeeImport.ts'

/**
 * How sheets head what the import reads, beside its own headings: as the listing of employees and the import's preview
 * call it, in every language, and as Thai and Chinese offices mostly do. The sheet may come from somebody who reads
 * another one.
 */
export const importHeadings: Readonly<Record<keyof typeof importedFields, readonly string[]>> = {
  'Employee Code': ['Code', 'รหัส', 'รหัสพนักงาน', '编码', '员工编码', '工号', '员工编号'],
  // Chinese offices write a name as one.
  Firstname: ['First Name', 'ชื่อ', '名', '名字', '姓名'],
  Lastname: ['Last Name', 'นามสกุล', '姓', '姓氏'],
  Nickname: ['Nick Name', 'ชื่อเล่น', '昵称'],
  'Date Join': ['Date Joined', 'วันที่เริ่มงาน', 'วันเริ่มงาน', '入职日期', '入职时间'],
  emp_deptid: ['Department', 'แผนก', '部门', '所属部门'],
  Email: ['อีเมล', '电子邮箱', '邮箱'],
  'Cell Phone': [
    'Mobile Phone',
    'Phone',
    'โทรศัพท์',
    'โทรศัพท์มือถือ',
    'เบอร์โทร',
    'เบอร์โทรศัพท์',
    'เบอร์มือถือ',
    '电话',
    '手机号码',
    '手机',
    '手机号',
    '联系电话',
  ],
}
