import { observer } from 'mobx-react-lite'
import { type ReactNode, useId } from 'react'
import { FieldLabel } from '../../components/controls/FieldLabel.tsx'
import { useFailedFocus } from '../../components/controls/useFailedFocus.ts'
import { figureKeys } from '../../components/figureKeys.ts'
import { selectAtFirst, selectClicked } from '../../components/selectClicked.ts'
import { t } from '../../core/translations.ts'
import { hintOf } from '../../forms/validation.ts'
import styles from './TillSlide.module.css'

interface Props<Field extends string> {
  /** Translation keys. */
  label: string
  placeholder?: string
  record: Record<NoInfer<Field>, string>
  field: Field
  /** The one figure that a page asks for: large, under its label, and the cursor begins there. */
  isMain?: boolean
  /** The cursor begins in another field. */
  isLater?: boolean
  /** Stands there and can't be changed. */
  fixed?: string
  /** It has a minus, as what a customer brings back. */
  isSigned?: boolean
  /** Buttons beside the box. */
  before?: ReactNode
}

/** A figure as it is typed; what is typed first replaces what stood there. */
export const FigureBox = observer(function FigureBox<Field extends string>(props: Props<Field>) {
  const { label, placeholder, record, field, isMain, isLater, fixed, isSigned, before } = props
  const id = useId()
  useFailedFocus(record, field, () => document.getElementById(id))
  const isFirst = (isMain && !isLater) || undefined
  return (
    <div className={isMain ? styles.main : styles.row}>
      <FieldLabel id={id} text={t(label)} mandatory={isMain && fixed === undefined} />
      {before}
      <input
        id={id}
        name={field}
        inputMode={figureKeys(isSigned)}
        autoComplete="off"
        autoFocus={isFirst}
        data-autofocus={isFirst}
        aria-required={isMain}
        aria-invalid={hintOf(record, field) ? true : undefined}
        placeholder={placeholder && t(placeholder)}
        value={fixed ?? record[field]}
        readOnly={fixed !== undefined}
        onFocus={(event) => event.currentTarget.select()}
        // A 0 has no digit that anybody wants to keep.
        onClick={({ currentTarget: box }) => (Number(box.value) ? selectAtFirst : selectClicked)(box)}
        // What was refused, as a code that was scanned into the box, gives way to the next figure.
        onKeyDown={({ key, currentTarget }) => key === 'Enter' && currentTarget.select()}
        onChange={(event) => (record[field] = event.currentTarget.value)}
      />
    </div>
  )
})

/** A figure that can't be changed. */
export const Figure = ({ label, value, isTotal }: { label: string; value: string; isTotal?: boolean }) => (
  <div className={isTotal ? styles.total : styles.row}>
    <span>{t(label)}</span>
    <output aria-label={t(label)} aria-live={isTotal ? 'polite' : 'off'}>
      {value}
    </output>
  </div>
)
