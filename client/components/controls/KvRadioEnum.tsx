import type { FieldProps } from '../fieldProps.ts'
import { type RadioChoice, RadioTiles } from './RadioTiles.tsx'

/** Radio tiles without a choice of their own. The options are the list of choices. */
export const KvRadioEnum = ({
  options = [],
  ...props
}: FieldProps<readonly RadioChoice[] | Record<string, unknown>>) => (
  <RadioTiles {...props} choices={Object.values(options).filter(isChoice)} />
)

const isChoice = (option: unknown): option is RadioChoice =>
  typeof option === 'object' && option !== null && 'value' in option
