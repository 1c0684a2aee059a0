import { observer } from 'mobx-react-lite'
import { t } from '../../core/translations.ts'
import styles from './KvDataListing.module.css'
import { type GridProps, KvGridTable } from './KvGridTable.tsx'

interface Props extends Omit<GridProps, 'heading'> {
  /** Translation key of what is listed. */
  pageTitle: string
}

/** The page of a list: its title, and the grid that fills the rest of the screen. */
export const KvDataListing = observer(function KvDataListing({ pageTitle, ...grid }: Props) {
  return (
    <div className={styles.listing}>
      <KvGridTable
        {...grid}
        heading={
          <h1 className={styles.title}>
            {t(pageTitle)} <small>{t('Data Listing')}</small>
          </h1>
        }
      />
    </div>
  )
})
