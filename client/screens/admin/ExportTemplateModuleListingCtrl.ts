/*
 * Configures the shared table listing for reports, as the first step towards a template: a row's
 * tools lead to the list of templates under its trm_no.
 */
import { templateRoute } from '../../../common/actions/admin/exportTemplate.ts'
import type { ScreenContext } from '../../core/screen.ts'
import { TableListing } from './TableListing.ts'

/** The reports that can be exported by a template. */
export default class ExportTemplateModuleListingCtrl extends TableListing {
  constructor(context: ScreenContext) {
    super(context, {
      tName: 'export_template_listing',
      table: 'tmp_report_modules',
      opening: { part: ['TemplateReportModules', 'ExportTemplate'] },
      api: { model: 'TemplateReportModules', method: 'search' },
      colTools: true,
      colToolOptions: { url: `${templateRoute}/ListHeader`, urlParam: [{ index: 'trm_no' }] },
    })
  }
}
