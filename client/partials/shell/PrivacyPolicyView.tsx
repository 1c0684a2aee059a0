import { observer } from 'mobx-react-lite'
import { PlainButton } from '../../components/PlainButton.tsx'
import { t } from '../../core/translations.ts'
import type PrivacyPolicyCtrl from '../../screens/shell/PrivacyPolicyCtrl.ts'
import classes from './DialogPage.module.css'

const sections = ['What we keep', 'Where it is kept', 'Camera and position', 'Who sees it', 'Your rights'] as const

export default observer(function PrivacyPolicyView({ screen }: { screen: PrivacyPolicyCtrl }) {
  return (
    <article className={classes.page}>
      {sections.map((section) => (
        <section key={section}>
          <h3 className={classes.heading}>{t(section)}</h3>
          <p className={classes.text}>{t(`${section}: text`)}</p>
        </section>
      ))}
      <div className={classes.buttons}>
        <PlainButton data-autofocus onClick={() => screen.leave()}>
          {t('Close')}
        </PlainButton>
      </div>
    </article>
  )
})
