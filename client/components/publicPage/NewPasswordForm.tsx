import { observer } from 'mobx-react-lite'
import { t } from '../../core/translations.ts'
import { FloatingField } from './FloatingField.tsx'
import { PublicForm } from './PublicForm.tsx'
import { WideButton } from './WideButton.tsx'

interface Props {
  /** Observable record of the two texts. */
  fields: { password: string; passwordConfirm: string }
  /** Labels of the two fields and title of the button, translated. */
  labels: readonly [password: string, passwordConfirm: string, button: string]
  submit: () => Promise<void>
}

const minimum = 8

/** A new password, typed twice. */
export const NewPasswordForm = observer(function NewPasswordForm({
  fields,
  labels: [password, passwordConfirm, button],
  submit,
}: Props) {
  const isShort = fields.password.length < minimum
  const isDifferent = fields.passwordConfirm !== fields.password
  return (
    <PublicForm submit={submit}>
      <FloatingField
        label={password}
        name="password"
        record={fields}
        field="password"
        type="password"
        autoComplete="new-password"
        autoFocus
        message={fields.password && isShort ? t('Password should be 8 characters minimum.') : undefined}
      />
      <FloatingField
        label={passwordConfirm}
        name="passwordConfirm"
        record={fields}
        field="passwordConfirm"
        type="password"
        autoComplete="new-password"
        message={fields.passwordConfirm && isDifferent ? t('Confirm Password incorrect.') : undefined}
      />
      <WideButton main type="submit" disabled={isShort || isDifferent}>
        {button}
      </WideButton>
    </PublicForm>
  )
})
