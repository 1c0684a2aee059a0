import type { Table } from '../table.ts'
import { posCounter, posSession } from './counter.ts'
import { molPayInformation } from './molPayInformation.ts'
import { creditCard, posPayment, typeOfPayment } from './payment.ts'

export const posTables: readonly Table[] = [creditCard, molPayInformation, posCounter, posPayment, posSession, typeOfPayment]
