/** Names of standard records: English, Thai, Chinese. One that means different things has its entity in front. */
const lines = `
Share Capital | ทุนเรือนหุ้น | 股本
Retained Earnings | กำไรสะสม | 留存收益
Furniture and Fittings | เครื่องตกแต่งและติดตั้ง | 家具与装修
Motor Vehicles | ยานพาหนะ | 车辆
Accumulated Depreciation | ค่าเสื่อมราคาสะสม | 累计折旧
Trade Debtors | ลูกหนี้การค้า | 应收账款
Bank | ธนาคาร | 银行存款
Cash in Hand | เงินสดในมือ | 库存现金
Petty Cash | เงินสดย่อย | 备用金
Stock | สินค้าคงเหลือ | 存货
Deposits and Prepayments | เงินมัดจำและค่าใช้จ่ายจ่ายล่วงหน้า | 押金与预付款
Input Tax | ภาษีซื้อ | 进项税
Trade Creditors | เจ้าหนี้การค้า | 应付账款
Accruals | ค่าใช้จ่ายค้างจ่าย | 应计费用
Output Tax | ภาษีขาย | 销项税
Sales | ขายสินค้า | 销售收入
Sales Returns | รับคืนสินค้า | 销售退回
Discounts Allowed | ส่วนลดจ่าย | 销售折扣
Other Income | รายได้อื่น | 其他收入
Purchases | ซื้อสินค้า | 采购
Purchase Returns | ส่งคืนสินค้า | 采购退回
Discounts Received | ส่วนลดรับ | 采购折扣
Cost of Goods Sold | ต้นทุนขาย | 销售成本
Salaries and Wages | เงินเดือนและค่าจ้าง | 工资薪金
Staff Welfare | สวัสดิการพนักงาน | 员工福利
Rental | ค่าเช่า | 租金
Electricity and Water | ค่าไฟฟ้าและค่าน้ำ | 水电费
Repairs and Maintenance | ค่าซ่อมแซมและบำรุงรักษา | 维修费
Telephone and Internet | ค่าโทรศัพท์และอินเทอร์เน็ต | 电话与网络费
Printing and Stationery | ค่าเครื่องเขียนและแบบพิมพ์ | 印刷与文具
Travelling | ค่าเดินทาง | 差旅费
Fuel and Toll | ค่าน้ำมันและค่าทางด่วน | 燃油与过路费
Advertising | ค่าโฆษณา | 广告费
Insurance | ค่าเบี้ยประกันภัย | 保险费
Professional Fees | ค่าธรรมเนียมวิชาชีพ | 专业服务费
Bank Charges | ค่าธรรมเนียมธนาคาร | 银行手续费
Depreciation | ค่าเสื่อมราคา | 折旧费
Sales Tax 5% | ภาษีการขาย 5% | 销售税 5%
Sales Tax 10% | ภาษีการขาย 10% | 销售税 10%
Service Tax 6% | ภาษีบริการ 6% | 服务税 6%
Service Tax 8% | ภาษีบริการ 8% | 服务税 8%
Service Tax 8% in Price | ภาษีบริการ 8% รวมในราคา | 服务税 8%（含在价内）
VAT 7% (Thailand) | ภาษีมูลค่าเพิ่ม 7% | 增值税 7%（泰国）
Exempt | ยกเว้นภาษี | 免税
GST on Purchases 6% | ภาษี GST ซื้อ 6% | 采购消费税 6%
Service Tax on Purchases 8% | ภาษีบริการซื้อ 8% | 采购服务税 8%
VAT on Purchases 7% (Thailand) | ภาษีมูลค่าเพิ่มซื้อ 7% | 采购增值税 7%（泰国）
Zero-rated Purchases | ซื้ออัตราภาษีศูนย์ | 零税率采购
Exempt Purchases | ซื้อยกเว้นภาษี | 免税采购
Cash on Delivery | ชำระเงินเมื่อส่งของ | 货到付款
7 Days | 7 วัน | 7 天
14 Days | 14 วัน | 14 天
30 Days | 30 วัน | 30 天
45 Days | 45 วัน | 45 天
60 Days | 60 วัน | 60 天
90 Days | 90 วัน | 90 天
Cash | เงินสด | 现金
Cheque | เช็ค | 支票
Bank Transfer | โอนเงินผ่านธนาคาร | 银行转账
Credit Card | บัตรเครดิต | 信用卡
TypeOfPayment Credit Card | บัตร | 银行卡
Debit Card | บัตรเดบิต | 借记卡
E-Wallet | กระเป๋าเงินอิเล็กทรอนิกส์ | 电子钱包
Voucher | บัตรกำนัล | 礼券
List Price | ราคาป้าย | 标价
Dealer | ตัวแทนจำหน่าย | 经销商
Wholesale | ขายส่ง | 批发
Chain Store | ร้านสาขา | 连锁店
Food Service | ร้านอาหาร | 餐饮
Member | สมาชิก | 会员
Staff | พนักงาน | 员工
Damaged Goods | สินค้าชำรุด | 货物损坏
Expired Goods | สินค้าหมดอายุ | 货物过期
Wrong Item Delivered | ส่งสินค้าผิด | 送错货物
Short Delivery | ส่งสินค้าไม่ครบ | 少送货物
Price Difference | ราคาต่างกัน | 价格差异
Other | อื่นๆ | 其他
Goods Returned | คืนสินค้า | 退货
Rebate | เงินคืน | 返利
Display Fee | ค่าจัดวางสินค้า | 陈列费
Over Credit Limit | เกินวงเงินเครดิต | 超出信用额度
Urgent Delivery | ส่งด่วน | 紧急送货
Promotion | โปรโมชั่น | 促销
Standard | มาตรฐาน | 标准
Key Accounts | ลูกค้ารายใหญ่ | 重点客户
Delivery | จัดส่ง | 送货
Installation | ติดตั้ง | 安装
Service | บริการ | 服务
Regular | ปกติ | 常规
Seasonal | ตามฤดูกาล | 季节性
Leave | การลา | 请假
Change Date | เปลี่ยนวันทำงาน | 调班
Time Attendance | การลงเวลา | 补卡
Budget | สิทธิ์วันลา | 假期额度
Annual Leave | ลาพักร้อน | 年假
Medical Leave | ลาป่วย | 病假
Emergency Leave | ลาฉุกเฉิน | 紧急事假
Hospitalisation Leave | ลารักษาตัวในโรงพยาบาล | 住院假
Maternity Leave | ลาคลอด | 产假
Paternity Leave | ลาเพื่อดูแลบุตรแรกเกิด | 陪产假
Compassionate Leave | ลาเพื่อจัดงานศพ | 丧假
Unpaid Leave | ลาไม่รับค่าจ้าง | 无薪假
Malaysian | มาเลเซีย | 马来西亚
Thai | ไทย | 泰国
Singaporean | สิงคโปร์ | 新加坡
Indonesian | อินโดนีเซีย | 印度尼西亚
Chinese | จีน | 中国
Malay | มลายู | 马来族
Indian | อินเดีย | 印度族
Race Thai | ไทย | 泰族
Race Chinese | จีน | 华族
Language Thai | ไทย | 泰语
Language Chinese | จีน | 中文
Islam | อิสลาม | 伊斯兰教
Buddhism | พุทธ | 佛教
Christianity | คริสต์ | 基督教
Hinduism | ฮินดู | 印度教
Single | โสด | 未婚
Married | สมรส | 已婚
Divorced | หย่า | 离异
Widowed | หม้าย | 丧偶
Full-time | เต็มเวลา | 全职
Part-time | ไม่เต็มเวลา | 兼职
Contract | สัญญาจ้าง | 合同工
Internship | ฝึกงาน | 实习
Malaysia | มาเลเซีย | 马来西亚
Thailand | ไทย | 泰国
Singapore | สิงคโปร์ | 新加坡
Brunei | บรูไน | 文莱
China | จีน | 中国
Indonesia | อินโดนีเซีย | 印度尼西亚
Vietnam | เวียดนาม | 越南
Malaysian Ringgit | ริงกิตมาเลเซีย | 马来西亚令吉
Thai Baht | บาทไทย | 泰铢
Singapore Dollar | ดอลลาร์สิงคโปร์ | 新加坡元
Chinese Yuan | หยวนจีน | 人民币
US Dollar | ดอลลาร์สหรัฐ | 美元
Brunei Dollar | ดอลลาร์บรูไน | 文莱元
Indonesian Rupiah | รูเปียห์อินโดนีเซีย | 印尼盾
Vietnamese Dong | ดองเวียดนาม | 越南盾
Administrator | ผู้ดูแลระบบ | 管理员
Role Sales | ฝ่ายขาย | 销售
Cashier | แคชเชียร์ | 收银员
Accounts | ฝ่ายบัญชี | 会计
Human Resource | ฝ่ายบุคคล | 人事
Reader | ผู้ใช้อ่านอย่างเดียว | 只读用户
Every screen | ทุกหน้าจอ | 所有页面
Orders, invoices, customers and their figures | ใบสั่งขาย ใบกำกับภาษี ลูกค้า และยอดขาย | 订单、发票、客户及其报表
The till | ขายหน้าร้าน | 收银
Books, debtors, creditors and every figure | บัญชี ลูกหนี้ เจ้าหนี้ และรายงานทั้งหมด | 账簿、应收、应付及所有报表
Employees, schedules, leave and attendance | พนักงาน ตารางงาน การลา และการลงเวลา | 员工、排班、请假与考勤
Clock and own requests | ลงเวลาและคำขอของตน | 打卡与本人申请
Every screen, read-only | ทุกหน้าจอ อ่านอย่างเดียว | 所有页面，只读
Sales Order | ใบสั่งขาย | 销售订单
Tax Invoice | ใบกำกับภาษี | 税务发票
Point of Sale | ขายหน้าร้าน | POS 销售
Purchase Order | ใบสั่งซื้อ | 采购订单
Purchase Invoice | ใบแจ้งหนี้ซื้อ | 采购发票
Temporary | ชั่วคราว | 临时
Waiting for approval | รออนุมัติ | 等待审批
Counts in stock and figures | นับในสต็อกและยอดรวม | 计入库存与报表
Stock Balance | สินค้าคงเหลือ | 现有库存
Top Selling Products | สินค้าขายดี | 畅销商品
Store | คลัง/สาขา | 仓库/门店
Code | รหัส | 编码
Product | สินค้า | 商品
Balance | คงเหลือ | 库存量
Availability | พร้อมขาย | 可用量
On Sales Orders | ในใบสั่งขาย | 销售订单占用
Quantity | จำนวน | 数量
Net Sales | ยอดขายสุทธิ | 净销售额
Bangkok | กรุงเทพมหานคร | 曼谷
Chiang Mai | เชียงใหม่ | 清迈
Songkhla | สงขลา | 宋卡`

/**
 * Built once, when the module loads. The trim drops the line break after the opening quote, which
 * would otherwise become an entry of its own. Each line needs both separators with a space on
 * either side; a missing column would leave that language undefined, and of two lines with the
 * same English text the last would win. The lookup below tries the entity with the name first:
 * "Credit Card" of TypeOfPayment finds 银行卡 under "TypeOfPayment Credit Card", while for
 * PaymentMethod there is no such key, so the plain "Credit Card" gives 信用卡. Names must match
 * exactly, capitals included.
 */
const words = new Map(
  lines
    .trim()
    .split('\n')
    .map((line) => line.split(' | ') as [string, string, string])
    .map(([en, th, zh]) => [en, { th, zh }]),
)

/** The name of a standard record in another language; undefined for any other text. */
export const translateName = (entity: string, name: unknown, language: 'th' | 'zh'): string | undefined =>
  (words.get(`${entity} ${String(name)}`) ?? words.get(String(name)))?.[language]
