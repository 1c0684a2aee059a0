import { Button, VisuallyHidden } from '@mantine/core'
import { IconPencil } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { ControlButton } from '../../components/controls/ControlButton.tsx'
import { KvField } from '../../components/controls/KvField.tsx'
import { ButtonBar } from '../../components/entry/ButtonBar.tsx'
import { FoldingPanel } from '../../components/entry/FoldingPanel.tsx'
import { focusFirst, moveOn } from '../../components/entry/moveOn.ts'
import { useFailedField } from '../../components/entry/useFailedField.ts'
import { formatNumber } from '../../core/numbers.ts'
import { onReturn } from '../../core/onReturn.ts'
import { t } from '../../core/translations.ts'
import type DocumentEntryCtrl from '../../screens/sales/DocumentEntryCtrl.ts'
import { joinAddress } from '../../screens/sales/entryHeader.ts'
import type { DocumentField } from '../../screens/sales/entryKinds.ts'
import styles from './DocumentEntryView.module.css'
import { listFields } from './documentFields.ts'
import { DocumentLines } from './DocumentLines.tsx'
import { DocumentTotals } from './DocumentTotals.tsx'
import { ProductBox } from './ProductBox.tsx'

type Group = 'DEBTOR' | 'ORDERS' | 'GENERAL'

/**
 * A sales document: whom it is for, its lines with their totals, and the rest. One group is open at a time, the others
 * repeat what was chosen in them.
 */
export default observer(function DocumentEntryView({ screen }: { screen: DocumentEntryCtrl }) {
  const [open, setOpen] = useState<Group | undefined>('DEBTOR')
  const form = useRef<HTMLFormElement>(null)
  // Who the customer is comes first.
  useEffect(() => {
    const debtor = form.current?.querySelector('[name="hd_customer"]')?.parentElement
    if (debtor && !screen.context.keys.length) focusFirst(debtor)
  }, [screen])
  useEffect(() => onReturn(() => void screen.followStored(), 60_000), [screen])
  const { kind, header, stored, texts } = screen
  // What keeps the document from being saved may stand in a closed group.
  useFailedField([header, screen.picked], (field) => {
    const isIn = (names: readonly string[]) => names.includes(field)
    setOpen(isIn(kind.debtorFields) ? 'DEBTOR' : isIn(kind.generalFields) ? 'GENERAL' : 'ORDERS')
  })
  const { _display_hd_type2: type, _display_hd_customer: debtor } = header
  const date = (stored || kind.debtorFields.includes('hd_trandate')) && header.hd_trandate
  const panel = (title: Group, summary: ReactNode, children: ReactNode, fieldCount?: number) => (
    <FoldingPanel
      title={t(title)}
      summary={summary}
      isOpen={open === title}
      toggle={() => setOpen(open === title ? undefined : title)}
      fieldCount={fieldCount}
      isNext={title === 'ORDERS' && open === 'DEBTOR'}
    >
      {children}
    </FoldingPanel>
  )
  const isChangeable = !screen.isReadOnly && !screen.obstacles.length
  const number = stored && [stored.hd_refno, stored.hd_active === 0 && t('Waits for approval')]
  // His address may have been corrected since he was chosen: what the paper will say is seen beforehand.
  // Of those who share one debtor only the name that was typed tells whose document this is.
  const name = screen.debtor?.dbtr_name1 !== header.hd_name1 && header.hd_name1
  const address = joinAddress(header) ?? texts.place
  const debtorFacts = open === 'DEBTOR' ? [] : [date, type, debtor, name, texts.term, address]
  // What was typed for another customer is seen before it goes to this one.
  const generalFacts = kind.generalFields.map((name) =>
    name === 'hd_salesman' ? screen.salesmanName : header[name as 'hd_yourno' | 'hd_remark' | 'hd_userdefine3'],
  )
  // Each may sell from a store of its own, and a saved document keeps its type.
  const chosenType = !stored && screen.types.length > 1 && type
  return (
    <form
      ref={form}
      className={styles.entry}
      noValidate
      onSubmit={(event) => event.preventDefault()}
      onKeyDown={moveOn}
    >
      <VisuallyHidden component="h1" data-record={stored?.hd_refno}>
        {t(kind.title)}
      </VisuallyHidden>
      {/* On a phone the address below fills the screen, and whoever drives there reads no further. */}
      {isChangeable && screen.otherOnPaper && <p className={styles.note}>{screen.otherOnPaper}</p>}
      <div className={styles.groups}>
        {panel(
          'DEBTOR',
          <Facts facts={[...(number ?? []), ...debtorFacts]} brief={[...(number ?? []), chosenType, debtor, name]} />,
          <Fields screen={screen} names={kind.debtorFields} />,
          kind.debtorFields.length,
        )}
        {panel('ORDERS', open !== 'ORDERS' && <LineFacts screen={screen} />, <Orders screen={screen} />)}
        {panel(
          'GENERAL',
          open !== 'GENERAL' && <Facts facts={generalFacts} brief={generalFacts} />,
          <Fields screen={screen} names={kind.generalFields} />,
          kind.generalFields.length,
        )}
      </div>
      <Buttons screen={screen} />
    </form>
  )
})

