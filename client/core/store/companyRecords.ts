import { change, read, readJson, write, writeJson } from './device.ts'
import { companyOf } from './sessionRecords.ts'

/** A company that the user may choose at sign-in. */
export interface StoredCompany {
  /** Customer id of the group it was looked up by. */
  custId: string
  text: string
  id: number
  /** What stands before its prices; known once somebody has signed in. */
  currency?: string
}

const withoutQuery = (text: string) => text.replace(/\?.*$/s, '')

export const companyRecords = {
  /** Adds a customer's companies, or takes over the names of those that are known already. */
  async saveCompanies(customer: string, companies: readonly { id: number; text: string }[]): Promise<void> {
    const custId = withoutQuery(customer)
    await change<string>('companies', (text) => {
      const sent = new Map(companies.map((company) => [Number(company.id), company.text]))
      // The same companies may have come before, offered to everybody without a customer id.
      const stored = parse(text).filter((one) => one.custId === custId || !sent.has(Number(one.id)))
      const added = companies.filter(({ id }) => !stored.some((one) => Number(one.id) === Number(id)))
      return JSON.stringify([
        ...stored.map((one) => ({ ...one, text: sent.get(Number(one.id)) ?? one.text })),
        ...added.map((one) => ({ custId, text: one.text, id: one.id })),
      ])
    })
  },

  getCompanies: async (): Promise<StoredCompany[]> => parse(await read<string>('companies')),

  /** The companies as their user chooses among them: those of one name, such as an owner's two, bear their customer id. */
  async getCompanyChoices(): Promise<StoredCompany[]> {
    const companies = await companyRecords.getCompanies()
    const hasNamesake = (one: StoredCompany) => companies.some(({ id, text }) => id !== one.id && text === one.text)
    return companies.map((one) => (hasNamesake(one) ? { ...one, text: `${one.text} (${one.custId})` } : one))
  },

  /** Takes over a company's present name and currency, if this device knows others. */
  async renameCompany(company: number, name: string, sign?: string): Promise<void> {
    const isOutdated = ({ id, text, currency }: StoredCompany) =>
      Number(id) === company && (text !== name || currency !== sign)
    if (!(await companyRecords.getCompanies()).some(isOutdated)) return
    await change<string>('companies', (text) =>
      JSON.stringify(parse(text).map((one) => (isOutdated(one) ? { ...one, text: name, currency: sign } : one))),
    )
  },

  /** Whether this device has ever kept companies. */
  hasCompanyList: (): Promise<boolean> => read<string>('companies').then(Boolean, () => false),

  /** Forgets the companies of one customer. */
  async deleteCompanies(customer: string): Promise<void> {
    await change<string>('companies', (text) => JSON.stringify(parse(text).filter(({ custId }) => custId !== customer)))
  },

  /** Forgets every company and the last one chosen. */
  async deleteAllCompanies(): Promise<void> {
    await writeJson('companies', [])
    await write('lastLoginCompany', 0)
  },

  saveLastLoginCompany: (id: number | string): Promise<void> =>
    write('lastLoginCompany', typeof id === 'string' ? withoutQuery(id) : id),
  getLastLoginCompany: async (): Promise<number | string> => (await read<number | string>('lastLoginCompany')) ?? '',

  /** Name of the company that the session belongs to; empty when it isn't among the stored ones. */
  getCompanyName: async (): Promise<string> => (await companyRecords.getOwnCompany())?.text ?? '',

  /** The company that the session belongs to, if it is among the stored ones. */
  async getOwnCompany(): Promise<StoredCompany | undefined> {
    const token = await read<string>('BT')
    if (!token) throw new Error('No session is stored.')
    const companies = await readJson<StoredCompany[]>('companies')
    return companies?.find(({ id }) => Number(id) === companyOf(token))
  },
}

function parse(text: string | null): StoredCompany[] {
  const stored: unknown = JSON.parse(text || '[]')
  return Array.isArray(stored) ? stored : []
}
