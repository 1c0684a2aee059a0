/*
 * Shows a listing whose rows are computed from the page number, with paging, column choice, search
 * and buttons that open the sample dialogs. Page and hidden columns are state here and go into a
 * memoized table config; the search computes the same page's rows again and filters them. A
 * refresh only changes the table's key.
 */
import { Pagination } from '@mantine/core'
import { IconRefresh, IconTrash } from '@tabler/icons-react'
import { useMemo, useState } from 'react'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { KvGridTable } from '../../components/grid/KvGridTable.tsx'
import { defineColumn } from '../../forms/defineColumn.ts'
import type { GridColumn } from '../../forms/definitions.ts'
import type { Row, TableConfig } from '../../forms/tableConfig.ts'
import { openListingDialog } from './ListingDialog.tsx'
import styles from './samples.module.css'

/**
 * The field names must match the keys that rowsOf writes, since the cells, the search and the
 * hidden list all go by them.
 */
const columns: GridColumn[] = [
  { colHead: 'Visits', colField: 'visits', colAlign: 'right', ordering: true },
  { colHead: 'Source', colField: 'source', ordering: true, colMethod: () => openListingDialog('header') },
  {
    colHead: 'Description and Notes',
    colField: 'notes',
    ordering: true,
    colHref: '/Sample',
    colHrefStyle: 'color: var(--kv-ink2); font-style: italic',
  },
]

const tSearches = columns.map(({ colField: id, colHead: title }) => defineColumn({ id, title }))

/**
 * The actions take no row, so whichever row is clicked, the same dialog opens.
 */
const buttons = [
  { name: 'detail', title: 'DETAIL', icon: 'select', action: () => openListingDialog('detail') },
  { name: 'change', title: 'EDIT', icon: 'edit', action: () => openListingDialog('editing') },
  { name: 'delete', title: 'DELETE', icon: 'remove', action: () => openListingDialog('deleting') },
] as const

/**
 * Depends on nothing but the page, so the config and the search get equal rows. On page 10 the
 * second row has 7919 * 10 % 9000 = 7190, thus 44682 visits; the first row has 37492 on any page.
 */
const rowsOf = (page: number): Row[] =>
  Array.from({ length: 6 }, (_, at) => ({
    visits: 37_492 + ((at * 7919 * page) % 9000),
    source: at % 2 ? 'Referral' : 'Direct',
    notes: `Note ${at + 1} of page ${page}`,
  }))

/** A listing with rows and dialogs of its own. Nothing on it reads or writes data. */
export function ListingMockUp() {
  const [page, setPage] = useState(10)
  // Holds field names of columns, not headings.
  const [hidden, setHidden] = useState<readonly string[]>([])
  // Serves as the table's key: a new number makes React mount a fresh table, dropping what the old
  // one held, while page and hidden columns survive out here.
  const [turn, setTurn] = useState(0)
  // The config stays the same object until the page or the hidden columns change, so a refresh
  // alone doesn't build a new one.
  const tableConfig = useMemo((): TableConfig => {
    const lists = columns.map(({ colField: id, colHead }) => ({ id, display: colHead, value: !hidden.includes(id) }))
    return {
      tName: 'listing',
      tCols: [
        ...columns.map((column) => ({ ...column, colShow: !hidden.includes(column.colField) })),
        { colHead: 'Actions', colField: 'tools', colAlign: 'center' },
      ],
      tRows: rowsOf(page),
      tSearches,
      tOptions: {
        theme: 'blue',
        isPaginated: false,
        colTools: true,
        actionsBtn: { buttons: [...buttons] },
        toolBar: {
          search: true,
          customDropDown: { icon: 'glyphicon-action-view-column', lists },
          copyTo: { text: 'Data Listing' },
        },
      },
    }
  }, [page, hidden])
  const search = (typed: Row) => {
    // A field left out or null counts as an empty text, which any value includes, so it filters
    // nothing. Numbers are compared as text.
    const holds = (row: Row, id: string) =>
      String(row[id])
        .toLowerCase()
        .includes(((typed[id] as string | undefined) ?? '').toLowerCase())
    // A row has to match all fields, and only the six rows of the current page are looked through:
    // "ref" as the source leaves the three Referral rows.
    return Promise.resolve(rowsOf(page).filter((row) => tSearches.every(({ id }) => holds(row, id))))
  }
  return (
    <>
      <p className={styles.line}>
        <KvButton title="REFRESH" mobileIcon={IconRefresh} press={() => setTurn(turn + 1)} />
        <KvButton title="ADD FILTER" press={() => openListingDialog('filter')} />
        <KvButton title="DELETE" mode="danger" mobileIcon={IconTrash} press={() => openListingDialog('deleting')} />
      </p>
      <KvGridTable
        key={turn}
        tableConfig={tableConfig}
        search={search}
        toolbarCustomMethod={({ id, value }) => setHidden(value ? [...hidden, id] : hidden.filter((one) => one !== id))}
      />
      <Pagination mt="md" gap={4} total={200} siblings={2} withControls={false} value={page} onChange={setPage} />
    </>
  )
}
