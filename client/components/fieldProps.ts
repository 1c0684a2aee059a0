import type { FieldOptions } from '../forms/definitions.ts'

/**
 * What every input control takes, whatever it edits. It reads and writes `record[field]`, so only that control is drawn
 * again.
 */
export interface FieldProps<Options = FieldOptions> {
  /** Name under which the screen finds the control. */
  name: string
  /** Observable record that holds the value. */
  record: Record<string, unknown>
  /** Key of the value in the record. */
  field: string
  mandatory?: boolean
  readOnly?: boolean
  options?: Options
  /** What is wrong with the value, already translated; shown under the control with a red border. */
  message?: string
  /** Accessible name, for controls without a visible label beside them. */
  label?: string
  /** Runs after each change made by the user, with the new value. */
  changed?: (value: unknown) => void
}
