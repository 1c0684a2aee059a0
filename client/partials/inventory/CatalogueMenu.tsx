/*
 * Draws the screen's entries as a list of links, each leading to the path of its entry, under the
 * translated title. The path is also the React key, so no two entries may share one.
 */
import { IconChevronRight } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { Hint } from '../../components/Hint.tsx'
import { PageHeading } from '../../components/PageHeading.tsx'
import { RouteLink } from '../../components/RouteLink.tsx'
import { t } from '../../core/translations.ts'
import type CartOrderCtrl from '../../screens/sales/catalogue/CartOrderCtrl.ts'
import styles from './CatalogueMenu.module.css'

/** The attributes of products, or the values of one of them, to choose from. */
export default observer(function CatalogueMenu({ screen }: { screen: Pick<CartOrderCtrl, 'title' | 'entries'> }) {
  // Undefined entries draw neither links nor hint; only an empty array says "No Data Found".
  const { title, entries } = screen
  return (
    <>
      <PageHeading title={t(title)} />
      {entries?.length === 0 && <Hint text="No Data Found" />}
      <ul className={styles.menu}>
        {entries?.map((entry) => (
          <li key={entry.path}>
            <RouteLink to={entry.path}>
              {t(entry.title)}
              <IconChevronRight size={18} stroke={1.6} aria-hidden />
            </RouteLink>
          </li>
        ))}
      </ul>
    </>
  )
})
