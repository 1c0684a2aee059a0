import { t } from '../../core/translations.ts'
import { KvMenu } from '../menu/KvMenu.tsx'
import { NoData, Section } from './Section.tsx'
import type { WidgetProps } from './widgetProps.ts'

/** The user's favourites. */
export const KvWgtQuickAccess = ({ quickAccess }: Pick<WidgetProps, 'quickAccess'>) => (
  <Section title={t('Quick Access')}>
    {quickAccess.length ? <KvMenu menus={quickAccess} together /> : <NoData text={t('No data')} />}
  </Section>
)
