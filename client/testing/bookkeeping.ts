// Screens' tests prepare their books with the service's own helpers.
export { addParty, numberOf, stored, today } from '../../service/testing/bookkeeping.ts'
