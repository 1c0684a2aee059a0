import { notyHelper } from '../../core/notices.ts'
import { openScreen } from '../../core/openScreen.ts'
import { Screen } from '../../core/screen.ts'
import { check, type ValidationRules } from '../../forms/validation.ts'
import { type CompanyData, companyData } from './companyData.ts'
import { MenuWalk } from './MenuWalk.ts'

/** A page of the component gallery. It shows components with the data of the company that the user works in. */
export default class SampleCtrl extends Screen {
  static refs = ['company']
  /** What this page shows of the company. */
  company: CompanyData = {}
  /** Record behind the page's form. */
  readonly record: Record<string, unknown> = {}
  readonly menuWalk = new MenuWalk()

  override async open(): Promise<void> {
    const opened = await openScreen(this, { deniedTo: '/' })
    if (opened) await this.load()
  }

  /** Fetches what the page shows. */
  protected async load(): Promise<void> {
    const company = await companyData[this.context.path]?.()
    if (this.closed || !company) return
    this.company = company
    this.menuWalk.menus = company.menus ?? []
  }

  /** Checks a form as every screen does before it saves. */
  save(record: Record<string, unknown>, rules: ValidationRules): void {
    if (check(record, rules)) notyHelper.notify('Every field is right. The gallery saves nothing.', 'success')
  }
}
