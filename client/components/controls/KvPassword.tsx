import type { FieldProps } from '../fieldProps.ts'
import { KvTextBox, type TextBoxOptions } from './KvTextBox.tsx'

/** A password with a button that shows it. The browser doesn't fill in the user's own. */
export const KvPassword = ({ options, ...props }: FieldProps<TextBoxOptions>) => (
  <KvTextBox {...props} type="password" options={{ autocomplete: 'new-password', ...options }} />
)
