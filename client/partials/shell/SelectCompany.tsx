import { observer } from 'mobx-react-lite'
import { PageHeading } from '../../components/PageHeading.tsx'
import { addressOf } from '../../core/config.ts'
import { t } from '../../core/translations.ts'
import flagIntranet from '../../images/flag-intranet.svg'
import flagMalaysia from '../../images/flag-malaysia.svg'
import flagThailand from '../../images/flag-thailand.svg'
import type SelectCompanyCtrl from '../../screens/shell/SelectCompanyCtrl.ts'
import classes from './SelectCompany.module.css'

const countries = [
  ['th', flagThailand, 'Thailand'],
  ['my', flagMalaysia, 'Malaysia'],
  ['local', flagIntranet, 'Own server'],
] as const

export default observer(function SelectCompany({ screen }: { screen: SelectCompanyCtrl }) {
  const { country, companies } = screen
  return (
    <>
      <PageHeading title={t('Select Company')} />
      <div className={classes.pictures}>
        {countries.map(([code, flag, name]) => (
          <button
            key={code}
            type="button"
            className={classes.choice}
            aria-pressed={code === country}
            onClick={() => void screen.chooseCountry(code)}
          >
            <img src={flag} alt="" width={100} height={60} />
            {t(name)}
          </button>
        ))}
      </div>
      <div className={classes.pictures}>
        {companies?.map((company) => (
          <button
            key={company.comp_custid}
            type="button"
            className={classes.choice}
            title={company.comp_name}
            aria-label={company.comp_name}
            onClick={() => void screen.chooseCompany(company)}
          >
            <img src={addressOf(company.comp_picture, screen.host)} alt="" width={200} height={200} />
          </button>
        ))}
        {companies?.length === 0 && <p>{t('Data not found')}</p>}
      </div>
    </>
  )
})
