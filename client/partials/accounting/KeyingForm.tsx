import { Button } from '@mantine/core'
import { when } from 'mobx'
import { observer } from 'mobx-react-lite'
import { type KeyboardEvent, type ReactNode, useEffect, useRef } from 'react'
import { FieldLabel } from '../../components/controls/FieldLabel.tsx'
import { KvCameraCapture } from '../../components/controls/KvCameraCapture.tsx'
import { KvField } from '../../components/controls/KvField.tsx'
import field from '../../components/controls/KvField.module.css'
import { ButtonBar } from '../../components/entry/ButtonBar.tsx'
import { focusFirstSoon, moveOnFast } from '../../components/entry/moveOn.ts'
import { useFailedField } from '../../components/entry/useFailedField.ts'
import { keepKeysFor } from '../../components/keysAhead.ts'
import { PageHeading } from '../../components/PageHeading.tsx'
import { isBarcode, isInText, refuseScan } from '../../components/refuseScan.ts'
import { useStrayScans } from '../../components/useStrayScans.ts'
import { modals } from '../../core/modals.ts'
import { notices } from '../../core/notices.ts'
import { route } from '../../core/router.ts'
import { t } from '../../core/translations.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import type KeyingCtrl from '../../screens/accounting/KeyingCtrl.ts'
import type { EntryButton } from '../../screens/accounting/KeyingCtrl.ts'
import styles from './KeyingForm.module.css'

interface Props {
  screen: KeyingCtrl
  /** In small type beside the title. */
  kind?: string
  /** A button that leads away. */
  start?: ReactNode
  /** Sees each key first. */
  pressed?: (event: KeyboardEvent) => void
  children: ReactNode
}

/** The frame of an entry: its title, its fields and its buttons. The cursor enters once the type is chosen. */
export const KeyingForm = observer(function KeyingForm({ screen, kind, start, pressed, children }: Props) {
  const form = useRef<HTMLFormElement>(null)
  const { type, isEdit, buttons } = screen
  // A slide that covers the form keeps the cursor until it closes.
  useFailedField(modals.open.length ? [] : [screen.row], (field) => screen.showField(field))
  useEffect(() => {
    // The slide gives the focus back as it goes.
    return type && !isEdit ? focusFirstSoon(form.current) : undefined
  }, [type, isEdit])
  // Of a parcel that is scanned with the cursor in a quantity, billions would come back.
  useStrayScans(() => !(notices.current?.buttons || isInText()), refuseScan, isBarcode)
  return (
    <form
      ref={form}
      className={styles.entry}
      noValidate
      onSubmit={(event) => event.preventDefault()}
      onKeyDown={(event) => {
        pressed?.(event)
        moveOnFast(event)
      }}
    >
      <PageHeading title={t(screen.title)} kind={kind} />
      <div className={styles.body}>{children}</div>
      {buttons.length > 0 && (
        <ButtonBar fills start={start}>
          <EntryButtons buttons={buttons} disabled={screen.isReadOnly || screen.isSaving} />
        </ButtonBar>
      )}
    </form>
  )
})

/** Fields of an entry, one beneath the other. */
export const Fields = observer(({ screen, fields }: { screen: KeyingCtrl; fields: ColumnDefinition[] }) =>
  fields.map((column) => (
    <KvField
      key={column.id}
      column={column}
      record={screen.row}
      readOnly={screen.isReadOnly}
      changed={() => screen.changed(column.id)}
    />
  )),
)

const camera = { quality: 'good', type: 'JPEG', size: 'medium', saveCopy: 'true', cameraDirection: 'BACK' } as const

/** The picture of an entry; nothing where there is none and none can be taken. */
export const Attachment = observer(function Attachment({ screen }: { screen: KeyingCtrl }) {
  const { pictureField: name, row, isReadOnly } = screen
  if (!name || (isReadOnly && !row[name])) return null
  const label = t('Picture Attachment')
  return (
    <div className={field.field}>
      <FieldLabel id={name} text={label} />
      <KvCameraCapture name={name} record={row} field={name} label={label} options={camera} readOnly={isReadOnly} />
    </div>
  )
})

/** The buttons that save. */
export const EntryButtons = ({ buttons, disabled }: { buttons: readonly EntryButton[]; disabled: boolean }) =>
  buttons.map(({ title, press, isMain }) => (
    <Button
      key={title}
      variant={isMain ? 'filled' : 'default'}
      data-main={isMain}
      disabled={disabled}
      onClick={() => keepNext(press())}
    >
      {t(title)}
    </Button>
  ))

/**
 * Keys that come while a new document is saved are meant for the next one, and wait until it asks for its type. After a
 * refusal they are meant for nothing.
 */
function keepNext(saving: unknown) {
  const { entry, path, keys } = route
  if (!(saving instanceof Promise) || keys.length) return
  const isNextThere = async () => {
    await saving
    if (route.entry === entry) return false
    await when(() => modals.open.length > 0 || route.path !== path, { timeout: 10_000 })
    return route.path === path
  }
  keepKeysFor(isNextThere())
}
