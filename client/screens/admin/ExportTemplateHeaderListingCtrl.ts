/*
 * Configures the shared table listing for the templates of the report whose trm_no is in the
 * address.
 */
import { templateRoute } from '../../../common/actions/admin/exportTemplate.ts'
import type { ScreenContext } from '../../core/screen.ts'
import { TableListing } from './TableListing.ts'

/** The templates of one report, whatever is searched among them. */
export default class ExportTemplateHeaderListingCtrl extends TableListing {
  /**
   * The number is a fixed search parameter, apart from the user's own searches. Row tools lead to
   * the entry page by the row's trh_no.
   */
  constructor(context: ScreenContext) {
    super(context, {
      tName: 'template_header_listing',
      table: 'tmp_report_header',
      opening: { part: ['TemplateReportHeader', 'ExportTemplate'], right: templateRoute, deniedTo: '/SetupUtilities' },
      api: { model: 'TemplateReportHeader', method: 'search', params: [{ trm_no: context.params.trm_no ?? '' }] },
      colTools: true,
      colToolOptions: { url: `${templateRoute}/HeaderEntry`, urlParam: [{ index: 'trh_no' }] },
    })
  }
}
