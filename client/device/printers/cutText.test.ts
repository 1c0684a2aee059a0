import { afterEach, expect, it, vi } from 'vitest'

afterEach(() => void vi.unstubAllGlobals())

it('cuts Thai between its letters also in a browser that can not tell them apart', async () => {
  vi.stubGlobal('Intl', Object.create(Intl, { Segmenter: { value: undefined } }))
  const { cutText } = await import('./cutText.ts')
  expect(cutText('กี่น้ำAB', 2)).toEqual(['กี่', 'น้ำ', 'AB'])
  expect(cutText('ตราส้มโอหวาน', 6)).toEqual(['ตราส้ม', 'โอหวาน'])
})
