import { deflateRawSync, InflateRaw } from 'node:zlib'
import { badRequest } from '../../core/appError.ts'

/** Bytes that a workbook may unfold to, in all. */
const mostUnfolded = 50 * 2 ** 20

/** What the library of workbooks calls, and Node has but doesn't declare. */
interface Inflater extends InflateRaw {
  _processChunk(chunk: Uint8Array, flag: number): Buffer
}

/**
 * The library that reads and writes workbooks, for the next file. It unfolds no more than allowed, whatever the file says
 * of its size, and with Node's own zlib, which is faster than the library's.
 */
export async function openSheets() {
  const library = await import('@e965/xlsx')
  let left = mostUnfolded
  let isTooLarge = false
  class LimitedInflate extends (InflateRaw as unknown as new (options?: object) => Inflater) {
    constructor() {
      super({ maxOutputLength: left + 1 })
    }
    override get bytesRead() {
      return this.bytesWritten
    }
    override _processChunk(chunk: Uint8Array, flag: number): Buffer {
      try {
        const unfolded = super._processChunk(chunk, flag)
        left -= unfolded.length
        // The library makes a cell of each place that a link covers, be it a million. We read no links.
        for (let at = -1; (at = unfolded.indexOf('<hyperlink ', at + 1)) >= 0; ) unfolded.write('<x', at)
        return unfolded
      } catch (error) {
        isTooLarge ||= (error as NodeJS.ErrnoException).code === 'ERR_BUFFER_TOO_LARGE'
        throw error
      }
    }
  }
  library.CFB.utils.use_zlib({ InflateRaw: LimitedInflate, deflateRawSync })
  return {
    ...library,
    /** Refuses the file if it has unfolded to too much. */
    demandSmall: () => {
      if (isTooLarge) throw badRequest('The workbook holds more than 50 MB when unpacked. Please split it.')
    },
  }
}
