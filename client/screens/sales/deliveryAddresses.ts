import { entityResource } from '../../core/resource.ts'
import { type DebtorTexts, joinAddress } from './entryHeader.ts'

/** Another place where a debtor takes his goods. */
export interface DeliveryAddress {
  dlto_no: number
  dlto_code: string
  dlto_name1: string
  dlto_name2: string | null
  dlto_del1: string | null
  dlto_del2: string | null
  dlto_del3: string | null
  dlto_del4: string | null
  dlto_area_no: number | null
  dlto_attention: string | null
  dlto_off_tel: string | null
  dlto_fax: string | null
}

export const deliveryAddresses = entityResource<DeliveryAddress>('DeliveryAddress', ['dlto_no'])

/** The address lines under the names that documents have for them. */
export const toAddress = ({ dlto_del1, dlto_del2, dlto_del3, dlto_del4 }: DeliveryAddress) => ({
  hd_add1: dlto_del1,
  hd_add2: dlto_del2,
  hd_add3: dlto_del3,
  hd_add4: dlto_del4,
})

/** What its user reads of where the goods go: a boat or a market stall has a name, but no street. */
export const readDelivery = (address?: DeliveryAddress): Pick<DebtorTexts, 'delivery' | 'place'> => ({
  delivery: address ? (joinAddress(toAddress(address)) ?? address.dlto_name1) : null,
  place: address?.dlto_name1 ?? null,
})

/** All that a document copies of the place that it is delivered to. */
export const toDelivery = (chosen: DeliveryAddress) => ({
  ...toAddress(chosen),
  hd_name1: chosen.dlto_name1,
  hd_name2: chosen.dlto_name2,
  hd_area: chosen.dlto_area_no,
  hd_attention: chosen.dlto_attention,
  hd_o_tel: chosen.dlto_off_tel,
  hd_o_fax: chosen.dlto_fax,
  hd_delto: chosen.dlto_no,
})
