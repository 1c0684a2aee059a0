/*
 * Assembles the sales area for `defineArea`: handlers stand under the name of a resource and carry
 * out its actions, rules stand under the name of an entity. Orders and invoices of a salesman have
 * handlers of their own, whereas `bulkCreate` of `BillHeader` and `OrderHeader` stores purchases,
 * both through `storePurchases`, which learns from the kind handed to it what to write. The rules
 * of these same two names take their condition from `isOwn` in the sale kinds, so a change there
 * alters what this area covers.
 */
import { salesResources } from '../../../common/actions/sales/salesResources.ts'
import { defineArea } from '../defineArea.ts'
import { agreedPriceRule } from './agreedPriceRule.ts'
import { approvalHandlers } from './approvalHandlers.ts'
import { billControlRule } from './billControlRule.ts'
import { catalogueHandlers } from './catalogueHandlers.ts'
import { checkHandlers } from './checkHandlers.ts'
import { purchaseBill, purchaseOrder } from './documentKinds.ts'
import { orderHeaderHandlers, repackHandlers, taxGroupHandlers } from './orderLookUps.ts'
import { productRule, readRecounted } from './productRule.ts'
import { invoiceSale, orderSale } from './saleKinds.ts'
import { salesManHandlers } from './salesManHandlers.ts'
import { salesManRule } from './salesManRule.ts'
import { salesOrderHandlers } from './salesOrderHandlers.ts'
import { storePurchases } from './storePurchases.ts'
import { storeRule } from './storeRule.ts'
import { taxInvoiceHandlers } from './taxInvoiceHandlers.ts'
import { orderingRule } from './deliveries/tellOpenOrders.ts'
import { groupTaxRule } from './tellTaxes.ts'

/** Sales documents, their prices and their approval. */
export const salesArea = defineArea({
  resources: salesResources,
  handlers: {
    ApprovalList: approvalHandlers,
    BillHeader: { bulkCreate: (call, { bills }) => storePurchases(call, purchaseBill, bills) },
    ExtendedOrderHeader: orderHeaderHandlers,
    ExtendedProduct: {
      // Answers with an object, so the recounted figure arrives under the name `stock`; it is
      // counted for the given product in the given unit and needs nothing of the call but its
      // database.
      getRecounted: async ({ db }, { prdt_no, prdt_unit }) => ({ stock: await readRecounted(db, prdt_no, prdt_unit) }),
    },
    ExtendedRepack: repackHandlers,
    ExtendedTaxGroup: taxGroupHandlers,
    InventSalesOrder: salesOrderHandlers,
    InventTaxInvoice: taxInvoiceHandlers,
    InvPrdtGroupList: catalogueHandlers,
    KestrovaAPIChecking: checkHandlers,
    OrderHeader: { bulkCreate: (call, { orders }) => storePurchases(call, purchaseOrder, orders) },
    ReportSalesMan: salesManHandlers,
  },
  rules: {
    BillControl: billControlRule,
    // The till's bills and purchases lie in the same tables, but have screens and rights of their own.
    BillHeader: { within: () => invoiceSale.isOwn },
    CustPreplanmst: agreedPriceRule,
    Debtor: orderingRule,
    InventoryGroup: groupTaxRule,
    Product: productRule,
    OrderHeader: { within: () => orderSale.isOwn },
    SalesMan: salesManRule,
    Store: storeRule,
  },
})
