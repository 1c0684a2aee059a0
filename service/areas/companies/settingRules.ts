import { badRequest } from '../../core/appError.ts'
import type { Row } from '../../core/call.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { settings } from './standard/settings.ts'

type Deciding = 'GlobalSetting' | 'ListItem' | 'QelSetting'

/** What a setting can be: one of some texts, or a whole number between two. */
type Meaning = readonly string[] | readonly [least: number, most: number]

const onOrOff = ['0', '1']

/** Those of the documents that are no switches, by name. */
const documentMeanings: Readonly<Record<string, Meaning>> = {
  amount_decimals: [0, 9],
  quantity_decimals: [0, 9],
  // 0 gives documents no source.
  source_default_from: ['None', 'DBCR', '0'],
  INV_AR_BILL_TAX_DEFAULT: [0, 100],
  product_minimum_price: ['0', '1', '2'],
  delivery_address_list_limit: [0, 9999],
}

/** Those of the company, by number. */
const companyMeanings: Readonly<Record<number, Meaning>> = {
  24: onOrOff,
  25: [1, 1000],
  26: onOrOff,
  27: onOrOff,
  28: onOrOff,
  29: [1, 86_400],
}

const placeOf = ({ glob_grp_id, glob_no, glob_parent }: Row) => [glob_grp_id, glob_no, glob_parent].join('/')
const namesOfDocuments = new Map(settings.GlobalSetting!.map((row) => [placeOf(row), String(row.glob_name)]))

/** Refuses what a setting can't mean: "yes" would leave it off, and nobody would learn why. */
export const settingRules: Readonly<Record<Deciding, Pick<SavingRule, 'prepare'>>> = {
  GlobalSetting: {
    prepare(_call, values, before) {
      const name = namesOfDocuments.get(placeOf({ ...before, ...values }))
      if (name) demandMeaning(values, 'glob_var_value', documentMeanings[name] ?? onOrOff)
    },
  },
  ListItem: {
    /** A receive type's remark is no word to translate: it decides on which account money is booked, and when. */
    prepare(_call, values, before) {
      const { list_type, list_remark } = { ...before, ...values } as Row
      const isChanged = (list_remark ?? '') !== (before?.list_remark ?? '')
      if (list_type !== 'receive_type' || !isChanged || receiveKinds.includes(list_remark as string)) return
      throw badRequest(unmeant, ['list_remark'], { limit: receiveKinds.join(', ') })
    },
  },
  QelSetting: {
    prepare(_call, values, before) {
      const number = Number({ ...before, ...values }.qelt_no)
      if (number === 1) demandMeaning(values, 'qelt_define1', [0, 999_999_999])
      else if (companyMeanings[number]) demandMeaning(values, 'qelt_action_value', companyMeanings[number])
    },
  },
}

const unmeant = '{{fields}}: This setting can only be {{limit}}.'
const receiveKinds = ['Cash', 'Cheque', 'Transfer']

/** An emptied setting is as it is by default. */
function demandMeaning(values: Row, field: string, meaning: Meaning) {
  const value = values[field] as string | null | undefined
  if (!value) return
  const [least, most] = meaning
  const isNumber = typeof least === 'number'
  const isMeant = isNumber
    ? /^\d{1,9}$/.test(value) && Number(value) >= least && Number(value) <= Number(most)
    : (meaning as readonly string[]).includes(value)
  if (isMeant) return
  const limit = isNumber ? `${least} - ${most}` : meaning.join(', ')
  throw badRequest(unmeant, [field], { limit })
}
