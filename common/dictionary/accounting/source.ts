import { master } from '../master.ts'

/** Where business comes from, e.g. a branch or a sales channel; reports tell documents apart by it. */
export const source = master({ entity: 'Source', table: 'sourcemst', prefix: 'srce_', keptFor: 'documents', readers: ['*'] })
