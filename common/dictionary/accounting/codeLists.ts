import { codeList } from '../codeList.ts'
import type { Table } from '../table.ts'

export const accountingLists: readonly Table[] = [
  codeList({ entity: 'ChartOfAccountLevel1', table: 'chart_of_account1', prefix: 'chrt_' }),
  codeList({ entity: 'ChartOfAccountLevel2', table: 'chart_of_account2', prefix: 'chrt_' }),
  codeList({ entity: 'ChartOfAccountLevel3', table: 'chart_of_account3', prefix: 'chrt_' }),
  codeList({ entity: 'ChartOfAccountLevel4', table: 'chart_of_account4', prefix: 'chrt_' }),
  codeList({ entity: 'ChartOfAccountLevel5', table: 'chart_of_account5', prefix: 'chrt_' }),
  codeList({ entity: 'CommissionRateGroup', table: 'commission_rate_groupmst', prefix: 'crg_' }),
  codeList({ entity: 'District', table: 'districtmst', prefix: 'dist_' }),
  codeList({ entity: 'Subdistrict', table: 'subdistrictmst', prefix: 'sd_' }),
  codeList({ entity: 'GstEffectivePeriodmst', title: 'GST Effective Period', table: 'gst_effective_periodmst', prefix: 'gep_' }),
  codeList({ entity: 'Msicitem', title: 'MSIC', table: 'msic_itemmst', prefix: 'msic_item_' }),
  codeList({ entity: 'OpenAccount', table: 'open_accountmst', prefix: 'opa_' }),
  // Its keys tell the price: 1 the list price, 2 to 7 the prices A to F.
  { ...codeList({ entity: 'PriceCategory', table: 'price_categorymst', prefix: 'pc_' }), writers: 'administrators' },
  codeList({ entity: 'Reason', table: 'reasonmst', prefix: 'reason_' }),
  codeList({ entity: 'Status', table: 'statusmst', prefix: 'stts_' }),
  codeList({ entity: 'Task', table: 'taskmst', prefix: 'task_' }),
]
