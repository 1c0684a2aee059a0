import { IconHelpCircle, IconQrcode } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { FloatingField } from '../../components/publicPage/FloatingField.tsx'
import { PublicForm } from '../../components/publicPage/PublicForm.tsx'
import { PublicPage } from '../../components/publicPage/PublicPage.tsx'
import { WideButton } from '../../components/publicPage/WideButton.tsx'
import { config } from '../../core/config.ts'
import { t } from '../../core/translations.ts'
import flagIntranet from '../../images/flag-intranet.svg'
import flagMalaysia from '../../images/flag-malaysia.svg'
import flagThailand from '../../images/flag-thailand.svg'
import type LoginCtrl from '../../screens/shell/LoginCtrl.ts'
import classes from './LoginView.module.css'
import { showLoginTour } from './loginTour.ts'

const flags = {
  my: [flagMalaysia, 'Malaysia'],
  th: [flagThailand, 'Thailand'],
  intranet: [flagIntranet, 'Own server'],
} as const

const keepsClocks =
  'Clocks that only this device holds: {{count}}. Please sign in and open "Time Clock Station" here to send them.'
const noCompany = 'No company is known on this device yet. Please add it by the company id in your mail.'

export default observer(function LoginView({ screen }: { screen: LoginCtrl }) {
  const { user, companies, missing, isReady, isBusy, showScanButton } = screen
  const [flag, nation] = flags[screen.nation]
  const messageOf = (field: keyof typeof user, text = 'Please fill in this field.') =>
    missing.includes(field) && !user[field] ? t(text) : undefined
  return (
    <PublicPage
      title={t('USER AUTHENTICATION')}
      tools={
        <>
          <img src={flag} alt={t(nation)} title={t(nation)} className={classes.flag} />
          <button
            type="button"
            className={classes.help}
            title={t('Help')}
            aria-label={t('Help')}
            onClick={() => void showLoginTour(showScanButton)}
          >
            <IconHelpCircle size={22} stroke={1.6} />
          </button>
        </>
      }
      links={
        <button type="button" className={classes.link} onClick={() => screen.openPrivacyModal()}>
          {t('Privacy policy')}
        </button>
      }
      versionTapped={() => screen.hitDevCount()}
      address={screen.devMode && <span>{config.apiHost}</span>}
    >
      {isReady && (
        <PublicForm submit={() => screen.login()} retry="inputPassword">
          <FloatingField
            label={t('Select Company')}
            name="cboCompanies"
            record={user}
            field="company"
            options={companies}
            changed={() => screen.pickCompany()}
            message={messageOf('company', companies.length ? undefined : noCompany)}
          />
          <div className={classes.links}>
            <button type="button" className={classes.link} onClick={() => screen.openAddCompanyModal()}>
              {t('Add company')}
            </button>
            <button type="button" className={classes.link} onClick={() => screen.cleanUpCompanySelection()}>
              {t('Clean up company selection')}
            </button>
          </div>
          <FloatingField
            label={t('USERNAME')}
            name="inputUsername"
            record={user}
            field="username"
            autoComplete="username"
            autoFocus
            message={messageOf('username')}
          />
          <FloatingField
            label={t('PASSWORD')}
            name="inputPassword"
            record={user}
            field="password"
            type="password"
            autoComplete="current-password"
            message={messageOf('password')}
          />
          <button type="button" className={classes.link} onClick={() => screen.openPasswordResetModal()}>
            {t('Forget password? click')}
          </button>
          {showScanButton && (
            <WideButton data-tour="scan" onClick={() => void screen.scanQR()}>
              <IconQrcode size={20} stroke={1.6} aria-hidden /> {t('SCAN QR')}
            </WideButton>
          )}
          <WideButton main type="submit" aria-disabled={isBusy}>
            {t('SIGN IN')}
          </WideButton>
          {screen.keptClocks > 0 && <p className={classes.kept}>{t(keepsClocks, { count: screen.keptClocks })}</p>}
        </PublicForm>
      )}
    </PublicPage>
  )
})
