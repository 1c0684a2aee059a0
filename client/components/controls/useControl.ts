import { runInAction } from 'mobx'
import { useEffect, useRef, useState } from 'react'
import type { Fault } from '../../../common/rules/checkFigure.ts'
import type { Screen } from '../../core/screen.ts'
import { loadParts } from '../../core/translations.ts'
import { isBlank } from '../../forms/checkText.ts'
import { noteEdit } from '../../forms/edits.ts'
import { refuseTyped, typedText } from '../../forms/typedTexts.ts'
import { describeFault } from '../../forms/validation.ts'
import type { FieldProps } from '../fieldProps.ts'
import { usePageScreen } from '../pageScreen.ts'
import { ControlHandle } from './ControlHandle.ts'
import { useFailedFocus } from './useFailedFocus.ts'

void loadParts('Controls')

/** Pause in typing after which a wrong text is told, in milliseconds. */
const typingPause = 600

export interface Control {
  handle: ControlHandle
  value: unknown
  readOnly: boolean
  /** What is wrong with the value, translated. */
  message: string | undefined
  /** Writes what the user chose or typed. */
  change: (value: unknown) => void
  /** Says that the user is changing the value by another way. */
  touch: () => void
  /** For a plain element that takes the focus: its id, name and what a screen reader tells. */
  element: ReturnType<typeof describe>
  /** The same for a Mantine input, which passes its own id and description on only in this form. */
  attributes: ReturnType<typeof describe> & { attributes: { input: object } }
}

/**
 * What every control shares: value, check, message, name on the screen. The component must be an observer.
 * `check` answers what is wrong with a filled-in value, `blank` is the translation key for a mandatory field left empty.
 */
export function useControl(
  props: FieldProps<any>,
  check?: (value: unknown, handle: ControlHandle) => Fault | undefined,
  blank = 'Data can not be blank.',
): Control {
  const { name, record, field, mandatory, changed } = props
  const screen = usePageScreen()
  const [handle] = useState(() => new ControlHandle())
  const pause = useRef<ReturnType<typeof setTimeout>>(undefined)
  const readOnly = Boolean(props.readOnly)
  const findProblem = () => {
    if (readOnly) return undefined
    const value = record[field]
    return isBlank(value) ? (mandatory ? blank : undefined) : check?.(value, handle)
  }
  useEffect(() => handle.follow(() => (readOnly ? undefined : refuseTyped(record, field)?.fault) ?? findProblem()))
  useEffect(() => screen?.register(name, handle), [screen, name, handle])
  useEffect(() => () => clearTimeout(pause.current), [])
  useFailedFocus(record, field, () => handle.element)

  const touch = () => noteEdit(screen, record, field)
  const change = (value: unknown) => {
    touch()
    runInAction(() => {
      record[field] = value
      if (!findProblem()) handle.untell()
    })
    clearTimeout(pause.current)
    pause.current = setTimeout(handle.tell, typingPause)
    changed?.(value)
  }
  const typed = typedText(record, field)
  const problem = typed ? typed.fault : handle.isChecked ? findProblem() : undefined
  const message = problem ? describeFault(problem) : props.message
  const element = describe(props, screen, handle, message)
  const input = { id: element.id, 'aria-describedby': element['aria-describedby'] }
  return {
    handle,
    value: record[field],
    readOnly,
    message,
    change,
    touch,
    element,
    attributes: { ...element, attributes: { input } },
  }
}

function describe(
  props: FieldProps<any>,
  screen: Screen | undefined,
  handle: ControlHandle,
  message: string | undefined,
) {
  const id = controlId(props.name, screen)
  return {
    id,
    name: props.name,
    ref: handle.attach,
    onBlur: handle.leave,
    'aria-label': props.label,
    'aria-required': props.mandatory || undefined,
    'aria-invalid': message ? true : undefined,
    'aria-describedby': message && `collapse_${id}`,
  }
}

/** Id of a control's element. A modal page may hold the same fields as the screen beneath it. */
export const controlId = (name: string, screen: Screen | undefined): string =>
  screen?.context.modalName ? `${screen.context.modalName}_${name}` : name

/** Gives a record that has no value yet the control's own start value. */
export function useStartValue({ record, field }: FieldProps<any>, start: unknown, isUnset = isBlank): void {
  useEffect(() => {
    if (start !== undefined && isUnset(record[field])) runInAction(() => (record[field] = start))
  }, [record, field, start, isUnset])
}
