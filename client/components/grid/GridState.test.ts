import { beforeEach, describe, expect, it, vi } from 'vitest'
import { events } from '../../core/events.ts'
import { notices } from '../../core/notices.ts'
import { spoken } from '../../core/spoken.ts'
import type { FoundRows, Row, SearchRequest, TableConfig, TableOptions } from '../../forms/tableConfig.ts'
import { GridState } from './GridState.ts'

const stock = Array.from({ length: 57 }, (_, index): Row => ({ no: index + 1, amount: index }))
const columns = [
  { colHead: 'No', colField: 'no' },
  { colHead: 'Amount', colField: 'amount', colAggregate: 'sum' as const },
]
const configure = (tOptions: TableOptions = {}, more: Partial<TableConfig> = {}): TableConfig => ({
  tName: 'stock',
  tCols: columns,
  tSearches: [],
  tOptions,
  ...more,
})

/** A service that answers when told to, and remembers what it was asked. */
function createService() {
  const requests: SearchRequest[] = []
  const answers: { give: (rows?: Row[]) => void; refuse: () => void }[] = []
  const search = (request: SearchRequest) => {
    requests.push(request)
    return new Promise<FoundRows>((resolve, reject) => {
      const { offset = 0, limit = stock.length } = request
      answers.push({
        give: (rows = stock) => resolve({ rows: rows.slice(offset, offset + limit), count: rows.length }),
        refuse: () => reject(new Error('Out of order')),
      })
    })
  }
  return { requests, answers, search }
}

/** Answers each request as it comes. */
const createReadyService = (rows: Row[] = stock) => {
  const requests: SearchRequest[] = []
  const search = (request: SearchRequest) => {
    requests.push(request)
    const { offset = 0, limit = rows.length } = request
    return Promise.resolve({ rows: rows.slice(offset, offset + limit), count: rows.length })
  }
  return { requests, search }
}

beforeEach(() => {
  notices.current = undefined
})

