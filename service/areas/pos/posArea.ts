import { posResources } from '../../../common/actions/pos/posResources.ts'
import { defineArea } from '../defineArea.ts'
import { billHandlers } from './billHandlers.ts'
import { counterHandlers } from './counterHandlers.ts'
import { activeStoreHandlers, paymentTypeHandlers, tillProductHandlers, tillStoreHandlers } from './lookUpHandlers.ts'
import { printerHandlers } from './printerHandlers.ts'
import { tillTaxRule } from './tillTaxRule.ts'

/** The till and its printers. */
export const posArea = defineArea({
  resources: posResources,
  handlers: {
    ExtendedMappingValue: tillStoreHandlers,
    ExtendedStoremst: activeStoreHandlers,
    InvPrdtGroupList: tillProductHandlers,
    PosCashReg: counterHandlers,
    PosSaveBill: billHandlers,
    PosTypeOfPayment: paymentTypeHandlers,
    PrinterSetup: printerHandlers,
  },
  rules: { Debtor: tillTaxRule },
})
