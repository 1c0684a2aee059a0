import { master } from '../master.ts'

export const model = master({ entity: 'Model', table: 'modelmst', prefix: 'modl_', readers: ['*'] })
