// Pages without a sign-in don't get these by themselves.
import '@mantine/core/styles.layer.css'
import { Alert, Loader, Progress } from '@mantine/core'
import { IconAlertTriangle, IconCheck } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { KvSearchBox } from '../../components/KvSearchBox.tsx'
import { PageHeading } from '../../components/PageHeading.tsx'
import { t } from '../../core/translations.ts'
import type UpgradeDatabaseCtrl from '../../screens/admin/UpgradeDatabaseCtrl.ts'
import classes from './UpgradeDatabaseView.module.css'

const kinds = {
  begin: { word: 'Begin', end: '...', icon: undefined },
  success: { word: 'Successed', end: '.', icon: <IconCheck size={16} aria-hidden /> },
  error: { word: 'Error', end: '!', icon: <IconAlertTriangle size={16} aria-hidden /> },
}

export default observer(function UpgradeDatabaseView({ screen }: { screen: UpgradeDatabaseCtrl }) {
  const { columns, prosessing, log } = screen
  if (!columns.length) return null
  return (
    <div className={classes.console}>
      <PageHeading title={t('Upgrade Database Clients.')} />
      <fieldset disabled={prosessing}>
        <KvSearchBox columns={columns} title="BEGIN UPGRADE" search={(values) => void screen.beginUpgrate(values)} />
      </fieldset>
      {prosessing && <Progress value={screen.progress} size="lg" striped animated aria-label={t('Progress')} />}
      <div id="progressMessages" role="log">
        {log.map(({ kind, text }, place) => (
          <p key={place} data-kind={kind}>
            <b>{t(kinds[kind].word)}: </b>
            {text}
            {kinds[kind].end} {kinds[kind].icon ?? (place === log.length - 1 && <Loader size={14} />)}
          </p>
        ))}
      </div>
      <div id="progressSuccessFull">
        {screen.isComplete && (
          <Alert color="var(--kv-success)">
            <b>{t('Message')}: </b>
            {t('Upgrade Clients Database successful.')}
          </Alert>
        )}
      </div>
    </div>
  )
})
