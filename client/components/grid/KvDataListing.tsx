import { observer } from 'mobx-react-lite'
import { t } from '../../core/translations.ts'
import { type GridProps, KvGridTable } from './KvGridTable.tsx'

interface Props extends Omit<GridProps, 'title' | 'kind' | 'fills'> {
  /** Translation key of what is listed. */
  pageTitle: string
}

/** The page of a list: its title, and the grid that fills the rest of the screen. */
export const KvDataListing = observer(function KvDataListing({ pageTitle, ...grid }: Props) {
  return <KvGridTable {...grid} fills title={t(pageTitle)} kind={t('Data Listing')} />
})
