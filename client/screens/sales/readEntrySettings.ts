import { type DocumentSettings, readDocumentSettings, type SettingRow } from '../../../common/rules/documentSettings.ts'
import { entityResource } from '../../core/resource.ts'

/** What the company has decided about entering documents. */
export interface EntrySettings {
  settings: DocumentSettings
  /** Stored lines stand in the order of their sort keys, not in their own. */
  isSortedByKey: boolean
  /** What can be changed of a line besides quantity, unit and price. */
  lineFields: { isFree: boolean; percent: boolean; amount: boolean }
}

/** Asks for all settings at once; what is missing counts as off. `sortSetting` is the number of the one that sorts. */
export async function readEntrySettings(sortSetting: number): Promise<EntrySettings> {
  const [documents, company] = await Promise.all([
    entityResource<SettingRow>('GlobalSetting', []).search(),
    entityResource<{ qelt_no: number; qelt_action_value: string | null }>('QelSetting', []).search({
      qelt_no: '24,26,27',
    }),
  ])
  const { rows } = documents.data
  const isOn = (number: number) => isOne(company.data.rows.find(({ qelt_no }) => qelt_no === number)?.qelt_action_value)
  return {
    settings: readDocumentSettings(rows),
    isSortedByKey: isOne(
      rows.find(({ glob_grp_id, glob_no }) => glob_grp_id === 20000 && glob_no === sortSetting)?.glob_var_value,
    ),
    lineFields: { isFree: isOn(24), percent: isOn(26), amount: isOn(27) },
  }
}

const isOne = (value: string | null | undefined) => Number.parseInt(value ?? '', 10) === 1
