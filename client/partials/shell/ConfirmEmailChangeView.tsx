import { observer } from 'mobx-react-lite'
import { Outcome } from '../../components/publicPage/Outcome.tsx'
import { PublicPage } from '../../components/publicPage/PublicPage.tsx'
import { WideButton } from '../../components/publicPage/WideButton.tsx'
import { t } from '../../core/translations.ts'
import type ConfirmEmailChangeCtrl from '../../screens/shell/ConfirmEmailChangeCtrl.ts'

export default observer(function ConfirmEmailChangeView({ screen }: { screen: ConfirmEmailChangeCtrl }) {
  const { currentTab, refusal } = screen
  if (currentTab === 1)
    return <PublicPage title={t('CONFIRM EMAIL LEGEND')}>{t('Confirmation of your email change.')}</PublicPage>
  const title = currentTab === 3 ? 'E-mail Confirm Successful' : 'Error Occurred!'
  const texts = currentTab === 3 ? [] : [refusal, 'Please contact your administration.'].filter(Boolean)
  return (
    <PublicPage>
      <Outcome isGood={currentTab === 3} title={t(title)} texts={texts.map((text) => t(text))}>
        <WideButton main onClick={() => screen.goToLoginPage()}>
          {t('OK')}
        </WideButton>
      </Outcome>
    </PublicPage>
  )
})
