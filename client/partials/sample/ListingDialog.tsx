/*
 * Holds the dialogs of the sample listing as a table of titles, bodies and buttons, and both opens
 * and draws them. Opening passes the dialog's key to the modal helper as its id; the component
 * later reads that key back from the screen's context to find the body and buttons. The two sides
 * share nothing else, so a key has to be present in the table for both.
 */
import { observable } from 'mobx'
import { type ReactNode, useState } from 'react'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { KvField } from '../../components/controls/KvField.tsx'
import { ButtonBar } from '../../components/entry/ButtonBar.tsx'
import { KvGridTable } from '../../components/grid/KvGridTable.tsx'
import { modalHelper } from '../../core/modals.ts'
import { defineColumn } from '../../forms/defineColumn.ts'
import type { Row, TableConfig } from '../../forms/tableConfig.ts'
import type SampleCtrl from '../../screens/sample/SampleCtrl.ts'
import styles from './samples.module.css'

type Name = 'filter' | 'header' | 'detail' | 'advance' | 'editing' | 'deleting'

interface Dialog {
  title: string
  type?: 'danger'
  body: ReactNode
  /** "ADVANCE" opens a further dialog; all others close this one. */
  buttons: readonly string[]
}

/**
 * Gives the read-only and editing dialogs their values, and its keys decide which fields are drawn
 * in any of them.
 */
const visit = { Visits: '37492', Source: 'Direct', 'Description and Notes': 'A note' }

function Fields({ values, readOnly }: { values: Row; readOnly?: boolean }) {
  // MobX clones a plain object here, so typing changes the copy and leaves the shared constant as
  // it was. A dialog mounted again starts from the original values.
  const [record] = useState(() => observable(values))
  // The keys come from the constant, not from the values passed in, so the filter dialog still
  // gets its three fields although it passes an empty object.
  return Object.keys(visit).map((id) => (
    <KvField key={id} above column={defineColumn({ id })} record={record} readOnly={readOnly} />
  ))
}

/**
 * Each letter is both heading and field name, so the row keys must be the same letters: the second
 * row is A2, B2, C2.
 */
const letters: TableConfig = {
  tName: 'advance',
  tCols: ['A', 'B', 'C'].map((letter) => ({ colHead: letter, colField: letter })),
  tRows: [1, 2, 3].map((at) => ({ A: `A${at}`, B: `B${at}`, C: `C${at}` })),
  tSearches: [],
  tOptions: { isPaginated: false, notCardView: true },
}

/**
 * One element serves two dialogs; each place where it is mounted still gets a record of its own.
 */
const facts = <Fields values={visit} readOnly />

const dialogs: Readonly<Record<Name, Dialog>> = {
  filter: { title: 'ADD FILTER', body: <Fields values={{}} />, buttons: ['CLOSE'] },
  header: {
    title: 'DETAIL OF #37492',
    body: (
      <>
        <strong>HEADER LISTING</strong>
        {facts}
      </>
    ),
    buttons: ['ADVANCE', 'CLOSE'],
  },
  detail: { title: 'DETAIL OF #855631', body: facts, buttons: ['ADVANCE', 'CLOSE'] },
  advance: { title: 'ADVANCE DETAIL OF #855631', body: <KvGridTable tableConfig={letters} />, buttons: ['CLOSE'] },
  editing: { title: 'EDITING #855631', body: <Fields values={visit} />, buttons: ['CLOSE'] },
  deleting: {
    title: 'DO YOU WANT TO DELETE #855631 ?',
    type: 'danger',
    body: 'The gallery deletes nothing.',
    buttons: ['DELETE', 'NO'],
  },
}

/** Opens a dialog of the listing's mock-up. */
export function openListingDialog(id: Name): void {
  // Only the deleting dialog sets a type, so the others open as "modal".
  const { title, type = 'modal' } = dialogs[id]
  modalHelper.showModal({ id, type, title, templateUrl: 'ListingDialog', controller: 'SampleCtrl' })
}

/** What a dialog of the listing's mock-up holds. */
export function ListingDialog({ screen }: { screen: SampleCtrl }) {
  // The cast checks nothing. A modal name that isn't a key of the table would make the
  // destructuring below throw.
  const name = screen.context.modalName as Name
  const { body, buttons } = dialogs[name]
  return (
    <div>
      <div className={styles.dialog}>{body}</div>
      <ButtonBar isModal>
        {buttons.map((title) => (
          <KvButton
            key={title}
            title={title}
            mode={title === 'DELETE' ? 'danger' : undefined}
            press={() => (title === 'ADVANCE' ? openListingDialog('advance') : modalHelper.close(name))}
          />
        ))}
      </ButtonBar>
    </div>
  )
}
