import type { Resource } from '../../common/actions/action.ts'
import { call, entityResource } from '../core/resource.ts'
import { entityInfo } from './entities.ts'

export type NamedAction = (input?: Record<string, unknown>) => Promise<any>

/** The calls of an entity that lists and selects may name. None of them changes anything. */
const readers = ['search', 'export', 'getSelectOptions'] as const

/**
 * The call that a definition names, e.g. `findAction('Account', 'search')`: a special call, else a standard one of the
 * entity.
 * Nothing for a name that isn't known.
 */
export async function findAction(model: string, method: string): Promise<NamedAction | undefined> {
  const { declared } = await import('../../common/actions/declared.ts')
  const pieces = Object.values<Record<string, Resource>>(declared).flatMap((area) =>
    Object.hasOwn(area, model) ? [area[model]!] : [],
  )
  const special = pieces.find((piece) => Object.hasOwn(piece, method))?.[method]
  if (special) return (input) => call(special, input)
  // An entity may have some of its standard calls declared, and keeps the others.
  if (pieces.length && !(await entityInfo(model).catch(() => undefined))) return undefined
  const reader = readers.find((name) => name === method)
  return reader && /^[A-Z]\w*$/.test(model) ? (input = {}) => entityResource(model, [])[reader](input) : undefined
}
