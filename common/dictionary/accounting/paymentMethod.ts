import { master } from '../master.ts'

export const paymentMethod = master({ entity: 'PaymentMethod', table: 'payment_methodmst', prefix: 'pm_' })
