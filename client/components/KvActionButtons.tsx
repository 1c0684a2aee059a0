import {
  IconArrowUp,
  IconFilePlus,
  IconPencil,
  IconPlus,
  IconPointer,
  IconPrinter,
  IconTrash,
  type Icon,
} from '@tabler/icons-react'
import { t } from '../core/translations.ts'
import type { Row, RowButton } from '../forms/tableConfig.ts'
import styles from './KvActionButtons.module.css'

const icons: Record<RowButton['icon'], Icon> = {
  add: IconPlus,
  edit: IconPencil,
  insert: IconFilePlus,
  remove: IconTrash,
  print: IconPrinter,
  select: IconPointer,
  up: IconArrowUp,
}

interface Props {
  buttons: readonly RowButton[]
  row: Row
  /** Place of the row, from 0; part of the buttons' ids, e.g. "edit_2". */
  rowIndex: number
  /** What the row is about, for who comes to its buttons by Tab and sees no row. */
  about: string
}

/** The buttons of one row of a table. */
export function KvActionButtons({ buttons, row, rowIndex, about }: Props) {
  return (
    <span className={styles.buttons}>
      {buttons.map(({ name, title = name, icon, action, isDisabled }) => {
        const Icon = icons[icon]
        const label = t(title)
        return (
          <button
            key={name}
            id={`${name}_${rowIndex}`}
            type="button"
            className={styles.button}
            data-icon={icon}
            title={label}
            aria-label={label}
            aria-description={about}
            disabled={isDisabled?.(row)}
            onClick={(event) => {
              event.stopPropagation() // the row itself may lead somewhere else
              action?.(row)
            }}
          >
            <Icon size={16} stroke={1.6} aria-hidden />
          </button>
        )
      })}
    </span>
  )
}
