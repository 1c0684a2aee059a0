import { afterEach, expect, it, vi } from 'vitest'
import CameraCaptureModalCtrl from './CameraCaptureModalCtrl.ts'

afterEach(() => vi.unstubAllGlobals())

it('goes one step back for two quick taps, so that the form beneath stays', () => {
  const back = vi.fn()
  vi.stubGlobal('history', { back })
  const screen = new CameraCaptureModalCtrl({ path: '/', params: {}, keys: [] })
  screen.hide()
  screen.hide()
  expect(back).toHaveBeenCalledOnce()
})