describe('a grid that fetches its rows', () => {
  it('tells who hears the page what each search has found, also as many as the one before, until he leaves it', async () => {
    const rows = stock.slice(0, 2)
    const grid = new GridState(configure(), createReadyService(rows))
    const before = spoken.number
    const hear = async (code: string) => {
      grid.searchFields.code = code
      await grid.searchByPanel()
      return [spoken.number - before, spoken.text]
    }
    expect(await hear('A')).toEqual([1, 'Page 1 of 1 (2 Items)'])
    expect(await hear('B')).toEqual([2, 'Page 1 of 1 (2 Items)'])
    rows.length = 0
    expect(await hear('C')).toEqual([3, 'Page 1 of 1 (0 Items)'])
    events.emit('routeChanged', '/')
    expect(spoken.text).toBe('')
  })

  it('asks for pages of ten, and stays with what was searched while other values are being typed', async () => {
    const { requests, search } = createReadyService()
    const grid = new GridState(configure({ api: { model: 'Stock', method: 'search', params: [{ store: 3 }] } }), {
      search,
    })
    await grid.search({ code: 'A', name: '', closed: null })
    grid.searchFields.code = 'B'
    await grid.sortBy('amount', false)
    await grid.pageChange(3)
    expect(requests).toEqual([
      { code: 'A', store: 3, limit: 10, offset: 0 },
      { code: 'A', store: 3, orderColumn: 'amount', orderDirection: 'DESC', limit: 10, offset: 0 },
      { code: 'A', store: 3, orderColumn: 'amount', orderDirection: 'DESC', limit: 10, offset: 20 },
    ])
    expect(grid).toMatchObject({ currentPage: 3, pageCount: 6, totalItems: 57, isLoading: false })
    expect(grid.rows[0]).toEqual({ no: 21, amount: 20 })
  })

  it('keeps the page when the panel searches by the same values, and starts at the first by others', async () => {
    const { requests, search } = createReadyService()
    const grid = new GridState(configure(), { search })
    await grid.search()
    await grid.pageChange(3)
    await grid.searchByPanel()
    grid.searchFields.code = 'B'
    await grid.searchByPanel()
    expect(requests.slice(2)).toEqual([
      { limit: 10, offset: 20 },
      { code: 'B', limit: 10, offset: 0 },
    ])
  })

  it('keeps what it shows when a search lacks something', async () => {
    const { search } = createReadyService()
    const demanding = async (request: SearchRequest) => (request.code ? search(request) : undefined)
    const grid = new GridState(configure(), { search: demanding })
    grid.awaitSearch()
    expect([await grid.searchByPanel(), grid.isUnasked, grid.isLoading]).toEqual([false, true, false])
    grid.searchFields.code = 'A'
    expect([await grid.searchByPanel(), grid.isUnasked]).toEqual([true, false])
    await grid.pageChange(2)
    grid.searchFields.code = ''
    expect([await grid.searchByPanel(), grid.currentPage, grid.rows.length]).toEqual([false, 2, 10])
  })

  it('searches by the quick text alone, on later pages too', async () => {
    const { requests, search } = createReadyService()
    const grid = new GridState(configure({}, { searchValues: { kind: 'SO' } }), { search })
    await grid.search()
    grid.quickSearch.q = ' tea '
    await grid.searchQuickly()
    await grid.pageChange(2)
    expect(requests).toEqual([
      { kind: 'SO', limit: 10, offset: 0 },
      { q: 'tea', limit: 10, offset: 0 },
      { q: 'tea', limit: 10, offset: 10 },
    ])
  })

  it('shows what the user searched for while the page was still opening, not the rows that it opens with', async () => {
    const { requests, search } = createReadyService()
    for (const open of ['search', 'awaitSearch'] as const) {
      const grid = new GridState(configure(), { search })
      grid.quickSearch.q = 'tea'
      const searching = grid.searchQuickly()
      await grid[open]()
      await searching
      expect([requests.at(-1)?.q, grid.rows.length]).toEqual(['tea', 10])
    }
  })

  it('follows a fixed order until a heading is pressed', async () => {
    const { requests, search } = createReadyService()
    const grid = new GridState(
      configure({ api: { model: 'Stock', method: 'search', order: 'date', direction: 'DESC' } }),
      { search },
    )
    await grid.search()
    await grid.sortBy('no', true)
    await grid.pageChange(2)
    expect(requests.map(({ orderColumn, orderDirection }) => `${orderColumn} ${orderDirection}`)).toEqual([
      'date DESC',
      'no ASC',
      'no ASC',
    ])
  })

  it('drops an answer that a newer request has overtaken', async () => {
    const { answers, search } = createService()
    const grid = new GridState(configure(), { search })
    const older = grid.search({ code: 'old' })
    const newer = grid.search({ code: 'new' })
    answers[1]!.give([{ no: 2 }])
    await newer
    answers[0]!.give([{ no: 1 }])
    await older
    expect(grid.rows).toEqual([{ no: 2 }])
    expect(grid.isLoading).toBe(false)
  })

  it('sorts and reloads what is still being searched for, not what was found before', async () => {
    const { requests, answers, search } = createService()
    const grid = new GridState(configure(), { search })
    grid.searchFields.code = 'A'
    const asked = [grid.searchByPanel(), grid.sortBy('no', true), grid.reload()]
    for (const { refuse } of answers) refuse()
    await Promise.all(asked)
    expect(requests.at(-1)).toEqual({ code: 'A', orderColumn: 'no', orderDirection: 'ASC', limit: 10, offset: 0 })
    expect(grid).toMatchObject({ hasFailed: true, isLoading: false })
  })

  it('goes to the last page when rows have become fewer', async () => {
    const rows = stock.slice(0, 21)
    const grid = new GridState(configure(), createReadyService(rows))
    await grid.search()
    await grid.pageChange(3)
    rows.splice(12)
    await grid.reload()
    expect(grid.currentPage).toBe(2)
    expect(grid.rows).toHaveLength(2)
  })

  it('keeps its rows when a page fails, and shows none of them after a failed search', async () => {
    const { answers, search } = createService()
    const grid = new GridState(configure(), { search })
    const first = grid.search()
    answers[0]!.give()
    await first
    const page = grid.pageChange(2)
    answers[1]!.refuse()
    await page
    expect(grid).toMatchObject({ currentPage: 1, totalItems: 57, isLoading: false, hasFailed: false })
    expect(notices.current?.text).toBe('Out of order')
    const second = grid.search({ code: 'X' })
    answers[2]!.refuse()
    await second
    expect(grid).toMatchObject({ rows: [], totalItems: 0, isLoading: false, hasFailed: true })
  })

  it('fetches all that is found for print, in the same order, with what others have added since', async () => {
    const rows = stock.slice(0, 55)
    const { requests, search } = createReadyService(rows)
    const grid = new GridState(configure(), { search })
    await grid.search({ code: 'A' })
    await grid.sortBy('no', true)
    rows.push(...stock.slice(55))
    expect((await grid.fetchAll()).rows).toHaveLength(57)
    expect(requests.at(-1)).toMatchObject({ code: 'A', orderColumn: 'no', orderDirection: 'ASC', offset: 0 })
  })

  it('has nothing for print until its user has searched', async () => {
    const grid = new GridState(configure(), { search: () => Promise.resolve(undefined) })
    grid.awaitSearch()
    await expect(grid.fetchAll()).rejects.toThrow('There is no table to take.')
  })
})

