import { Button } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { KvField } from '../components/controls/KvField.tsx'
import { ButtonBar } from '../components/entry/ButtonBar.tsx'
import { t } from '../core/translations.ts'
import type ApprovalRejectCtrl from '../screens/approval/ApprovalRejectCtrl.ts'

/** Why a request is rejected. */
export default observer(function ApprovalRejectModalView({ screen }: { screen: ApprovalRejectCtrl }) {
  const { column, record } = screen
  const close = (
    <Button variant="default" onClick={() => screen.closeModal()}>
      {t('CLOSE')}
    </Button>
  )
  return (
    <>
      <KvField above column={column} record={record} />
      <ButtonBar isModal start={close}>
        <Button color="red" onClick={() => void screen.reject()}>
          {t('REJECT')}
        </Button>
      </ButtonBar>
    </>
  )
})
