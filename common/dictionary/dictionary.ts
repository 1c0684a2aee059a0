import { accountingTables } from './accounting/tables.ts'
import { approvalTables } from './approvals/tables.ts'
import { inventoryTables } from './inventory/tables.ts'
import { peopleTables } from './people/tables.ts'
import { posTables } from './pos/tables.ts'
import { salesTables } from './sales/tables.ts'
import { auditHeaderOf } from './system/auditHeaderOf.ts'
import { systemTables } from './system/tables.ts'
import type { Table } from './table.ts'

const records = [
  ...accountingTables,
  ...inventoryTables,
  ...salesTables,
  ...posTables,
  ...peopleTables,
  ...approvalTables,
  ...systemTables,
]

/** Every table of a company. */
export const tables: readonly Table[] = [...records, auditHeaderOf(records)]

// Names from outside are looked up among the columns, and "constructor" is none of them.
for (const { columns } of tables) Object.setPrototypeOf(columns, null)

const byEntity = new Map(tables.map((table) => [table.entity, table]))
const byName = new Map(tables.map((table) => [table.table, table]))

/** Table of an entity, e.g. "BankAccount". */
export const tableOf = (entity: string): Table | undefined => byEntity.get(entity)

/** Table by its SQL name, e.g. "bankmst". */
export const tableNamed = (name: string): Table | undefined => byName.get(name)
