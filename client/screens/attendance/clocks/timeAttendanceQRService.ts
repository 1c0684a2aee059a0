import { ExtendedTimeAttendance } from '../../../../common/actions/attendance/clocks/timeAttendance.ts'
import { HttpFailure } from '../../../core/http.ts'
import { resource } from '../../../core/resource.ts'
import { toPictureUrl } from './clockPictures.ts'

/** Milliseconds after which a connection that hangs counts as lost, so that no further ones wait behind it. */
const patience = 15_000

export const timeAttendanceQRService = {
  /**
   * A fresh station code as a data URL; null when the service gives none, `isSignedOut` if for want of a sign-in that
   * may open a station.
   */
  async getQRImage(compName?: string): Promise<{ qrImage: string | null; isSignedOut?: boolean }> {
    try {
      const { image } = await resource(ExtendedTimeAttendance, patience).getQRImage({ loc_id: 1, compName })
      return { qrImage: toPictureUrl(image) }
    } catch (failure) {
      return { qrImage: null, isSignedOut: failure instanceof HttpFailure && [401, 403].includes(failure.status) }
    }
  },
}
