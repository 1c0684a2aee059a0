// Screens' tests reach the service through this folder only.
export { sql } from '../../service/database/sql.ts'
export { openShop, type Shop } from '../../service/testing/openShop.ts'
