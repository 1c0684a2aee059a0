import { observer } from 'mobx-react-lite'
import { businessNameLength } from '../../../common/rules/usualLength.ts'
import { FloatingField } from '../../components/publicPage/FloatingField.tsx'
import { Outcome } from '../../components/publicPage/Outcome.tsx'
import { PublicForm } from '../../components/publicPage/PublicForm.tsx'
import { PublicPage } from '../../components/publicPage/PublicPage.tsx'
import { WideButton } from '../../components/publicPage/WideButton.tsx'
import { t } from '../../core/translations.ts'
import type CompanyRegistrationCtrl from '../../screens/shell/CompanyRegistrationCtrl.ts'

export default observer(function CompanyRegistrationView({ screen }: { screen: CompanyRegistrationCtrl }) {
  const { currentTab, fields } = screen
  if (currentTab === 3) {
    return (
      <PublicPage>
        <Outcome
          isGood
          title={t('Company Registration Successful')}
          texts={[t('Please check your email account for next setup step.')]}
        />
      </PublicPage>
    )
  }
  return (
    <PublicPage title={t('COMPANY REGISTRATION')}>
      <PublicForm key={currentTab} submit={() => screen.nextTab()}>
        {currentTab === 1 ? (
          <>
            <FloatingField
              label={t('Server Location')}
              name="txtRegion"
              record={fields}
              field="txtRegion"
              options={screen.regions}
              changed={(id) => screen.changeRegion(String(id))}
            />
            <FloatingField
              label={t('Business name (Legal name)')}
              name="txtCompany"
              record={fields}
              field="txtCompany"
              maxLength={businessNameLength}
              autoComplete="organization"
              capitals="words"
              autoFocus
            />
          </>
        ) : (
          <FloatingField
            label={t('E-mail address (Administrator)')}
            name="txtEmail"
            record={fields}
            field="txtEmail"
            type="email"
            autoComplete="email"
            autoFocus
          />
        )}
        <WideButton main type="submit">
          {currentTab === 1 ? t('Next') : t('Submit')}
        </WideButton>
        <WideButton onClick={() => screen.prevTab()}>{t('Back')}</WideButton>
      </PublicForm>
    </PublicPage>
  )
})
