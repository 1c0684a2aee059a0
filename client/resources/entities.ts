export interface EntityInfo {
  /** Name on the wire and of its screens, e.g. "BankAccount". */
  entity: string
  /** Server table, under which its definitions are asked for. */
  tableName: string
  /** Key fields in the order of the address. */
  keys: readonly string[]
}

type Rows = readonly (readonly [entity: string, tableName: string, keys: readonly string[]])[]

// The build writes the list from the dictionary, which the browser never loads.
const lists = import.meta.glob<{ default: Rows }>('../generated/entities.json')

/** Table and keys of a server entity. */
export async function entityInfo(entity: string): Promise<EntityInfo> {
  const [load] = Object.values(lists)
  const row = (await load?.())?.default.find(([name]) => name === entity)
  if (!row) throw new Error(`There is no entity ${entity}.`)
  return { entity, tableName: row[1], keys: row[2] }
}
