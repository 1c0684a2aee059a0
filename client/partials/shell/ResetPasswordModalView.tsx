import { observer } from 'mobx-react-lite'
import { PlainButton } from '../../components/PlainButton.tsx'
import { FloatingField } from '../../components/publicPage/FloatingField.tsx'
import { Outcome } from '../../components/publicPage/Outcome.tsx'
import { PublicForm } from '../../components/publicPage/PublicForm.tsx'
import { t } from '../../core/translations.ts'
import type ResetPasswordModalCtrl from '../../screens/shell/ResetPasswordModalCtrl.ts'
import classes from './DialogPage.module.css'

export default observer(function ResetPasswordModalView({ screen }: { screen: ResetPasswordModalCtrl }) {
  const { currentTab, fields, companies } = screen
  const close = () => screen.closePasswordResetModal()
  if (currentTab === 2) {
    return (
      <Outcome
        isGood
        title={t('Reset PasswordEmail Was Send')}
        texts={[t('Please check your Email account for reset link.')]}
      >
        <PlainButton autoFocus onClick={close}>
          {t('BACK TO LOGIN')}
        </PlainButton>
      </Outcome>
    )
  }
  return (
    <PublicForm submit={() => screen.passwordReset()}>
      <h2 className={classes.title}>{t('FILL YOUR EMAIL')}</h2>
      <FloatingField label={t('Select Company')} name="comp_id" record={fields} field="comp_id" options={companies} />
      <FloatingField
        label={t('Fill your email address.')}
        name="user_email"
        record={fields}
        field="user_email"
        type="email"
        autoComplete="email"
        autoFocus
      />
      <div className={classes.buttons}>
        <PlainButton onClick={close}>{t('CLOSES')}</PlainButton>
        <PlainButton type="submit" main>
          {t('reset_password')}
        </PlainButton>
      </div>
    </PublicForm>
  )
})
