import { observer } from 'mobx-react-lite'
import { KvSearchBox } from '../../components/KvSearchBox.tsx'
import { PanelPage } from '../../components/PanelPage.tsx'
import { t } from '../../core/translations.ts'
import type OneTimePasswordServiceCenterCtrl from '../../screens/shell/OneTimePasswordServiceCenterCtrl.ts'
import classes from './OneTimePasswordServiceCenter.module.css'

export default observer(function OneTimePasswordServiceCenter({
  screen,
}: {
  screen: OneTimePasswordServiceCenterCtrl
}) {
  const { isOpen, columns, result } = screen
  if (!isOpen) return null
  return (
    <PanelPage
      title="OneTimePasswordServiceCenter"
      side={<KvSearchBox columns={columns} search={(record) => void screen.search(record)} />}
    >
      <section className={classes.result}>
        <h2>{t('Result')}</h2>
        <output data-status={result?.status}>{result?.msg}</output>
      </section>
    </PanelPage>
  )
})
