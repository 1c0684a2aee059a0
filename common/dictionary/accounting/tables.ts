import type { Table } from '../table.ts'
import { account } from './account.ts'
import { area } from './area.ts'
import { bank } from './bank.ts'
import { bankAccount } from './bankAccount.ts'
import { bankBranch } from './bankBranch.ts'
import { businessNature } from './businessNature.ts'
import { accountingLists } from './codeLists.ts'
import { company } from './company.ts'
import { country } from './country.ts'
import { creditor } from './creditor.ts'
import { currency } from './currency.ts'
import { debtor } from './debtor.ts'
import { job } from './job.ts'
import { ledgerDetail } from './ledgerDetail.ts'
import { ledgerHeader, middleLedgerHeader } from './ledgerHeader.ts'
import { mappingValue } from './mappingValue.ts'
import { middleClaimMemo } from './middleClaimMemo.ts'
import { middleReceiptAck } from './middleReceiptAck.ts'
import { openCompanyMap } from './openCompanyMap.ts'
import { creditorDetail, debtorDetail } from './partyDetail.ts'
import { paymentMethod } from './paymentMethod.ts'
import { pdcheque, pdchequeAp } from './postDatedCheques.ts'
import { refNoStat } from './refNoStat.ts'
import { refnoBatchControl } from './refnoBatchControl.ts'
import { salesMan, userSalesmanMap } from './salesMan.ts'
import { settlement } from './settlement.ts'
import { source } from './source.ts'
import { state } from './state.ts'
import { taxGroup } from './taxGroup.ts'
import { term } from './term.ts'

export const accountingTables: readonly Table[] = [
  account,
  area,
  bank,
  bankAccount,
  bankBranch,
  businessNature,
  company,
  country,
  creditor,
  creditorDetail,
  currency,
  debtor,
  debtorDetail,
  job,
  ledgerDetail,
  ledgerHeader,
  mappingValue,
  middleClaimMemo,
  middleLedgerHeader,
  middleReceiptAck,
  openCompanyMap,
  paymentMethod,
  pdcheque,
  pdchequeAp,
  refNoStat,
  refnoBatchControl,
  salesMan,
  settlement,
  source,
  state,
  taxGroup,
  term,
  userSalesmanMap,
  ...accountingLists,
]
