import { ExtendedCompany } from '../../../common/actions/companies/companyRegistration.ts'
import { addressOf } from '../../core/config.ts'
import type { MenuItem } from '../../core/reduceMenus.ts'
import { localDBService } from '../../core/localDBService.ts'
import { findAction } from '../../resources/byName.ts'
import { entityResource, resource } from '../../core/resource.ts'
import { groupRows } from '../../forms/groupRows.ts'
import * as sampleData from './sampleData.ts'
import type { Scatter, Series, Slice } from './sampleData.ts'

type Row = Record<string, unknown>

interface Person extends Row {
  id: number
  name: string
  sex: string
  /** In years. */
  age: number
}

/** Sales of this year by month. */
interface StoreSales {
  store: string
  amounts: number[]
}

/** What a sample page shows of the company; each page asks for its own part. Fixed data stand in for none. */
export interface CompanyData {
  menus?: MenuItem[]
  people?: Person[]
  sales?: StoreSales[]
  lines?: Series
  bars?: Series
  slices?: Slice[]
  scatter?: Scatter
  debtor?: Row
  /** A product with its picture. */
  product?: Row
  /** Address of the code that a phone scans. */
  code?: string
}

const readMenus = async (): Promise<CompanyData> => ({ menus: (await localDBService.getLocalMenus()) ?? [] })

const readDebtor = async (): Promise<CompanyData> => ({ debtor: (await search('Debtor', 1))[0] ?? sampleData.debtor })

async function readPeople(): Promise<CompanyData> {
  const people = (await search('Employee', 7)).map((one) => ({
    id: Number(one.emp_id),
    name: [one.emp_firstname, one.emp_lastname].filter(Boolean).join(' '),
    sex: String(one.emp_gender),
    age: yearsSince(one.emp_dob),
  }))
  return { people: people.length ? people : sampleData.prints }
}

/** Each employee by age and years of service. */
async function readScatter(): Promise<CompanyData> {
  const people = (await search('Employee', 60)).filter((one) => one.emp_dob && one.emp_datejoined)
  if (!people.length) return { scatter: sampleData.scatterChartData }
  const groups = groupRows(people, (one) => String(one.emp_gender)).map(([key, own]) => ({
    key,
    values: own.map((one) => ({ x: yearsSince(one.emp_dob), y: yearsSince(one.emp_datejoined) })),
  }))
  return { scatter: { axes: ['Age', 'Years of service'], groups } }
}

async function readSales(): Promise<CompanyData> {
  const sum = await findAction('ReportSales', 'getSalesByMonthly')
  const readStore = async ({ st_no, st_name1 }: Row): Promise<StoreSales> => {
    const { data } = await sum!({ st_no })
    return { store: String(st_name1), amounts: data.rows.map(({ nett_sales }: Row) => Number(nett_sales)) }
  }
  const sales = await Promise.all((await search('Store', 4)).map(readStore))
  if (sales.some(({ amounts }) => amounts.some(Boolean)))
    return { sales, bars: byMonth(sales), lines: byMonth(sales), slices: sales.map(toSlice) }
  const { chartData, pieChartData } = sampleData
  return { sales: sampleData.sales, bars: byMonth(sampleData.sales), lines: chartData, slices: pieChartData }
}

const byMonth = (sales: readonly StoreSales[]): Series => ({
  labels: Array.from({ length: 12 }, (_, month) => new Date(2000, month).toLocaleString('en', { month: 'short' })),
  series: sales.map(({ store, amounts }) => ({ key: store, values: amounts })),
})

const toSlice = ({ store, amounts }: StoreSales): Slice => ({
  key: store,
  y: Math.round(amounts.reduce((sum, amount) => sum + amount, 0)),
})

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
  '/Sample/Form/Form': readDebtor,
  '/Sample/Component/Picture': readProduct,
  '/Sample/Component/QrStation': readCode,
  '/Sample/Report/LineChart': readSales,
  '/Sample/Report/MultiBarChart': readSales,
  '/Sample/Report/PieChart': readSales,
  '/Sample/Report/ScatterChart': readScatter,
}

const search = async (entity: string, limit: number) =>
  (await entityResource(entity, []).search({ limit, offset: 0 })).data.rows

const yearsSince = (date: unknown) => Math.floor((Date.now() - new Date(String(date)).getTime()) / 31_557_600_000)
