// Screens' tests prepare their books with the service's own helpers.
export { addParty, numberOf, stored, today } from '../../service/testing/bookkeeping.ts'
export { changesBetween } from '../../service/testing/changesBetween.ts'
export { snapshotOf } from '../../service/testing/snapshotOf.ts'