type Fact = string | false | null | undefined

/** On phones there is room for the brief ones only. */
const Facts = ({ facts, brief }: { facts: readonly Fact[]; brief: readonly Fact[] }) => (
  <span className={styles.facts}>
    {[...new Set(facts.filter(Boolean))].map((fact) => (
      <span key={String(fact)} data-brief={brief.includes(fact) || undefined}>
        {fact}
      </span>
    ))}
  </span>
)

/** Goods that nobody meant to sell, such as those of the customer before, are seen before they are saved. */
const LineFacts = observer(function LineFacts({ screen }: { screen: DocumentEntryCtrl }) {
  const { length } = screen.lines.rows
  if (!length) return null
  const facts = [
    length === 1 ? t('1 line') : t('{{count}} lines', { count: length }),
    formatNumber(screen.totals.netTotal),
  ]
  return <Facts facts={facts} brief={facts} />
})

const Fields = observer(function Fields({
  screen,
  names,
}: {
  screen: DocumentEntryCtrl
  names: readonly DocumentField[]
}) {
  const fields = listFields(screen)
  return names.map((name) => {
    const { edit, ...field } = fields[name]
    if (screen.isFieldFixed(name)) return <KvField key={name} {...field} readOnly />
    if (!edit) return <KvField key={name} {...field} />
    return (
      <div key={name} className={styles.edited}>
        <KvField {...field} />
        <ControlButton beside icon={IconPencil} title={t(edit.title)} press={edit.press} />
      </div>
    )
  })
})

const Orders = observer(function Orders({ screen }: { screen: DocumentEntryCtrl }) {
  const { kind, lines, isFixed, isTakenOver } = screen
  return (
    <div className={styles.orders}>
      {/* What is wanted besides a partly delivered order takes a new one, which its user must know beforehand. */}
      {!isFixed && !isTakenOver && <ProductBox screen={screen} />}
      <DocumentLines lines={lines.rows} kind={kind} open={(line) => isFixed || screen.editItem(line)} />
      <DocumentTotals screen={screen} />
    </div>
  )
})

const partlyDelivered =
  'Part of this order is already delivered. Its quantities can only be lowered, and none below what is delivered.'

/**
 * While something keeps the document from being saved, that stands in place of the buttons. Whoever can't change a stored
 * one still gets its paper.
 */
const Buttons = observer(function Buttons({ screen }: { screen: DocumentEntryCtrl }) {
  const { obstacles, isReadOnly, isTakenOver, settlement, stored, toldBefore } = screen
  const isShared = isReadOnly && Boolean(stored)
  if (obstacles.length || isShared)
    return (
      <ButtonBar>
        {obstacles.length > 0 && <p className={styles.obstacles}>{obstacles.join(' ')}</p>}
        {isShared && (
          <Button variant="default" onClick={() => void screen.share()}>
            {t('SAVE AS PDF')}
          </Button>
        )}
      </ButtonBar>
    )
  if (isReadOnly) return null
  return (
    <>
      {isTakenOver && <p className={styles.note}>{t(partlyDelivered)}</p>}
      {settlement && <p className={styles.note}>{settlement}</p>}
      {toldBefore.map((text) => (
        <p key={text} className={styles.note}>
          {text}
        </p>
      ))}
      <ButtonBar fills>
        <Button data-main onClick={() => void screen.submitForm('begin')}>
          {t('SAVE')}
        </Button>
        <Button variant="default" onClick={() => void screen.submitForm('print')}>
          {t('SAVE & PRINT')}
        </Button>
        <Button variant="default" onClick={() => void screen.submitForm('share')}>
          {t('SAVE AS PDF')}
        </Button>
      </ButtonBar>
    </>
  )
})
