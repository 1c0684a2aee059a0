/*
 * Wraps a select so that its search replaces the offered towns, while the caller's other props
 * pass through.
 */
import { useState } from 'react'
import type { FieldProps } from '../../components/fieldProps.ts'
import { KvSelect } from '../../components/selects/KvSelect.tsx'

const towns = ['Bangkok', 'Chiang Mai', 'Ipoh', 'Kuala Lumpur', 'Kuantan'].map((text) => ({ value: text, text }))

/** A plain select with both its buttons; the search gives it other values. */
export function SearchedSelect(props: FieldProps) {
  const [data, setData] = useState(towns)
  // Filters the full list, not the one shown, so a later search can widen again: "ku" leaves Kuala
  // Lumpur and Kuantan.
  const search = (typed: unknown) =>
    setData(towns.filter(({ text }) => text.toLowerCase().includes(String(typed).toLowerCase())))
  const adding = { spanAdd: true, modalId: 'CityModalEntry', modalHref: 'core/CityModalEntryView' }
  return <KvSelect {...props} options={{ data, spanSearch: true, search, ...adding }} />
}
