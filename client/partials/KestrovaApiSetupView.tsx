import { Stack } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { KvButton } from '../components/controls/KvButton.tsx'
import { KvField } from '../components/controls/KvField.tsx'
import { ButtonBar } from '../components/entry/ButtonBar.tsx'
import { Notice } from '../components/Notice.tsx'
import { PanelPage } from '../components/PanelPage.tsx'
import { t } from '../core/translations.ts'
import type KestrovaApiSetupCtrl from '../screens/admin/KestrovaApiSetupCtrl.ts'

export default observer(function KestrovaApiSetupView({ screen }: { screen: KestrovaApiSetupCtrl }) {
  const { columns, values, isReadOnly } = screen
  if (!columns.length) return null
  return (
    <PanelPage
      title="Report Server"
      footer={
        <ButtonBar start={<KvButton title={t('CLOSE')} press={() => screen.closeApiSetup()} />}>
          {!isReadOnly && <KvButton title={t('UPDATE')} mode="primary" press={() => void screen.onSubmit()} />}
        </ButtonBar>
      }
    >
      <Stack gap={12} maw={440}>
        {screen.isPlain && (
          <Notice
            text={t('The password is sent unencrypted. Begin the address with https:// if the server supports it.')}
          />
        )}
        {columns.map((column) => (
          <KvField key={column.id} column={column} record={values} readOnly={isReadOnly} above />
        ))}
      </Stack>
    </PanelPage>
  )
})
