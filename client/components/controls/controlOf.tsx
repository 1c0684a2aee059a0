import type { ComponentType } from 'react'
import type { ControlType } from '../../forms/definitions.ts'
import type { FieldProps } from '../fieldProps.ts'
import { KvTextBox } from './KvTextBox.tsx'

/** The control of every kind of field. */
export const controlOf: Readonly<Record<ControlType, ComponentType<FieldProps<any>>>> = {
  text: KvTextBox,
  password: KvTextBox,
  passwordChanger: KvTextBox,
  textarea: KvTextBox,
  date: KvTextBox,
  time: KvTextBox,
  boolean: KvTextBox,
  booleanWithoutAll: KvTextBox,
  select: KvTextBox,
  switchBox: KvTextBox,
  radioEnum: KvTextBox,
  radioBox: KvTextBox,
  checkbox: KvTextBox,
  fileupload: KvTextBox,
  approvalStatus: KvTextBox,
  range: KvTextBox,
  departSelect: KvTextBox,
  leaveTableInfo: KvTextBox,
  phone: KvTextBox,
}
