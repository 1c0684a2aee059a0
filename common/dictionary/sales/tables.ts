import type { Table } from '../table.ts'
import { recordAudits } from './audits.ts'
import { billControl } from './billControl.ts'
import { billRequestApproval } from './billRequestApproval.ts'
import { billDetail, billDetailBalance, billHeader } from './bills.ts'
import { documentDay } from './documentDay.ts'
import { productYear } from './productYear.ts'
import { orderDelivery, orderDetail, orderHeader, orderingParty, orderedProduct } from './orders.ts'

export const salesTables: readonly Table[] = [
  billControl,
  billDetail,
  billDetailBalance,
  billHeader,
  billRequestApproval,
  productYear,
  documentDay,
  orderDelivery,
  orderDetail,
  orderHeader,
  orderingParty,
  orderedProduct,
  ...recordAudits,
]
