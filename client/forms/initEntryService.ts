import { type ComponentFields, type ComponentRow, RoleControl } from '../../common/actions/access/roleControl.ts'
import { localDBService } from '../core/localDBService.ts'
import { resource } from '../core/resource.ts'
import { defineColumn, readOptions } from './defineColumn.ts'
import type { ColumnDefinition, FieldOptions, TabDefinition } from './definitions.ts'
import { noRules, type ValidationRules } from './validation.ts'

export interface EntryRequest {
  /** Server table whose fields make the form, e.g. "accountmst". */
  tableName: string
  /** Page title of the form, e.g. "Account"; the mode chosen for it is kept on the device. */
  pageTitle: string
  isNew: boolean
  /** Key fields that the address holds: they can't be changed. None for a new record. */
  keys?: readonly string[]
}

/** A select that depends on another field. A flag counts when it is present, whatever its value. */
export interface ChainTarget {
  target: string
  /** Disabled while the other field is empty. */
  ifBlankDisable?: boolean
  /** Emptied with the other field. */
  ifBlankClear?: boolean
  /** Fetches its options anew at every change of the other field, and is neither emptied nor disabled by it. */
  reloadWithFk?: boolean
}

export interface Chain {
  /** Field that the targets depend on. */
  root: string
  target: ChainTarget[]
}

export type EntryMode = 'full' | 'quick'

/** A form as the service defines it. */
export interface EntryDefinition {
  tabDefs: TabDefinition[]
  /** One tab with the fields of the quick mode; empty when there are none. */
  quickComponents: TabDefinition[]
  /** Mode that the user chose last on this device. */
  mode: EntryMode
  rules: ValidationRules
  cpChains: Chain[]
  /** Values that a new record starts with. */
  initial: Readonly<Record<string, unknown>>
}

/** Entry forms as the service defines them. */
export const initEntryService = {
  /** Fetches the form of a server table: groups, fields and the kept mode side by side. */
  async getEntry(request: EntryRequest): Promise<EntryDefinition> {
    const { getGroup, getDataEntry } = resource(RoleControl)
    const input = { tablename: request.tableName }
    const [groups, fields, mode] = await Promise.all([
      getGroup(input),
      getDataEntry(input),
      getDisplayMode(request.pageTitle),
    ])
    return { ...buildEntry(groups.data, fields.data, request), mode }
  },
}

/** A device that can't be read has no choice kept. */
async function getDisplayMode(pageTitle: string): Promise<EntryMode> {
  const choice = await localDBService.getDataEntrySelected(layoutKey(pageTitle)).catch(() => undefined)
  return choice?.mode ?? 'full'
}

/** Keeps the mode that the user chose for a form. */
export const keepMode = (pageTitle: string, mode: EntryMode) =>
  localDBService.setDataEntrySelected({ path: layoutKey(pageTitle), mode })

const layoutKey = (pageTitle: string) => `${pageTitle}Entry`

/** Makes the form from its group rows and field rows. A row that can't be read is left out and reported. */
export function buildEntry(
  groups: readonly ComponentRow[],
  fields: readonly ComponentRow[],
  { isNew, keys = [] }: Pick<EntryRequest, 'isNew' | 'keys'>,
): EntryDefinition {
  const tabDefs = groups.flatMap((row, position): TabDefinition[] =>
    row.ComponentGroup
      ? [{ id: `t${row.cg_group_no}`, title: row.ComponentGroup.cg_group_name, active: position === 0, colDefs: [] }]
      : [],
  )
  const quick: TabDefinition = { id: 'tQuickMode', title: 'Quick Mode', active: true, colDefs: [] }
  const initial: Record<string, unknown> = {}
  const entry: EntryDefinition = { tabDefs, quickComponents: [], mode: 'full', rules: noRules(), cpChains: [], initial }
  for (const { Component: component } of fields) {
    if (!component) continue
    try {
      const options = readOptions(component.cp_options)
      const column = buildColumn(component, options, isNew, keys)
      const tab = tabDefs.find(({ id }) => id === `t${component.ComponentGroupMap?.cg_group_no}`)
      if (!tab) throw new Error('Its group is missing.')
      const isOnlyForNew = options.isNew === true && column.mandatory && !column.readonly
      if (isOnlyForNew && !isNew) continue
      tab.colDefs.push(column)
      if (component.cp_quickmode === 1) quick.colDefs.push(column)
      addRules(entry.rules, component, column)
      if (options.initial !== undefined) initial[column.id] = options.initial
      if (Array.isArray(options.chains))
        entry.cpChains.push({ root: column.id, target: options.chains as ChainTarget[] })
    } catch (failure) {
      console.error(`The field ${component.cp_tablename}.${component.cp_fieldname} can't be read.`, failure)
    }
  }
  if (quick.colDefs.length) entry.quickComponents = [quick]
  return entry
}

function buildColumn(
  component: ComponentFields,
  options: FieldOptions,
  isNew: boolean,
  keys: readonly string[],
): ColumnDefinition {
  const isKey = keys.includes(component.cp_fieldname)
  const isMandatory =
    component.cp_mandatory === 1 && (!options.mandatoryNew || (options.mandatoryNew === true && isNew))
  const isReadOnly = component.cp_readonly === 1 && !(isNew && options.isNew === true)
  return defineColumn({
    id: component.cp_fieldname,
    type: component.cp_type,
    options,
    mandatory: isMandatory || isKey,
    readonly: isReadOnly || isKey,
  })
}

/** The check of a record asks of each field what its box asks, also while its panel is closed. */
function addRules(rules: ValidationRules, component: ComponentFields, column: ColumnDefinition) {
  const { id: name, type, mandatory, readonly, options } = column
  if (mandatory && component.cp_mandatory === 1 && !name.includes('sys')) rules.require.push(name)
  if (readonly) return
  if (typeof options.validation_type === 'string') rules.format.push({ name, type: options.validation_type, options })
  if (type === 'date' || type === 'time')
    (rules.dates ??= []).push({ name, notBefore: options.notBefore as string | undefined })
}
