import { observer } from 'mobx-react-lite'
import { KvDataEntry } from '../../components/entry/KvDataEntry.tsx'
import { Hint } from '../../components/Hint.tsx'
import type ApprovalTransEntryCtrl from '../../screens/approval/ApprovalTransEntryCtrl.ts'

/** One request of any kind, for its requester and his approvers. */
export default observer(function ApprovalRequestEntryView({ screen }: { screen: ApprovalTransEntryCtrl }) {
  if (!screen.isReady) return null
  if (screen.obstacle)
    return (
      <KvDataEntry pageTitle={screen.title} tabDefs={[]} rowData={screen.approvalRequestHeader} isNew allowBackToList>
        <Hint text={screen.obstacle} />
      </KvDataEntry>
    )
  return (
    <KvDataEntry
      pageTitle={screen.title}
      tabDefs={screen.tabDefs}
      rowData={screen.approvalRequestHeader}
      rejectMessages={screen.rejectMessages}
      permission={screen.permission}
      isNew={screen.isNew}
      isCrud={screen.isCreator}
      isApprove={screen.isApprove}
      isSelfApprove={screen.isSelfApprove}
      allowDelete
      allowBackToList
      create={() => screen.create()}
      delete={() => screen.delete()}
      reject={() => screen.reject()}
      approve={() => screen.approve()}
      cancel={screen.cancel?.bind(screen)}
    />
  )
})
