import { observer } from 'mobx-react-lite'
import { PlainButton } from '../../components/PlainButton.tsx'
import { FloatingField } from '../../components/publicPage/FloatingField.tsx'
import { useSubmit } from '../../components/useSubmit.ts'
import { t } from '../../core/translations.ts'
import type AddCompanyModalCtrl from '../../screens/shell/AddCompanyModalCtrl.ts'
import classes from './DialogPage.module.css'

const names = { th: 'Thailand', my: 'Malaysia', local: 'Own server' } as const

export default observer(function AddCompanyModalView({ screen }: { screen: AddCompanyModalCtrl }) {
  const countries = screen.countries.map((id) => ({ id, text: t(names[id]) }))
  return (
    <form className={classes.page} noValidate onSubmit={useSubmit(() => screen.addCompany())}>
      <FloatingField
        label={t('Select Country')}
        name="optApiHost"
        record={screen.fields}
        field="country"
        options={countries}
      />
      <FloatingField
        label={t('Fill company id.')}
        name="compCustId"
        record={screen.fields}
        field="compCustId"
        autoFocus
      />
      <div className={classes.buttons}>
        <PlainButton onClick={() => screen.closeAddCompanyModal()}>{t('CLOSE')}</PlainButton>
        <PlainButton type="submit" main>
          {t('SUBMIT')}
        </PlainButton>
      </div>
    </form>
  )
})
