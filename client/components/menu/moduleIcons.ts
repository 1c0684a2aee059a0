import {
  IconCalculator,
  IconCashRegister,
  IconChartBar,
  IconFolder,
  type Icon,
  IconLifebuoy,
  IconPackages,
  IconReceiptDollar,
  IconRubberStamp,
  IconSettings,
  IconUsers,
} from '@tabler/icons-react'

/** Icons of the modules by route name. */
export const moduleIcons: Readonly<Record<string, Icon | undefined>> = {
  Accounting: IconCalculator,
  Approval: IconRubberStamp,
  Billing: IconReceiptDollar,
  Documents: IconFolder,
  HumanResource: IconUsers,
  Inventory: IconPackages,
  MobilePOS: IconCashRegister,
  Reports: IconChartBar,
  SetupUtilities: IconSettings,
  Support: IconLifebuoy,
}
