import { observer } from 'mobx-react-lite'
import { NewPasswordForm } from '../../components/publicPage/NewPasswordForm.tsx'
import { Outcome } from '../../components/publicPage/Outcome.tsx'
import { PublicPage } from '../../components/publicPage/PublicPage.tsx'
import { WideButton } from '../../components/publicPage/WideButton.tsx'
import { t } from '../../core/translations.ts'
import type ResetUserPasswordCtrl from '../../screens/shell/ResetUserPasswordCtrl.ts'

export default observer(function ResetUserPasswordView({ screen }: { screen: ResetUserPasswordCtrl }) {
  if (screen.currentTab === 1) {
    return (
      <PublicPage title={t('RESET PASSWORD LEGEND')}>
        <NewPasswordForm
          fields={screen.fields}
          labels={[t('new_reset_password'), t('confirm_reset_password'), t('RESET PASSWORD')]}
          submit={() => screen.changeUserPassword()}
        />
      </PublicPage>
    )
  }
  return (
    <PublicPage>
      <Outcome
        isGood
        title={t('Reset Password Successful')}
        texts={[t('Your password had been reset.'), t('Please use new password to login.')]}
      >
        <WideButton main onClick={() => screen.goToLogin()}>
          {t('TO LOGIN')}
        </WideButton>
      </Outcome>
    </PublicPage>
  )
})
