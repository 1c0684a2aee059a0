/*
 * Lists the export templates of one report module and turns the report's rows into a spreadsheet
 * by the template that is clicked. The opener passes module and rows through `root.viewParams`
 * before this screen is constructed. `open` then loads the title, the right to edit and the list,
 * from which `tableConfig` is derived. `download` sends the rows with the chosen template to the
 * service and saves the file it returns, while `editTemplate` hands the template's number to the
 * entry modal through `root.viewParams`.
 */
import { RoleControl } from '../../../common/actions/access/roleControl.ts'
import {
  Export,
  ExtendedTemplateHeader,
  type TemplateHeader,
  templateRoute,
} from '../../../common/actions/admin/exportTemplate.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { openScreen } from '../../core/openScreen.ts'
import { entityResource, resource, type Row } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { saveFile } from '../../device/saveFile.ts'
import type { TableConfig } from '../../forms/tableConfig.ts'

type Listed = Pick<TemplateHeader, 'trh_no' | 'trh_name'>

const templates = resource(ExtendedTemplateHeader)

/** The templates that a report's rows can be exported by. Its opener names `reportModule` and `reportContent`. */
export default class ReportExprtListingCtrl extends Screen {
  static refs = ['templates', 'canEdit']
  title = ''
  /** The master first. */
  templates: Listed[] = []
  /**
   * Stays false, and the edit tool hidden, until the service has confirmed the right.
   */
  canEdit = false
  /**
   * Read once at construction, so later changes of `viewParams` don't touch this screen. A missing
   * module becomes NaN, missing rows an empty list.
   */
  readonly #module = Number(root.viewParams.reportModule)
  readonly #rows = (root.viewParams.reportContent ?? []) as Row[]

  /**
   * Computed from `templates` and `canEdit` at each reading, so it has no state of its own to keep
   * in step.
   */
  get tableConfig(): TableConfig {
    const colMethod = (row: Row) => void this.download(row as Listed)
    return {
      tName: 'reportExportListing',
      tCols: [{ colHead: 'Templates', colField: 'trh_name', colMethod }],
      tSearches: [],
      tRows: this.templates,
      tOptions: {
        notCardView: true,
        colTools: this.canEdit,
        colToolOptions: { url: (row) => this.editTemplate(row as Listed) },
      },
    }
  }

  override async open(): Promise<void> {
    if (!(await openScreen(this, { part: ['ExportTemplate', 'Entry'], right: false }))) return
    const modules = entityResource<{ trm_name: string }>('TemplateReportModules', ['trm_no'])
    // The three requests run together. Only the first two results are taken; `loadListing` stores
    // its own. If one fails, title and right remain unset.
    const [{ trm_name }, { data }] = await Promise.all([
      modules.getRow({ trm_no: this.#module }),
      resource(RoleControl).getRoute({ route_path: templateRoute }),
      this.loadListing(),
    ])
    this.title = trm_name
    // One row for the templates' route is enough to allow editing.
    this.canEdit = data.length > 0
  }

  async loadListing(): Promise<void> {
    this.templates = (await templates.getTemplateLists({ trm_no: this.#module })).data
  }

  editTemplate({ trh_no }: Listed): void {
    // The other parameters are spread in again, so that module and rows aren't lost when the
    // number is added.
    root.viewParams = { ...root.viewParams, trhNo: trh_no }
    modalHelper.showModal({
      id: 'reportExportEntryModal',
      templateUrl: 'system/ExportTemplateHeaderModalView',
      controller: 'ExportTemplateHeaderEntryCtrl',
      opener: this,
    })
  }

  async download({ trh_no }: Listed): Promise<void> {
    // Without a timeout the notice stands until the file is saved or an error is displayed.
    notyHelper.notify(t('Loading...'), 'alert', { timeout: false })
    try {
      // The list holds just number and name, while the export needs the whole template.
      const header = await templates.getTemplateDetails({ trh_no })
      const { buffer } = await resource(Export).getExport({ header, data: this.#rows })
      const type = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'
      // A slash would begin a path, and "1/2027" and "2/2027" become one name.
      const name = header.trh_name.replace(/[/\\]/g, '-')
      // The bytes are wrapped in a `Uint8Array` because `Blob` would write a plain array as text.
      // A template named "1/2027" is saved as "1-2027 export.xlsx".
      await saveFile(new Blob([new Uint8Array(buffer.data)], { type }), `${name} export.xlsx`)
      notyHelper.close()
    } catch (failure) {
      notyHelper.displayError(failure, t)
    }
  }
}
