import { observable, runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { t } from '../../core/translations.ts'
import type { FieldProps } from '../fieldProps.ts'
import { usePageScreen } from '../pageScreen.ts'
import type { ControlHandle } from './ControlHandle.ts'
import { FieldLabel } from './FieldLabel.tsx'
import styles from './KvPasswordChanger.module.css'
import { KvPassword } from './KvPassword.tsx'
import { controlId, useControl } from './useControl.ts'

/** What the field holds once something was typed; null means that the password stays. */
export interface PasswordChange {
  curPass: string
  newPass: string
  confirmPass: string
  /** The new password was repeated correctly; the current one may stand alone, to confirm another change. */
  isValid: boolean
}

const boxes = [
  { name: 'txtCurPass', key: 'curPass', label: 'Current Password', autocomplete: 'current-password' },
  { name: 'txtNewPass', key: 'newPass', label: 'New Password', autocomplete: 'new-password' },
  { name: 'txtConfirmPass', key: 'confirmPass', label: 'Confirm Password', autocomplete: 'new-password' },
] as const

const untouched = { curPass: '', newPass: '', confirmPass: '' }

/** Changes a password: the current one, the new one, and the new one again. */
export const KvPasswordChanger = observer(function KvPasswordChanger(props: FieldProps) {
  const screen = usePageScreen()
  const [texts] = useState(() => observable({ ...untouched }))
  const control = useControl(props, (value) => (value && !(value as PasswordChange).isValid ? mismatch : undefined))
  const isUnset = !control.value
  useEffect(() => {
    if (isUnset) runInAction(() => Object.assign(texts, untouched))
  }, [isUnset, texts])

  // A change is refused for the sake of the current password.
  useEffect(() => control.handle.attach(screen?.find<ControlHandle>('txtCurPass')?.element ?? null))

  const combine = () => {
    const { curPass, newPass, confirmPass } = texts
    const isTouched = Boolean(curPass || newPass || confirmPass)
    control.change(
      isTouched ? { curPass, newPass, confirmPass, isValid: Boolean(curPass) && newPass === confirmPass } : null,
    )
  }
  const needed = {
    curPass: Boolean(texts.newPass),
    newPass: Boolean(texts.confirmPass),
    confirmPass: Boolean(texts.newPass),
  }
  return (
    <div className={styles.boxes}>
      {boxes.map(({ name, key, label, autocomplete }) => (
        <div key={name}>
          <FieldLabel id={controlId(name, screen)} text={t(label)} mandatory={needed[key]} />
          <KvPassword
            name={name}
            record={texts}
            field={key}
            label={t(label)}
            mandatory={needed[key]}
            readOnly={control.readOnly}
            options={{
              autocomplete,
              ...(key === 'newPass' && { validation_type: 'newPassword' }),
              ...(key === 'confirmPass' && {
                validation_type: 'matchElement',
                matchElement: 'newPass',
                message: mismatch,
              }),
            }}
            changed={combine}
          />
        </div>
      ))}
    </div>
  )
})

const mismatch = 'Password confirmation must be the same as password'
