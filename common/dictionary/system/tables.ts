import type { Table } from '../table.ts'
import { language } from './language.ts'
import { role } from './role.ts'
import { roleComponentMap, roleRouteMap, roleUserMap } from './roleMaps.ts'
import { route } from './route.ts'
import { tokens } from './tokens.ts'
import { user } from './user.ts'

export const systemTables: readonly Table[] = [language, role, roleComponentMap, roleRouteMap, roleUserMap, route, tokens, user]
