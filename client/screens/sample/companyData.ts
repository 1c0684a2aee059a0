import { ExtendedCompany } from '../../../common/actions/companies/companyRegistration.ts'
import { addressOf } from '../../core/config.ts'
import type { MenuItem } from '../../core/reduceMenus.ts'
import { localDBService } from '../../core/localDBService.ts'
import { findAction } from '../../resources/byName.ts'
import { entityResource, resource } from '../../core/resource.ts'

type Row = Record<string, unknown>

export interface Person extends Row {
  id: number
  name: string
  sex: string
  /** In years. */
  age: number
  /** Years with the company. */
  service: number
}

/** Sales of this year by month. */
export interface StoreSales {
  store: string
  amounts: number[]
}

/** What a sample page shows of the company; each page asks for its own part. */
export interface CompanyData {
  menus?: MenuItem[]
  people?: Person[]
  sales?: StoreSales[]
  debtors?: Row[]
  /** A product with its picture. */
  product?: Row
  /** Address of the code that a phone scans. */
  code?: string
}

const readMenus = async (): Promise<CompanyData> => ({ menus: (await localDBService.getLocalMenus()) ?? [] })

const readDebtors = async (): Promise<CompanyData> => ({ debtors: await search('Debtor', 200) })

async function readPeople(): Promise<CompanyData> {
  const people = await search('Employee', 60)
  return {
    people: people.map((one) => ({
      id: Number(one.emp_id),
      name: [one.emp_firstname, one.emp_lastname].filter(Boolean).join(' '),
      sex: String(one.emp_gender),
      age: yearsSince(one.emp_dob),
      service: yearsSince(one.emp_datejoined),
    })),
  }
}

async function readSales(): Promise<CompanyData> {
  const sum = await findAction('ReportSales', 'getSalesByMonthly')
  const readStore = async ({ st_no, st_name1 }: Row): Promise<StoreSales> => {
    const { data } = await sum!({ st_no })
    return { store: String(st_name1), amounts: data.rows.map(({ nett_sales }: Row) => Number(nett_sales)) }
  }
  return { sales: await Promise.all((await search('Store', 4)).map(readStore)) }
}

async function readProduct(): Promise<CompanyData> {
  const [first] = await search('Product', 1)
  return { product: first && (await entityResource('Product', ['prdt_no']).getRow(first)) }
}

const readCode = async (): Promise<CompanyData> => ({
  code: addressOf((await resource(ExtendedCompany).getQRUrl()).qrUrl),
})

/** The loader of each page that shows more than settings, by path. */
export const companyData: Readonly<Record<string, () => Promise<CompanyData>>> = {
  '/Sample/Component/TreeViewMenu': readMenus,
  '/Sample/Component/GridViewMenu': readMenus,
  '/Sample/Component/ViewSwitchableMenu': readMenus,
  '/Sample/Component/MenuView': readMenus,
  '/Sample/Component/Print': readPeople,
  '/Sample/Component/DataListing': readDebtors,
  '/Sample/Form/Form': readDebtors,
  '/Sample/Component/Picture': readProduct,
  '/Sample/Component/QrStation': readCode,
  '/Sample/Report/LineChart': readSales,
  '/Sample/Report/MultiBarChart': readSales,
  '/Sample/Report/PieChart': readSales,
  '/Sample/Report/ScatterChart': readPeople,
}

const search = async (entity: string, limit: number) =>
  (await entityResource(entity, []).search({ limit, offset: 0 })).data.rows

const yearsSince = (date: unknown) => Math.floor((Date.now() - new Date(String(date)).getTime()) / 31_557_600_000)
