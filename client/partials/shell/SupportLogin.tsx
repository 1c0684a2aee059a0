import { observer } from 'mobx-react-lite'
import { FloatingField } from '../../components/publicPage/FloatingField.tsx'
import { PublicForm } from '../../components/publicPage/PublicForm.tsx'
import { PublicPage } from '../../components/publicPage/PublicPage.tsx'
import { WideButton } from '../../components/publicPage/WideButton.tsx'
import { t } from '../../core/translations.ts'
import type SupportLoginCtrl from '../../screens/shell/SupportLoginCtrl.ts'

export default observer(function SupportLogin({ screen }: { screen: SupportLoginCtrl }) {
  const { rowData } = screen
  return (
    <PublicPage title={t('Support Login')}>
      <PublicForm submit={() => screen.enterToSupport()} retry="supportPasswd">
        <FloatingField
          label={t('Username')}
          name="supportUser"
          record={rowData}
          field="supportUser"
          autoComplete="username"
          autoFocus
        />
        <FloatingField
          label={t('Password')}
          name="supportPasswd"
          record={rowData}
          field="supportPasswd"
          type="password"
          autoComplete="current-password"
        />
        <WideButton main type="submit">
          {t('SUBMIT')}
        </WideButton>
        <WideButton onClick={() => screen.leave()}>{t('CLOSE')}</WideButton>
      </PublicForm>
    </PublicPage>
  )
})
