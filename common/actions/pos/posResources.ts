/*
 * Gathers the till's resources into one object; tillStores and tillProducts go in under other
 * keys, ExtendedMappingValue and InvPrdtGroupList.
 */
import { PosCashReg } from './posCashReg.ts'
import { PosSaveBill } from './posSaveBill.ts'
import { PrinterSetup } from './printerSetup.ts'
import { ExtendedStoremst, PosTypeOfPayment, tillProducts, tillStores } from './tillLookUps.ts'

export const posResources = {
  ExtendedMappingValue: tillStores,
  ExtendedStoremst,
  InvPrdtGroupList: tillProducts,
  PosCashReg,
  PosSaveBill,
  PosTypeOfPayment,
  PrinterSetup,
}
