import { IconChevronDown, IconEye, IconEyeOff } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { useId, useState } from 'react'
import { usualLength } from '../../../common/rules/usualLength.ts'
import { t } from '../../core/translations.ts'
import { hintOf } from '../../forms/validation.ts'
import classes from './FloatingField.module.css'

interface Props {
  /** Names the field; floats above the value once there is one. */
  label: string
  name: string
  /** Observable record that holds the value. */
  record: Record<string, string | number | undefined>
  field: string
  type?: 'text' | 'password' | 'email'
  autoComplete?: string
  /** Most letters of a text; those of a usual column when absent. */
  maxLength?: number
  autoFocus?: boolean
  /** Letters that a phone's keyboard writes large; none when absent. */
  capitals?: 'words'
  /** What is wrong with the value; what the last check of the record found when absent. */
  message?: string
  /** Choices in place of free text. The value is the id of the one chosen. */
  options?: readonly { id: number | string; text: string }[]
  /** Runs after the user has changed the value. */
  changed?: (value: number | string | undefined) => void
}

/** A large field of the sign-in pages. */
export const FloatingField = observer(function FloatingField(props: Props) {
  const { label, name, record, field, autoFocus, options, changed } = props
  const id = useId()
  const message = props.message ?? hintOf(record, field)
  const value = record[field] ?? ''
  const control = {
    id,
    name,
    className: classes.control,
    value: String(value),
    autoFocus,
    'data-autofocus': autoFocus,
    'aria-invalid': message ? true : undefined,
    'aria-describedby': message ? `${id}-message` : undefined,
  }
  const change = (next: string | number | undefined) => {
    record[field] = next
    changed?.(next)
  }
  return (
    <div>
      <div className={classes.field} data-filled={value !== '' || undefined} data-error={message ? true : undefined}>
        {options ? (
          <Choices control={control} options={options} change={change} />
        ) : (
          <FreeText {...props} control={control} change={change} />
        )}
        <label className={classes.label} htmlFor={id}>
          {label}
        </label>
      </div>
      {message && (
        <p id={`${id}-message`} className={classes.message}>
          {message}
        </p>
      )}
    </div>
  )
})

interface ControlProps {
  /** Attributes of the element that holds the value. */
  control: object
  change: (next: string | number | undefined) => void
}

const Choices = ({ control, options, change }: ControlProps & { options: NonNullable<Props['options']> }) => (
  <>
    <select {...control} onChange={(event) => change(options.find(({ id }) => String(id) === event.target.value)?.id)}>
      <option value="" hidden />
      {options.map(({ id, text }) => (
        <option key={id} value={id}>
          {text}
        </option>
      ))}
    </select>
    <IconChevronDown className={classes.arrow} size={18} stroke={1.6} aria-hidden />
  </>
)

/** A line of text; a password has a button that shows it. */
function FreeText({ control, change, type = 'text', ...props }: ControlProps & Props) {
  const { autoComplete, maxLength = usualLength, capitals = 'none' } = props
  const [isSeen, setSeen] = useState(false)
  const Eye = isSeen ? IconEyeOff : IconEye
  const title = t(isSeen ? 'Hide password' : 'Show password')
  return (
    <>
      <input
        {...control}
        type={isSeen ? 'text' : type}
        maxLength={type === 'password' ? undefined : maxLength}
        autoComplete={autoComplete}
        autoCapitalize={capitals}
        spellCheck={false}
        autoCorrect="off"
        placeholder=" "
        onChange={(event) => change(event.target.value)}
      />
      {type === 'password' && (
        <button
          type="button"
          className={classes.eye}
          title={title}
          aria-label={title}
          aria-pressed={isSeen}
          onClick={() => setSeen(!isSeen)}
        >
          <Eye size={18} stroke={1.6} />
        </button>
      )}
    </>
  )
}
