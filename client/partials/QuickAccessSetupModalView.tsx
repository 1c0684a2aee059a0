import { Button } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { KvField } from '../components/controls/KvField.tsx'
import { ButtonBar } from '../components/entry/ButtonBar.tsx'
import { PageHeading } from '../components/PageHeading.tsx'
import { modalHelper } from '../core/modals.ts'
import { t } from '../core/translations.ts'
import { defineColumn } from '../forms/defineColumn.ts'
import type QuickAccessSetupModalCtrl from '../screens/shell/QuickAccessSetupModalCtrl.ts'
import styles from './QuickAccessSetupModalView.module.css'

/** Route, name and icon of a quick-access tile. */
export default observer(function QuickAccessSetupModalView({ screen }: { screen: QuickAccessSetupModalCtrl }) {
  const { tile, routes, icons } = screen
  const choice = (id: string, title: string, placeholder: string, data: { value: string; text: string }[]) =>
    defineColumn({
      id,
      title,
      type: 'select',
      options: { placeholder, data: data.map(({ value, text }) => ({ id: value, text })) },
    })
  return (
    <>
      <PageHeading title={t('Quick Access')} />
      <div className={styles.fields}>
        <KvField
          above
          record={tile}
          column={choice('locationPath', 'Route', 'Select Route Link', routes)}
          changed={() => screen.chooseRoute()}
        />
        <KvField above record={tile} column={defineColumn({ id: 'title', title: 'Name', type: 'text' })} />
        <KvField above record={tile} column={choice('icon', 'Icon', 'Select icon', icons)} />
      </div>
      <ButtonBar isModal>
        <Button variant="default" onClick={() => modalHelper.close(screen.context.modalName)}>
          {t('CLOSE')}
        </Button>
        <Button disabled={!tile.locationPath} onClick={() => screen.save()}>
          {t('SAVE')}
        </Button>
      </ButtonBar>
    </>
  )
})
