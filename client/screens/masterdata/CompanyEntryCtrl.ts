import { fetchCompanyName } from '../../core/fetchCompanyName.ts'
import type { ScreenContext } from '../../core/screen.ts'
import MasterEntryCtrl from './MasterEntryCtrl.ts'

/** The user's own company may have been renamed: the next page shows its new name at the top. */
export default class CompanyEntryCtrl extends MasterEntryCtrl {
  constructor(context: ScreenContext) {
    super(context, 'Company')
  }

  protected override async updated(): Promise<void> {
    await fetchCompanyName().catch(() => undefined)
    return super.updated()
  }
}
