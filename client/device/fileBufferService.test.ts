/*
 * Checks how characters beyond one byte are cut.
 */
import { expect, it } from 'vitest'
import { fileBufferService } from './fileBufferService.ts'

it('keeps one byte of each 16-bit unit of a text', () => {
  // ก is U+0E01 and leaves 0x01; the emoji is two units, D83D and DE00.
  expect([...new Uint8Array(fileBufferService.s2ab('Aÿก😀'))]).toEqual([0x41, 0xff, 0x01, 0x3d, 0x00])
})
