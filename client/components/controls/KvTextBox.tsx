import { Input } from '@mantine/core'
import { IconBuilding, IconEye, IconEyeOff, IconPlus, IconSearch, IconX } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { type KeyboardEvent, useState } from 'react'
import { usualLength } from '../../../common/rules/usualLength.ts'
import { t } from '../../core/translations.ts'
import { checkText, isBlank, type TextRule } from '../../forms/checkText.ts'
import { inputAttributes } from '../../forms/inputAttributes.ts'
import { alignText, holdsFigure, holdsZero, readText, showText, type TextForm } from '../../forms/showText.ts'
import type { FieldProps } from '../fieldProps.ts'
import { figureKeys } from '../figureKeys.ts'
import { selectAtFirst, selectClicked } from '../selectClicked.ts'
import { useKeptSelection } from '../useKeptSelection.ts'
import { ControlButton } from './ControlButton.tsx'
import { ControlFrame } from './ControlFrame.tsx'
import styles from './KvTextBox.module.css'
import { useControl, useStartValue } from './useControl.ts'

/** Other keys, such as `placeholder`, are attributes of the input. */
export interface TextBoxOptions extends TextRule, TextForm {
  /** Text of a field that is still empty when it appears. */
  value?: string
  /** A click selects the whole text. */
  hightlight?: boolean
  /** Stands in the box of a figure, at its left: what the figure counts. */
  beside?: string
  /** Stands there while the figure is 0: what that means; a translation key. */
  zero?: string
  /** True: `entered` runs on Enter only; false: on leaving only; absent: on both. */
  onenter?: boolean
  spanBtRemove?: boolean
  /** Buttons that do what Enter does. */
  spanBtSearch?: boolean
  spanBtAdd?: boolean
  /** "false" leaves a password without the button that shows it. */
  'button-show'?: 'true' | 'false'
  /** A button that goes to the company choice. */
  selectCompany?: boolean
  [attribute: string]: unknown
}

export interface TextBoxProps extends FieldProps<TextBoxOptions> {
  /** A password is hidden until its button is pressed. */
  type?: 'text' | 'password'
  /** Takes the focus when it appears. */
  focus?: boolean
  /** Runs when the user presses Enter or leaves the box, with the value. */
  entered?: (value: unknown) => void
}

/** One line of text, checked while it is typed. */
export const KvTextBox = observer(function KvTextBox(props: TextBoxProps) {
  const { record, options = {}, type, focus, entered } = props
  // A message speaks for the check where there is one, else for the missing text.
  const blank = options.validation_type ? undefined : options.message
  const control = useControl(props, (value) => checkText(value, options, record), blank)
  const { value, readOnly, change, attributes } = control
  // What is being typed stays as typed, also where the record holds it in another form.
  const [typed, setTyped] = useState<{ text: string; value: unknown }>()
  const [isShown, setIsShown] = useState(false)
  const hasZero = holdsZero(options)
  useKeptSelection(control.handle)
  useStartValue(props, options.value ?? (hasZero && props.mandatory ? 0 : undefined))

  const write = (text: string) => {
    const read = type === 'password' ? text : readText(text, options)
    const next = read === '' && hasZero ? 0 : read
    setTyped({ text, value: next })
    change(next)
  }
  const isFigure = holdsFigure(options)
  const isZero = isFigure && Number(value ?? 0) === 0
  // Typed in front of "0.00", a 12 would become 120, also after a second click.
  const select = isZero && !typed ? selectClicked : isFigure || options.hightlight ? selectAtFirst : undefined
  const beside = (isZero && options.zero && t(options.zero)) || options.beside
  const enter = (isEnterKey: boolean) => {
    if (!readOnly && (options.onenter ?? isEnterKey) === isEnterKey) entered?.(record[props.field])
  }
  const buttons = [
    type === 'password' && options['button-show'] !== 'false' && (
      <ControlButton
        key="show"
        icon={isShown ? IconEyeOff : IconEye}
        title={t(isShown ? 'Hide password' : 'Show password')}
        pressed={isShown}
        press={() => setIsShown(!isShown)}
      />
    ),
    options.spanBtRemove && !readOnly && !isBlank(value) && (
      <ControlButton key="remove" icon={IconX} title={t('Clear')} press={() => change(null)} />
    ),
    options.spanBtSearch && (
      <ControlButton key="search" icon={IconSearch} title={t('Search')} press={() => enter(true)} />
    ),
    options.spanBtAdd && <ControlButton key="add" icon={IconPlus} title={t('Add')} press={() => enter(true)} />,
    options.selectCompany && (
      <ControlButton
        key="company"
        icon={IconBuilding}
        title={t('Select Company')}
        press={() => (location.hash = '#/SelectCompany')}
      />
    ),
  ].filter(Boolean)

  return (
    <ControlFrame control={control} align={alignText(options)}>
      <Input
        maxLength={type === 'password' ? undefined : usualLength}
        // The browser's list of earlier figures would take the arrow keys, and Enter one of them.
        {...(isFigure && { autoComplete: 'off' })}
        {...inputAttributes(options)}
        {...attributes}
        withAria={false}
        type={type === 'password' && !isShown ? 'password' : 'text'}
        {...(isFigure && { inputMode: figureKeys(options.signed) })}
        autoFocus={focus}
        data-autofocus={focus}
        readOnly={readOnly}
        error={Boolean(control.message)}
        {...(beside && {
          leftSection: <span className={styles.beside}>{beside}</span>,
          leftSectionWidth: `calc(${beside.length}ch + var(--kv-control))`,
        })}
        rightSection={buttons.length ? buttons : undefined}
        rightSectionWidth={`calc(var(--kv-control) * ${buttons.length})`}
        rightSectionPointerEvents="all"
        value={typed && typed.value === value ? typed.text : showText(value, options)}
        onChange={(event) => write(event.currentTarget.value)}
        onKeyDown={(event: KeyboardEvent) => event.key === 'Enter' && enter(true)}
        onClick={select && ((event) => select(event.currentTarget))}
        onBlur={() => {
          attributes.onBlur()
          setTyped(undefined)
          enter(false)
        }}
      />
    </ControlFrame>
  )
})
