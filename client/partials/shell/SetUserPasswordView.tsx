import { observer } from 'mobx-react-lite'
import { NewPasswordForm } from '../../components/publicPage/NewPasswordForm.tsx'
import { Outcome } from '../../components/publicPage/Outcome.tsx'
import { PublicPage } from '../../components/publicPage/PublicPage.tsx'
import { WideButton } from '../../components/publicPage/WideButton.tsx'
import { t } from '../../core/translations.ts'
import type { LinkFault } from '../../screens/shell/NewPasswordScreen.ts'
import type SetUserPasswordCtrl from '../../screens/shell/SetUserPasswordCtrl.ts'

/** What a refused link is told to be, and what the user can do. */
const refusals: Readonly<Record<LinkFault, readonly [title: string, text: string]>> = {
  user_auth_token_expire: ['Token Expired', 'Your activation key has been expired.'],
  user_auth_key_used: ['This link has been used already.', 'Please sign in with the password that you have set.'],
  user_auth_key_not_found: ['This link is not valid.', 'Please open the newest mail that you have received.'],
}

export default observer(function SetUserPasswordView({ screen }: { screen: SetUserPasswordCtrl }) {
  const { currentTab, fields, fault } = screen
  if (currentTab === 3) {
    return (
      <PublicPage>
        <Outcome
          isGood
          title={t('Resend Activation key Successful')}
          texts={[t('Please check your email account for new one.')]}
        />
      </PublicPage>
    )
  }
  if (fault) {
    const [title, text] = refusals[fault]
    return (
      <PublicPage>
        <Outcome isGood={false} title={t(title)} texts={[t(text)]}>
          {fault === 'user_auth_token_expire' ? (
            <WideButton main onClick={() => void screen.resendToken()}>
              {t('RESEND ACTIVATION TOKEN')}
            </WideButton>
          ) : (
            <WideButton main onClick={() => screen.goToLogin()}>
              {t('TO LOGIN')}
            </WideButton>
          )}
        </Outcome>
      </PublicPage>
    )
  }
  return (
    <PublicPage title={t('PASSWORD LEGEND')}>
      <NewPasswordForm
        fields={fields}
        labels={[t('set_password'), t('confirm_password'), t('SAVE PASSWORD')]}
        submit={() => screen.setUserPassword()}
      />
    </PublicPage>
  )
})
