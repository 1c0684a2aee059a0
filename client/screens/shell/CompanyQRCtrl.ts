import { ExtendedCompany } from '../../../common/actions/companies/companyRegistration.ts'
import { addressOf } from '../../core/config.ts'
import { openScreen } from '../../core/openScreen.ts'
import { Screen } from '../../core/screen.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { resource } from '../../core/resource.ts'

/** The code that a phone scans to learn the company and its server. */
export default class CompanyQRCtrl extends Screen {
  /** Address of the picture; empty while there is none. */
  picture = ''

  override async open(): Promise<void> {
    if (!(await openScreen(this, { part: 'CompanyQR', denied: 'page' }))) return
    const { qrUrl } = await whileLoading(() => resource(ExtendedCompany).getQRUrl())
    if (qrUrl) this.picture = addressOf(qrUrl)
  }
}
