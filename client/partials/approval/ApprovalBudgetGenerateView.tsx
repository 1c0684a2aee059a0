import { observer } from 'mobx-react-lite'
import { KvGridTable } from '../../components/grid/KvGridTable.tsx'
import { KvSearchBox } from '../../components/KvSearchBox.tsx'
import { PanelPage } from '../../components/PanelPage.tsx'
import type ApprovalBudgetGenerateCtrl from '../../screens/approval/ApprovalBudgetGenerateCtrl.ts'

/** Whose budgets are generated for which period, and beside it what came of it. */
export default observer(function ApprovalBudgetGenerateView({ screen }: { screen: ApprovalBudgetGenerateCtrl }) {
  if (!screen.isReady) return null
  return (
    <PanelPage
      title="ApprovalBudgetGenerate"
      side={
        <KvSearchBox
          columns={screen.columns}
          values={screen.values}
          title="GENERATE"
          readOnly={screen.permission === '1'}
          search={() => void screen.generate()}
        />
      }
    >
      <KvGridTable tableConfig={screen.tableConfig} />
    </PanelPage>
  )
})
