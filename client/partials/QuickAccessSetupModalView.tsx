import { observer } from 'mobx-react-lite'
import { KvButton } from '../components/controls/KvButton.tsx'
import { KvField } from '../components/controls/KvField.tsx'
import { ButtonBar } from '../components/entry/ButtonBar.tsx'
import { PageHeading } from '../components/PageHeading.tsx'
import { closeModalPage } from '../core/leaving.ts'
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
        <KvButton title={t('CLOSE')} press={() => closeModalPage(screen.context.modalName!)} />
        <KvButton title={t('SAVE')} mode="primary" disabled={!tile.locationPath} press={() => screen.save()} />
      </ButtonBar>
    </>
  )
})
