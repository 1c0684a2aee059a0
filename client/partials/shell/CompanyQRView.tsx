import { observer } from 'mobx-react-lite'
import { PageHeading } from '../../components/PageHeading.tsx'
import { t } from '../../core/translations.ts'
import type CompanyQRCtrl from '../../screens/shell/CompanyQRCtrl.ts'
import classes from './CompanyQRView.module.css'

export default observer(function CompanyQRView({ screen }: { screen: CompanyQRCtrl }) {
  return (
    <>
      <PageHeading title={t('CompanyQR')} />
      <figure className={classes.code}>
        <div id="compQR">{screen.picture && <img src={screen.picture} alt={t('Login code')} />}</div>
        <figcaption>{t('To login to Kestrova ERP mobile application, scan this QR code at Login page')}</figcaption>
      </figure>
    </>
  )
})
