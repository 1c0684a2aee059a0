import type { FieldProps } from '../fieldProps.ts'
import { type FilterboxOptions, KvMultipleFilterbox } from './KvMultipleFilterbox.tsx'

/** Chooses any number of fixed values. The options are the list of choices. */
export const KvSwitchbox = ({ options, ...props }: FieldProps<FilterboxOptions['data']>) => (
  <KvMultipleFilterbox {...props} options={{ data: options }} />
)
