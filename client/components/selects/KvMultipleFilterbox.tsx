import { useMemo } from 'react'
import type { FieldProps } from '../fieldProps.ts'
import { KvSelectList } from './KvSelectList.tsx'

export interface FilterboxOptions {
  data?: readonly { value: unknown; text: string }[]
  /** Most values that can be chosen; any number when absent or below 1. */
  limit?: number
  placeholder?: string
}

/** Chooses several of a few fixed values. */
export function KvMultipleFilterbox({ options = {}, ...props }: FieldProps<FilterboxOptions>) {
  const { data = [], limit, placeholder } = options
  const rows = useMemo(() => data.map(({ value, text }) => ({ id: value, text })), [data])
  return <KvSelectList {...props} options={{ data: rows, multiple: true, limit, placeholder }} />
}
