import { TagsInput } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { inputAttributes } from '../../forms/inputAttributes.ts'
import { ControlFrame } from '../controls/ControlFrame.tsx'
import { useControl } from '../controls/useControl.ts'
import type { FieldProps } from '../fieldProps.ts'
import { toList } from './toList.ts'

/** Other keys are attributes of the input. */
export interface TagOptions {
  /** Most tags; any number when absent. */
  limit?: number
  [attribute: string]: unknown
}

/** Free words, kept as one text joined by commas. */
export const KvTagInput = observer(function KvTagInput(props: FieldProps<TagOptions>) {
  const control = useControl(props)
  const { limit, ...attributes } = props.options ?? {}
  return (
    <ControlFrame control={control}>
      <TagsInput
        {...inputAttributes(attributes)}
        {...control.attributes}
        maxTags={limit}
        readOnly={control.readOnly}
        error={Boolean(control.message)}
        acceptValueOnBlur
        value={toList(control.value).map(String)}
        onChange={(tags) => control.change(tags.join(','))}
      />
    </ControlFrame>
  )
})
