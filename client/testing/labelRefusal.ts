export { labelFields } from '../../service/wire/labelFields.ts'
