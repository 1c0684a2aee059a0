import { expect, it } from 'vitest'
import { notices, notyHelper } from '../../core/notices.ts'
import { ControlHandle } from './ControlHandle.ts'

it('marks a blank field once its user has left it, not when a question takes the focus from him', () => {
  const handle = new ControlHandle()
  notyHelper.notify('Save it now?', 'warning', { buttons: [{ text: 'Yes', press: () => undefined }] })
  handle.leave()
  expect(handle.isChecked).toBe(false)
  notyHelper.answer(notices.current!.buttons![0]!)
  handle.leave()
  expect(handle.isChecked).toBe(true)
})
