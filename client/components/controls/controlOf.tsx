import { type ComponentType, lazy } from 'react'
import type { ControlType } from '../../forms/definitions.ts'
import type { FieldProps } from '../fieldProps.ts'
import { KvDepartmentSelectList } from '../selects/KvDepartmentSelectList.tsx'
import { KvMultipleFilterbox } from '../selects/KvMultipleFilterbox.tsx'
import { KvSelectList } from '../selects/KvSelectList.tsx'
import { KvApprovalStatus } from './KvApprovalStatus.tsx'
import { KvCalendarPicker } from './KvCalendarPicker.tsx'
import { KvCheckBox } from './KvCheckBox.tsx'
import { KvDatePicker } from './KvDatePicker.tsx'
import { KvFileUpload } from './KvFileUpload.tsx'
import { KvPassword } from './KvPassword.tsx'
import { KvPasswordChanger } from './KvPasswordChanger.tsx'
import { KvRadioBox } from './KvRadioBox.tsx'
import { KvRadioEnum } from './KvRadioEnum.tsx'
import { KvRange } from './KvRange.tsx'
import { KvTextArea } from './KvTextArea.tsx'
import { KvTextBox } from './KvTextBox.tsx'
import { KvToggleButton } from './KvToggleButton.tsx'
import { LeaveTable } from './LeaveTable.tsx'
import { PictureField } from './PictureField.tsx'

/** The control of every kind of field. */
export const controlOf: Readonly<Record<ControlType, ComponentType<FieldProps<any>>>> = {
  text: KvTextBox,
  password: KvPassword,
  passwordChanger: KvPasswordChanger,
  textarea: KvTextArea,
  date: KvDatePicker,
  time: KvDatePicker,
  calendar: KvCalendarPicker,
  boolean: KvToggleButton,
  booleanWithoutAll: KvToggleButton,
  select: KvSelectList,
  switchBox: KvMultipleFilterbox,
  radioEnum: KvRadioEnum,
  radioBox: KvRadioBox,
  checkbox: KvCheckBox,
  fileupload: KvFileUpload,
  approvalStatus: KvApprovalStatus,
  range: KvRange,
  departSelect: KvDepartmentSelectList,
  leaveTableInfo: LeaveTable,
  phone: lazy(async () => ({ default: (await import('./KvIntlTelInput.tsx')).KvIntlTelInput })),
  picture: PictureField,
}
