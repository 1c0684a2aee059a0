import { observer } from 'mobx-react-lite'
import { KvGridTable } from '../../components/grid/KvGridTable.tsx'
import { KvSearchBox } from '../../components/KvSearchBox.tsx'
import { PageHeading } from '../../components/PageHeading.tsx'
import { t } from '../../core/translations.ts'
import type ApprovalBudgetGenerateCtrl from '../../screens/approval/ApprovalBudgetGenerateCtrl.ts'
import styles from './ApprovalBudgetGenerateView.module.css'

/** Whose budgets are generated for which period, and beside it what came of it. */
export default observer(function ApprovalBudgetGenerateView({ screen }: { screen: ApprovalBudgetGenerateCtrl }) {
  if (!screen.isReady) return null
  return (
    <>
      <PageHeading title={t('ApprovalBudgetGenerate')} />
      <div className={styles.page}>
        <KvSearchBox
          columns={screen.columns}
          values={screen.values}
          title="GENERATE"
          search={() => void screen.generate()}
        />
        <KvGridTable tableConfig={screen.tableConfig} />
      </div>
    </>
  )
})
