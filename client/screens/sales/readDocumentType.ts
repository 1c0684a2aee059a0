import { KestrovaAPIChecking } from '../../../common/actions/sales/kestrovaAPIChecking.ts'
import { entityResource, resource } from '../../core/resource.ts'

const types = entityResource<{ bilctrl_desc: string; bilctrl_price_change: number }>('BillControl', [])

/** Finds out whether a type of document gives products their second names, and whether prices can be changed. */
export async function readDocumentType(doc: string, name: string, hasServerChecks: boolean) {
  const [{ data }, names] = await Promise.all([
    types.search({ bilctrl_doc: doc, bilctrl_name: name }),
    hasServerChecks ? resource(KestrovaAPIChecking).checkPrdtName2Insert({ doctype: name, billtype: doc }) : undefined,
  ])
  const [type] = data.rows
  return {
    description: type?.bilctrl_desc ?? '',
    isPriceLocked: Boolean(type?.bilctrl_price_change),
    hasSecondNames: names?.data.auto_insert === '1',
  }
}
