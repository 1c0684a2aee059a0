import { ExtendedTimeAttendance } from '../../../../common/actions/attendance/clocks/timeAttendance.ts'
import { resource } from '../../../core/resource.ts'
import { toPictureUrl } from './clockPictures.ts'

export const timeAttendanceQRService = {
  /** A fresh station code as a data URL; null when the service gives none. */
  async getQRImage(compName?: string): Promise<{ qrImage: string | null }> {
    try {
      const { image } = await resource(ExtendedTimeAttendance).getQRImage({ loc_id: 1, compName })
      return { qrImage: toPictureUrl(image) }
    } catch {
      return { qrImage: null }
    }
  },
}
