/*
 * Answers an export in two steps: workOnSheets first writes the sheet from the unread body, then
 * the bytes it gives are cut into parts and streamed as the response.
 */
import type { Export } from '../../../common/actions/admin/exportTemplate.ts'
import { Beforehand, type Handlers } from '../../core/call.ts'
import { Streamed } from '../../core/streamed.ts'
import { partsOf, streamBytes } from '../files/streamBytes.ts'
import { workOnSheets } from '../files/workBeside.ts'

export const exportHandlers: Handlers<typeof Export> = {
  getExport: async ({ session }, sent) =>
    new Beforehand(
      () => workOnSheets(session, 'writeExport', (sent as { unread?: Buffer }).unread),
      async (_call, bytes: Uint8Array) => new Streamed(streamBytes(partsOf(bytes))),
    ),
}
