import { runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { redirect } from '../../core/router.ts'
import { isBlank } from '../../forms/checkText.ts'
import type { FieldProps } from '../fieldProps.ts'
import { type RadioChoice, RadioTiles } from './RadioTiles.tsx'

export interface RadioBoxOptions {
  data?: readonly RadioChoice[]
  options?: {
    /** Position of the choice that an empty field takes; the first when absent, -1 for none. */
    defaultIndex?: number
    /** The values are paths, and choosing one goes there. */
    linkAction?: boolean
  }
}

/** Radio tiles that start with a choice. */
export const KvRadioBox = observer(function KvRadioBox({ options = {}, ...props }: FieldProps<RadioBoxOptions>) {
  const { record, field, changed } = props
  const { data = [], options: { defaultIndex = 0, linkAction } = {} } = options
  const first = data[defaultIndex]?.value
  const isUnset = isBlank(record[field])
  useEffect(() => {
    if (isUnset && first !== undefined) runInAction(() => (record[field] = String(first)))
  }, [isUnset, first, record, field])
  const choose = (value: unknown) => {
    changed?.(value)
    if (linkAction) redirect(`/${String(value).replace(/^\//, '')}`)
  }
  return <RadioTiles {...props} choices={data} changed={choose} />
})
