import {
  type Icon,
  IconBookmark,
  IconBuildingStore,
  IconClipboardCheck,
  IconColumns,
  IconCreditCard,
  IconFileText,
  IconHeart,
  IconHome,
  IconSettings,
  IconShoppingCart,
  IconStar,
  IconWallet,
  IconWorld,
} from '@tabler/icons-react'

const icons: Readonly<Record<string, Icon | undefined>> = {
  book: IconBookmark,
  'account-balance-wallet': IconWallet,
  'assignment-tuned-in': IconClipboardCheck,
  favorite: IconHeart,
  grade: IconStar,
  language: IconWorld,
  home: IconHome,
  payment: IconCreditCard,
  settings: IconSettings,
  'shopping-cart': IconShoppingCart,
  store: IconBuildingStore,
  'view-column': IconColumns,
}

/** The icon that a tile or a menu names, e.g. "glyphicon-action-home"; a sheet of paper for any other name. */
export function NamedIcon({ name }: { name: string }) {
  const Icon = icons[name.replace('glyphicon-action-', '')] ?? IconFileText
  return <Icon size={16} stroke={1.6} aria-hidden />
}
