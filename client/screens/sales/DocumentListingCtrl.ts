import { InventSalesOrder } from '../../../common/actions/sales/inventSalesOrder.ts'
import type { ScreenContext } from '../../core/screen.ts'
import { loadParts } from '../../core/translations.ts'
import { tryCall } from '../../core/tryCall.ts'
import { nearerDay } from '../../forms/dateValue.ts'
import type { FieldOptions, GridColumn } from '../../forms/definitions.ts'
import type { Row, TableConfig } from '../../forms/tableConfig.ts'
import { resource } from '../../core/resource.ts'
import MasterListingCtrl from '../masterdata/MasterListingCtrl.ts'
import { type DocumentKey, type EntryKind, entryKinds } from './entryKinds.ts'
import { printReceipt } from './receipts/printReceipt.ts'

/** How columns differ from those of other lists. */
const shownAs: Readonly<Record<string, Partial<GridColumn>>> = {
  // Of those who share one debtor only the name on the paper tells whose document it is.
  hd_customer: { colBeside: 'hd_name1' },
  // The service decides by the status, so it is stored as a code.
  hd_idocstat_code: { colTranslate: true },
}

/** Finds stored sales documents, opens them and prints their receipts again. */
export default class DocumentListingCtrl extends MasterListingCtrl {
  static override refs = [...MasterListingCtrl.refs, 'kind']
  readonly kind: EntryKind

  constructor(context: ScreenContext) {
    const kind = entryKinds[context.member!]!
    super(context, kind.entity)
    this.kind = kind
    const print = (row: Row) => void this.onPrintClicked(row as unknown as DocumentKey)
    this.tableConfig.tName = `${kind.name}_listing`
    Object.assign(this.tableConfig.tOptions, {
      toolBar: { entry: kind.path, search: true, searchToggle: true },
      actionsBtn: {
        buttons: [
          { name: 'edit', title: 'Edit', icon: 'edit' },
          { name: 'print', title: 'Print', icon: 'print', readsForm: true, action: print },
        ],
      },
    } satisfies Partial<TableConfig['tOptions']>)
  }

  override async open(): Promise<void> {
    void loadParts('SalesDocument')
    await super.open()
  }

  /** The list opens with the first type of document. */
  protected override async findStart(): Promise<Row | undefined> {
    // Without an answer it opens with all types.
    const offered = await resource(InventSalesOrder)
      .getBillCtrlDocList({ where: this.kind.types })
      .catch(() => undefined)
    const [type] = offered?.data ?? []
    return type && { hd_type2: type.bilctrl_name }
  }

  override async fetchListing(): Promise<TableConfig> {
    const { kind } = this
    const listing = await super.fetchListing()
    const searchOptions: Readonly<Record<string, FieldOptions>> = {
      // Customers are many: none is listed before something is typed.
      hd_customer: { defaultTrigger: false },
      // An order may be for a later day.
      hd_trandate: kind.debtorFields.includes('hd_trandate') ? { ...nearerDay } : { isPast: true },
    }
    const types = {
      model: kind.model,
      modelMethod: 'getBillCtrlDocList',
      where: kind.types,
      optId: 'bilctrl_name',
      optText: ['bilctrl_desc'],
      fieldSearch: 'bilctrl_desc',
    }
    const urlParam = ['hd_transno', 'hd_type1', 'hd_type2', 'hd_customer'].map((index) => ({ index }))
    return {
      ...listing,
      tCols: listing.tCols.map((column) => ({ ...column, ...shownAs[column.colField] })),
      tSearches: [
        {
          id: 'hd_type2',
          title: 'Document Type',
          type: 'select',
          options: { ...types, placeholder: 'Select Document Type' },
        },
        ...listing.tSearches.map((field) => ({ ...field, options: { ...field.options, ...searchOptions[field.id] } })),
      ],
      tOptions: { ...listing.tOptions, colToolOptions: { url: kind.path, urlParam } },
    }
  }

  async onPrintClicked(key: DocumentKey): Promise<void> {
    const { kind } = this
    await tryCall(async () => {
      const [header, { data: lines }] = await Promise.all([kind.readHeader(key), kind.readLines(key)])
      await printReceipt({ style: kind.receipt, header, lines, width: 25 })
    })
  }
}
