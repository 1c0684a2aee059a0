/*
 * Starts the generation of leave budgets from a search box and reports the outcome. The box edits
 * screen.values, and its search button calls generate(). The result comes back in screen.notes,
 * where each non-empty list gets a titled block of messages. The grid beneath is drawn in any
 * case, from the screen's own configuration.
 */
import { observer } from 'mobx-react-lite'
import type { KeptBudget } from '../../../common/actions/approval/approvalBudget.ts'
import { KvGridTable } from '../../components/grid/KvGridTable.tsx'
import { KvRejectMessages } from '../../components/KvRejectMessages.tsx'
import { KvSearchBox } from '../../components/KvSearchBox.tsx'
import { PanelPage } from '../../components/PanelPage.tsx'
import { t } from '../../core/translations.ts'
import { momentFormat } from '../../forms/momentFormat.ts'
import type ApprovalBudgetGenerateCtrl from '../../screens/approval/ApprovalBudgetGenerateCtrl.ts'

/** Whose budgets are generated for which period, and beside it what came of it. */
export default observer(function ApprovalBudgetGenerateView({ screen }: { screen: ApprovalBudgetGenerateCtrl }) {
  // Nothing is drawn until the screen is ready, so the box never appears with half-prepared
  // columns or values.
  if (!screen.isReady) return null
  // Before the first run there are no notes, and a list may be missing from them; both cases
  // become empty lists, so the length checks below need no further guard.
  const { lowered = [], kept = [], overlapping = [], incomplete = [], beginning = [] } = screen.notes ?? {}
  // Permission "1" makes the box read-only. The promise of generate() is dropped, so its outcome
  // reaches this page through the screen's state alone.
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
      result={screen.notes}
    >
      {lowered.length > 0 && (
        <KvRejectMessages
          title="Fewer days than before, by the present leave scheme"
          messages={lowered.map((budget) => ({
            message: `${budget.emp_display_name}, ${budget.approval_display_name}`,
            date: `${budget.former} → ${budget.budget_number}`,
          }))}
        />
      )}
      {kept.length > 0 && (
        <KvRejectMessages
          title="Not generated: days set by hand, inactive, or more used than granted"
          messages={kept.map((budget) => ({
            message: `${budget.emp_display_name}, ${budget.approval_display_name}`,
            date: describeKept(budget),
          }))}
        />
      )}
      {overlapping.length > 0 && (
        <KvRejectMessages
          title="Not generated: another budget overlaps this period"
          messages={overlapping.map((budget) => ({
            message: `${budget.emp_display_name}, ${budget.approval_display_name}`,
            date: [budget.budget_start_date, budget.budget_end_date].map(showDate).join(' – '),
          }))}
        />
      )}
      {incomplete.length > 0 && (
        <KvRejectMessages
          title="Not generated: no leave scheme or date of joining"
          messages={incomplete.map((message) => ({ message, date: '' }))}
        />
      )}
      {beginning.length > 0 && (
        <KvRejectMessages
          title="Not generated: granted only later in this period"
          messages={beginning.map((grant) => ({
            message: `${grant.name}, ${grant.approval_display_name}`,
            date: showDate(grant.entitled_from),
          }))}
        />
      )}
      <KvGridTable tableConfig={screen.tableConfig} />
    </PanelPage>
  )
})

/**
 * Gives the one reason shown for a kept budget. Inactive is tested first, so an inactive budget
 * that is also overdrawn reads as inactive.
 */
function describeKept({ budget_number, budget_used, budget_flag, granted }: KeptBudget): string {
  if (!budget_flag) return t('Inactive, {{granted}} granted', { granted })
  // Strictly more: 12 used of 10 granted reads "12 used, 10 granted". With 10 used of 10 granted
  // and a budget of 15 it reads "15 by hand, 10 granted".
  const isOverdrawn = budget_used > granted
  return t(isOverdrawn ? '{{days}} used, {{granted}} granted' : '{{days}} by hand, {{granted}} granted', {
    days: isOverdrawn ? budget_used : budget_number,
    granted,
  })
}

/**
 * Takes one argument on purpose of use in map(): the index that map() adds is ignored and cannot
 * reach momentFormat.
 */
const showDate = (date: string) => momentFormat(date, 'DD/MM/YYYY')
