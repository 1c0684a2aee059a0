import type { Table } from '../table.ts'
import { language } from './language.ts'

export const systemTables: readonly Table[] = [language]
