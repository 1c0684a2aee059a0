import { ExtendedTimeAttendance } from '../../../../common/actions/attendance/clocks/timeAttendance.ts'
import { HttpFailure } from '../../../core/http.ts'
import { resource } from '../../../core/resource.ts'
import { toPictureUrl } from './clockPictures.ts'

export const timeAttendanceQRService = {
  /** A fresh station code as a data URL; null when the service gives none, `isSignedOut` if for want of a sign-in. */
  async getQRImage(compName?: string): Promise<{ qrImage: string | null; isSignedOut?: boolean }> {
    try {
      const { image } = await resource(ExtendedTimeAttendance).getQRImage({ loc_id: 1, compName })
      return { qrImage: toPictureUrl(image) }
    } catch (failure) {
      return { qrImage: null, isSignedOut: failure instanceof HttpFailure && failure.status === 401 }
    }
  },
}
