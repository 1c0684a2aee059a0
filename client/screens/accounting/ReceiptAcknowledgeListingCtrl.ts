/*
 * Adapts the generic master listing to receipts: the constructor rewrites the table options that
 * the base class has built, and fetchListing rearranges the columns and searches that the base
 * class delivers. Printing starts from a row but takes only its number, and reads the receipt
 * again before building the job.
 */
import { AccCashBook } from '../../../common/actions/accounting/accCashBook.ts'
import { readPrinterSettings } from '../../core/readPrinterSettings.ts'
import { resource } from '../../core/resource.ts'
import type { ScreenContext } from '../../core/screen.ts'
import { tryCall } from '../../core/tryCall.ts'
import { type BuildJob, generateReceipt } from '../../device/printers/generateReceipt.ts'
import { today } from '../../forms/dates.ts'
import type { Row, TableConfig } from '../../forms/tableConfig.ts'
import MasterListingCtrl from '../masterdata/MasterListingCtrl.ts'
import { acknowledgementOf } from './acknowledgementOf.ts'
import { field } from './fields.ts'

const statuses = [
  { id: 1, text: 'New' },
  { id: 2, text: 'Changed' },
  { id: 9, text: 'Cancel' },
]

/** Receipts, at first today's; a row opens its receipt or prints it again. */
export default class ReceiptAcknowledgeListingCtrl extends MasterListingCtrl {
  constructor(context: ScreenContext) {
    super(context, 'MiddleReceiptAck')
    // The export option is taken out here so that the spread below doesn't carry it on, and of the
    // old tool bar only its entry survives.
    const { toolBar, export: _, ...options } = this.tableConfig.tOptions
    this.tableConfig.tName = 'receiptAcknowledge_listing'
    this.tableConfig.tOptions = {
      ...options,
      toolBar: { entry: toolBar?.entry, search: true, searchToggle: true },
      daily: { day: 'ra_receipt_date', party: 'ra_dbcr_no' },
      rowTone: ({ ra_status }) => (ra_status === 9 ? 'error' : undefined),
      actionsBtn: {
        buttons: [
          { name: 'edit', icon: 'edit' },
          { name: 'addWidget', title: 'Print', icon: 'print', readsForm: true, action: (row) => void this.print(row) },
        ],
      },
    }
  }

  protected override async findStart(): Promise<Row> {
    return { ra_receipt_date: today() }
  }

  /** Who paid how much comes first. */
  override async fetchListing(): Promise<TableConfig> {
    const listing = await super.fetchListing()
    // Places count in the listing as the base class delivers it, and a place without a column is
    // skipped. With eight columns, 0 to 7, the order becomes 2, 3, 6, 7, 1, 4, 5, 0.
    const columns = (...places: number[]) => places.flatMap((place) => listing.tCols[place] ?? [])
    return {
      ...listing,
      tCols: [...columns(2, 3), ...listing.tCols.slice(6), ...columns(1, 4, 5, 0)],
      tSearches: [...listing.tSearches, field('ra_status', 'ra_status', 'select', { data: statuses })],
    }
  }

  async print({ ra_no }: Row): Promise<void> {
    // Nothing is read until this job is called with the form of its printer.
    const build: BuildJob = async (form) => {
      const { data } = await resource(AccCashBook).getMiddleReceiptAck({ ra_no: ra_no as number })
      return acknowledgementOf(data.rows[0]!)(form)
    }
    await tryCall(() => generateReceipt(readPrinterSettings, build))
  }
}
