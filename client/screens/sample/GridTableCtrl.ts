import { loadParts } from '../../core/translations.ts'
import type { ColumnDefinition, GridColumn } from '../../forms/definitions.ts'
import type { Grid, Row, TableConfig, TableOptions } from '../../forms/tableConfig.ts'
import { entityResource } from '../../core/resource.ts'
import SampleCtrl from './SampleCtrl.ts'
import { userRows } from './sampleData.ts'

const ordered = (column: GridColumn): GridColumn => ({ ...column, ordering: true })

const products = [
  { colHead: '#ID', colField: 'prdt_no' },
  { colHead: 'Product Code', colField: 'prdt_code' },
  { colHead: 'Product Name', colField: 'prdt_name1' },
  { colHead: 'Price', colField: 'prdt_price', colFormat: 'number', colAlign: 'right' as const },
  { colHead: 'Last Change', colField: 'prdt_sys_last_mod_date', colFormat: 'date', colFormatDate: 'YYYY-MM-DD' },
].map(ordered)

const sampleUsers = [
  { colHead: '#ID', colField: 'usrId' },
  { colHead: 'User Name', colField: 'username' },
  { colHead: 'User Address 1', colField: 'useraddr1' },
  { colHead: 'User Address 2', colField: 'useraddr2' },
  { colHead: 'User Date', colField: 'userdate', colFormat: 'date', colFormatDate: 'YYYY-MM-DD' },
].map(ordered)

const users = [
  { colHead: 'user_login', colField: 'user_login' },
  { colHead: 'user_login_name', colField: 'user_login_name' },
  {
    colHead: 'user_active',
    colField: 'user_active',
    colComponent: { cp_type: 'boolean', cp_options: { size: 'small', disable: true } },
  },
].map(ordered)

const text = (id: string): ColumnDefinition => ({ id, title: id, type: 'text', options: {} })
const api = { model: 'User', method: 'search' }
const table = (tName: string, tCols: GridColumn[], tOptions: TableOptions): TableConfig => ({
  tName,
  tCols,
  tSearches: [],
  tOptions,
})

/** The grids of given rows, with their headings. */
const givenTables = (columns: GridColumn[], rows?: Row[]) => [
  { title: 'SimpleTable', table: { ...table('SimpleTable', columns, {}), tRows: rows } },
  {
    title: 'Table not pagination',
    table: {
      ...table('notPagging', columns.slice(0, 3), { isPaginated: false, isVerticalScroll: true }),
      tRows: rows?.slice(0, 20),
    },
  },
]

/** The ways to use a grid: with given rows, with rows of the service, and for rows that are entered. */
export default class GridTableCtrl extends SampleCtrl {
  static override refs = [...SampleCtrl.refs, 'tables']
  /** Grids with their headings. */
  tables: readonly { title: string; table: TableConfig }[] = [
    ...givenTables(products),
    { title: 'Table API', table: table('apiTable', users, { api }) },
    {
      title: 'Table API with Toolbar',
      table: {
        ...table('apiTableToolBar', users, { api, toolBar: { search: true, searchToggle: true } }),
        tSearches: ['user_login', 'user_login_name'].map(text),
      },
    },
    {
      title: 'Table Addrows',
      table: table(
        'tableAddRows',
        [
          { colHead: 'Tools', colField: 'tools' },
          ...['text', 'text', 'date', 'time', 'number', 'number'].map((cp_type, at) => ({
            colHead: `column${at + 1}`,
            colField: `column${at + 1}_1`,
            colComponent: { cp_type },
            colAlign: cp_type === 'number' ? ('right' as const) : undefined,
          })),
        ],
        { isAddRow: true, isPaginated: false },
      ),
    },
  ]

  protected override async load(): Promise<void> {
    void loadParts('User')
    const { data } = await entityResource('Product', ['prdt_no']).search({ limit: 50, offset: 0 })
    if (this.closed) return
    const given = data.rows.length ? givenTables(products, data.rows) : givenTables(sampleUsers, userRows)
    this.tables = [...given, ...this.tables.slice(given.length)]
    await Promise.all([this.find<Grid>('apiTable')?.search(), this.find<Grid>('apiTableToolBar')?.search()])
  }
}