describe('a grid that holds its rows', () => {
  it('pages, sorts and adds them up by itself', async () => {
    const grid = new GridState(configure({}, { tRows: stock }))
    expect(grid.rows.map((row) => row.no)).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 10])
    await grid.pageChange(6)
    expect(grid.rows).toHaveLength(7)
    await grid.sortBy('no', false)
    await grid.pageChange(1)
    expect(grid.rows[0]).toMatchObject({ no: 57 })
    expect(grid.footers).toEqual({ amount: 1596 })
  })

  it('pages and sorts a plain list that its screen found, and keeps the order for the next', async () => {
    const search = vi.fn(() => Promise.resolve(stock.slice(0, 25)))
    const grid = new GridState(configure(), { search })
    await grid.search()
    await grid.sortBy('no', false)
    await grid.pageChange(3)
    expect(grid.rows.map((row) => row.no)).toEqual([5, 4, 3, 2, 1])
    expect(search).toHaveBeenCalledOnce()
    await grid.search({ code: 'A' })
    expect(grid.rows.map((row) => row.no)).toEqual([25, 24, 23, 22, 21, 20, 19, 18, 17, 16])
  })

  it('takes sums of the service over its own', () => {
    const grid = new GridState(configure())
    grid.commitListing({ rows: stock.slice(0, 10), count: 57, aggr: { amount: 100 } })
    expect(grid.footers).toEqual({ amount: 100 })
  })
})

describe('a grid where rows are entered', () => {
  it('inserts before a row, removes it again, and keeps numbers and sums right', () => {
    const onDeleteRow = vi.fn()
    const grid = new GridState(
      configure({ isAddRow: true }, { tRows: [{ amount: 1 }, { amount: 2 }, { amount: 0.1 }] }),
      { onDeleteRow },
    )
    grid.insertRow(grid.rows[1]!)
    expect(grid.rows.map((row) => [row.seq_number, row.amount])).toEqual([
      [1, 1],
      [2, ''],
      [3, 2],
      [4, 0.1],
    ])
    grid.rows[1]!.amount = '0.2'
    expect(grid.footers.amount).toBe(3.3)
    grid.deleteRow(grid.rows[1]!)
    expect(grid.rows.map((row) => row.seq_number)).toEqual([1, 2, 3])
    expect(onDeleteRow).toHaveBeenCalledExactlyOnceWith(grid.rows)
  })

  it('leads nobody to a form that is closed to him, and prints nothing of it', () => {
    const form = '/Accounting/Master/Bank'
    const options = {
      colTools: true,
      toolBar: { entry: form },
      colToolOptions: { url: form, urlParam: [] },
      actionsBtn: {
        buttons: [
          { name: 'edit', icon: 'edit' as const },
          { name: 'print', icon: 'print' as const, readsForm: true as const },
          { name: 'find', icon: 'select' as const },
        ],
      },
    }
    const grid = new GridState(configure(options), { clickRow: vi.fn() })
    const ways = () => [grid.addPath, grid.rowButtons.length, Boolean(grid.rowClick)]
    grid.setPermission('2')
    expect(ways()).toEqual([form, 3, true])
    grid.setPermission('2', new Map([[form, '1']]))
    expect(ways()).toEqual([undefined, 3, true])
    grid.setPermission('2', new Map([[form, 'closed']]))
    expect(ways()).toEqual([undefined, 1, false])
  })

  it('offers no changes to those who may only read', () => {
    const grid = new GridState(configure({ isAddRow: true }))
    const names = () => grid.rowButtons.map((button) => button.name)
    grid.setPermission('0')
    expect(names()).toEqual(['insert', 'remove'])
    grid.setPermission('1')
    expect(names()).toEqual([])
  })
})
