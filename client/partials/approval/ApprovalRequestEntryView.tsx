/*
 * Shows a request in the common entry form and passes its actions through to the screen. If the
 * screen reports an obstacle, a bare form with that text takes its place.
 */
import { observer } from 'mobx-react-lite'
import { KvDataEntry } from '../../components/entry/KvDataEntry.tsx'
import { Hint } from '../../components/Hint.tsx'
import type ApprovalTransEntryCtrl from '../../screens/approval/ApprovalTransEntryCtrl.ts'

/** One request of any kind, for its requester and his approvers. */
export default observer(function ApprovalRequestEntryView({ screen }: { screen: ApprovalTransEntryCtrl }) {
  if (!screen.isReady) return null
  const { title, obstacle, approvalRequestHeader } = screen
  // No tabs, permission "1" and no actions are passed here, so the request can't be changed from
  // this form; the way back to the list remains.
  if (obstacle)
    return (
      <KvDataEntry pageTitle={title} tabDefs={[]} rowData={approvalRequestHeader} permission="1" allowBackToList>
        <Hint text={obstacle} />
      </KvDataEntry>
    )
  // A screen without cancel passes undefined instead of a function. Where it exists it is bound,
  // because a method handed over by itself would lose its "this".
  return (
    <KvDataEntry
      pageTitle={title}
      tabDefs={screen.tabDefs}
      rowData={approvalRequestHeader}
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
