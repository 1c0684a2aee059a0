import type Big from 'big.js'
import type { Bill } from '../actions/admin/billing.ts'
import { exact } from './decimal.ts'

/** What is still to be paid of a bill for this service. */
export const owedOf = ({ cpm_final_price, cpm_paid }: Bill): Big => exact(cpm_final_price).minus(cpm_paid)
