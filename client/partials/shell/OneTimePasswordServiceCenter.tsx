import { observer } from 'mobx-react-lite'
import { KvSearchBox } from '../../components/KvSearchBox.tsx'
import { PageHeading } from '../../components/PageHeading.tsx'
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
    <>
      <PageHeading title={t('OneTimePasswordServiceCenter')} />
      <div className={classes.halves}>
        <KvSearchBox columns={columns} search={(record) => void screen.search(record)} />
        <section className={classes.result}>
          <h2>{t('Result')}</h2>
          <output data-status={result?.status}>{result?.msg}</output>
        </section>
      </div>
    </>
  )
})
