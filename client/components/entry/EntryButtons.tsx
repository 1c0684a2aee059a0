import { Button } from '@mantine/core'
import { runInAction, toJS } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { root } from '../../core/root.ts'
import { redirect } from '../../core/router.ts'
import { t } from '../../core/translations.ts'
import { listPathOf } from '../../forms/entryPaths.ts'
import { usePageScreen } from '../pageScreen.ts'
import { ButtonBar } from './ButtonBar.tsx'

type Row = Record<string, unknown>
type Operation = (record: Row) => unknown

/** What a form's buttons do and when they show. An operation that the page doesn't give has no button. */
export interface EntryOperations {
  /** Name of the entity, e.g. "Account"; the heading is its translation. */
  pageTitle: string
  /** Record being edited. */
  rowData: Row
  /** Right on the route; "1" means read only. */
  permission?: string
  /** The record hasn't been stored yet. */
  isNew?: boolean
  /** The form stands in a modal page: it offers ADD and CLOSE only. */
  isModal?: boolean
  /** False for requests that are approved or rejected here. True when absent. */
  isCrud?: boolean
  /** The request has been approved. */
  isApprove?: boolean
  /** The creator may approve the request himself. */
  isSelfApprove?: boolean
  allowUpdate?: boolean
  allowDelete?: boolean
  allowReset?: boolean
  allowBackToList?: boolean
  /** The page offers face registration, on devices. */
  faceRegisButton?: boolean
  create?: Operation
  update?: Operation
  delete?: Operation
  /** Saves a record for the select list that opened the modal page. */
  add?: Operation
  close?: () => void
  cancel?: Operation
  reject?: Operation
  approve?: Operation
  userUnlockDevice?: Operation
  createSendActivation?: Operation
  updateSendActivation?: Operation
  faceRegisFn?: () => void
  profileDeviceActivate?: () => void
}

interface EntryButton {
  name: string
  title: string
  isShown: unknown
  press?: () => unknown
  /** The button that finishes the form stands last; what deletes is red. */
  kind?: 'main' | 'danger'
}

/** The buttons under a form. Those that lead away stand at the left, those that save at the right. */
export const EntryButtons = observer(function EntryButtons(props: EntryOperations) {
  const screen = usePageScreen()
  const [start] = useState(() => toJS(props.rowData))
  const { left, right } = listButtons(props, {
    goToList: () => screen && redirect(listPathOf(screen.context, root.pageBack.path)),
    reset: () => restore(props.rowData, start),
  })
  const draw = ({ name, title, press, kind }: EntryButton) => (
    <Button
      key={name}
      name={name}
      variant={kind === 'main' ? 'filled' : kind === 'danger' ? 'subtle' : 'default'}
      color={kind === 'danger' ? 'red' : undefined}
      data-main={kind === 'main' || undefined}
      onClick={() => press?.()}
    >
      {t(title)}
    </Button>
  )
  return (
    <ButtonBar isModal={props.isModal} start={left.map(draw)}>
      {right.map(draw)}
    </ButtonBar>
  )
})

function listButtons(props: EntryOperations, { goToList, reset }: { goToList: () => void; reset: () => void }) {
  const { rowData, isNew, isModal, isCrud = true, isApprove, permission } = props
  const mayWrite = permission !== '1'
  const isPage = !isModal && !isApprove
  const isStored = isCrud && !isNew && isPage
  const isFresh = isCrud && isNew && isPage
  const run = (operation?: Operation) => () => operation?.(rowData)
  const left: EntryButton[] = [
    {
      name: 'btnDeviceActive',
      title: 'Active Device',
      isShown: root.isDeviceShell && props.profileDeviceActivate,
      press: props.profileDeviceActivate,
    },
    { name: 'btnBackToList', title: 'BACK TO LIST', isShown: props.allowBackToList, press: goToList },
    { name: 'btnReset', title: 'RESET', isShown: mayWrite && props.allowReset, press: reset },
    { name: 'btnClose', title: 'CLOSE', isShown: isModal, press: props.close },
    // Employees leave, but their records stay.
    {
      name: 'btnDelete',
      title: 'DELETE',
      isShown: mayWrite && props.allowDelete && isStored && props.pageTitle !== 'Employee',
      press: run(props.delete),
      kind: 'danger',
    },
  ]
  const right: EntryButton[] = [
    {
      name: 'btnFaceRegis',
      title: 'FACE REGISTRATION',
      isShown: props.faceRegisButton && root.isDeviceShell,
      press: props.faceRegisFn,
    },
    {
      name: 'btnUnlock',
      title: 'UNLOCK',
      isShown: mayWrite && isCrud && !isNew && !isModal && props.userUnlockDevice,
      press: run(props.userUnlockDevice),
    },
    {
      name: 'btnUpdateUserEmail',
      title: 'UPDATEANDSENDMAIL',
      isShown: mayWrite && isStored && props.updateSendActivation && rowData.user_email_confirm === 0,
      press: run(props.updateSendActivation),
    },
    { name: 'btnAdd', title: 'ADD', isShown: isModal, press: run(props.add), kind: 'main' },
    {
      name: 'btnUpdate',
      title: 'UPDATE',
      isShown: mayWrite && props.allowUpdate && isStored,
      press: run(props.update),
      kind: 'main',
    },
    {
      name: 'btnCreate',
      title: 'CREATE',
      isShown: mayWrite && isFresh,
      press: run(props.create),
      kind: props.createSendActivation ? undefined : 'main',
    },
    {
      name: 'btnCreateUserEmail',
      title: 'CREATEANDSENDMAIL',
      isShown: mayWrite && isFresh && props.createSendActivation,
      press: run(props.createSendActivation),
      kind: 'main',
    },
    {
      name: 'btnReject',
      title: 'REJECT',
      isShown: mayWrite && !isCrud && props.reject && !isApprove,
      press: run(props.reject),
      kind: 'danger',
    },
    {
      name: 'btnCancel',
      title: 'Cancel',
      isShown: mayWrite && !isCrud && props.cancel && isApprove,
      press: run(props.cancel),
    },
    {
      name: 'btnApprove',
      title: 'APPROVE',
      isShown: mayWrite && props.approve && !isApprove && (!isCrud || props.isSelfApprove),
      press: run(props.approve),
      kind: 'main',
    },
  ]
  const isShown = (button: EntryButton) => Boolean(button.isShown)
  return { left: left.filter(isShown), right: right.filter(isShown) }
}

/** Gives every field the value that it had when the form opened. */
function restore(record: Row, start: Row) {
  runInAction(() => {
    for (const field of Object.keys(record)) if (!(field in start)) delete record[field]
    Object.assign(record, start)
  })
}
