/*
 * Draws a report cell from its description: text, sign, picture, tone and span become a table cell
 * with data attributes for the styles. A cell that can be pressed or has a pop-over wraps its
 * content in a button; others show the content directly.
 */
import { Popover } from '@mantine/core'
import {
  IconCalendarCheck,
  IconCalendarX,
  IconChevronDown,
  IconChevronRight,
  IconDeviceMobile,
  IconDeviceMobileCode,
  IconDialpad,
  IconDoorExit,
  IconMapPin,
  IconQrcode,
  IconSearch,
  IconUser,
} from '@tabler/icons-react'
import type { Cell } from '../../../../screens/hranalytics/reportTable.ts'
import styles from './ReportTableView.module.css'

/**
 * Keys are the sign names a cell may carry, so a new sign needs its icon here.
 */
const signs = {
  phone: IconDeviceMobile,
  phoneCode: IconDeviceMobileCode,
  keyPad: IconDialpad,
  stationCode: IconQrcode,
  place: IconMapPin,
  exit: IconDoorExit,
  freeDay: IconCalendarX,
  workDay: IconCalendarCheck,
  person: IconUser,
  search: IconSearch,
}

/** A cell of a report. In the body one that covers others below is drawn as a run of cells without rules between. */
export function CellView({ cell, isHead }: { cell: Cell; isHead?: boolean }) {
  const Tag = isHead ? 'th' : 'td'
  const { text, hint } = cell
  // Only head cells get a real rowSpan; body cells get data-run instead. False flags become
  // undefined so that React leaves the attribute out. Without a hint, text above 12 characters is
  // repeated as title: 12 gives none, 13 does.
  return (
    <Tag
      colSpan={cell.span}
      rowSpan={isHead ? cell.rows : undefined}
      data-align={cell.align}
      data-pinned={cell.isPinned || undefined}
      data-tone={cell.tone}
      data-ground={cell.ground}
      data-run={(!isHead && (cell.isCovered || cell.rows)) || undefined}
      title={hint ?? (typeof text === 'string' && text.length > 12 ? text : undefined)}
    >
      {cell.popOver || cell.press ? <CellButton cell={cell} /> : <Content cell={cell} />}
    </Tag>
  )
}

function Content({ cell: { text, sign, hint, picture, ground } }: { cell: Cell }) {
  const Sign = sign && signs[sign]
  // With a hint the sign is an image with a name; without one it is hidden from screen readers.
  const meaning = hint ? { role: 'img', 'aria-label': hint } : { 'aria-hidden': true }
  return (
    <>
      {picture && <img src={picture} alt={hint} />}
      {Sign && <Sign className={styles.sign} size={16} stroke={1.6} {...meaning} />}
      {ground === 'label' ? <span className={styles.label}>{text}</span> : text}
    </>
  )
}

/**
 * An isOpen of true or false means a cell that folds: it shows an arrow and gets no click handler
 * here. Only when isOpen is undefined is press bound to the button.
 */
function CellButton({ cell }: { cell: Cell }) {
  const { press, popOver, isOpen } = cell
  const Arrow = isOpen ? IconChevronDown : IconChevronRight
  // An empty pop-over disables the button, while a missing one leaves it enabled, since undefined
  // is not 0.
  const button = (
    <button
      type="button"
      aria-expanded={isOpen}
      disabled={popOver?.length === 0}
      onClick={isOpen === undefined ? press : undefined}
    >
      {isOpen !== undefined && <Arrow className={styles.sign} size={16} stroke={1.6} aria-hidden />}
      <Content cell={cell} />
    </button>
  )
  // Missing and empty pop-overs both end here, so no empty dropdown can open.
  if (!popOver?.length) return button
  return (
    <Popover position="bottom-start">
      <Popover.Target>{button}</Popover.Target>
      <Popover.Dropdown className={styles.popOver}>{popOver.join('\n')}</Popover.Dropdown>
    </Popover>
  )
}
