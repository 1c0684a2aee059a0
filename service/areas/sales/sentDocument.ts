/*
 * Takes the types of a sent header and line from the `create` action, so they follow its input.
 */
import type { ActionInput } from '../../../common/actions/action.ts'
import type { InventSalesOrder } from '../../../common/actions/sales/inventSalesOrder.ts'

export type SentHeader = ActionInput<typeof InventSalesOrder.create>['ordHeader']
export type SentRow = ActionInput<typeof InventSalesOrder.create>['ordDetail'][number]
