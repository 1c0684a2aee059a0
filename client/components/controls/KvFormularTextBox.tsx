import { runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { evaluateFormula } from '../../forms/evaluateFormula.ts'
import type { FieldProps } from '../fieldProps.ts'
import { KvTextBox } from './KvTextBox.tsx'

export interface FormularProps extends FieldProps {
  /** Formula over named values, e.g. "price*qty". */
  formular: string
  /**
   * Observable record of the named values; the field's own record when absent. A chosen option counts by the number in
   * its text.
   */
  values?: Readonly<Record<string, unknown>>
  /** "int" and "integer" keep the whole part only. */
  type?: 'int' | 'integer' | 'float' | 'double'
  /** Decimals written; 2 when absent. */
  decimal?: number
  /** The result loses its sign. */
  absolute?: boolean
}

/** A number worked out from others. It keeps its value while one of them is missing. */
export const KvFormularTextBox = observer(function KvFormularTextBox(props: FormularProps) {
  const { formular, values, type = 'float', decimal = 2, absolute, ...field } = props
  const { record } = props
  const form = { decimals: decimal, isWhole: type === 'int' || type === 'integer', isAbsolute: absolute }
  const result = evaluateFormula(formular, (name) => toNumberText((values ?? record)[name]), form)
  useEffect(() => {
    if (result !== undefined) runInAction(() => (record[props.field] = result))
  }, [result, record, props.field])
  return <KvTextBox {...field} mandatory={false} readOnly options={{ align: 'right' }} />
})

function toNumberText(value: unknown): string | undefined {
  if (typeof value === 'string' || typeof value === 'number') return String(value)
  const text = (value as { text?: unknown } | null | undefined)?.text
  return typeof text === 'string' ? text.replace(/[^\d.]/g, '') : undefined
}
