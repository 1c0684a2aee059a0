import type { MenuItem } from '../../core/reduceMenus.ts'
import { t } from '../../core/translations.ts'
import { KvMenu } from '../menu/KvMenu.tsx'
import { Section } from './Section.tsx'

/** The modules that the user may open; it ends every main page. */
export const KvWgtMainMenus = ({ menuList = [] }: { menuList?: readonly MenuItem[] }) => (
  <Section title={t('Main Menus')}>
    <KvMenu menus={menuList} />
  </Section>
)
