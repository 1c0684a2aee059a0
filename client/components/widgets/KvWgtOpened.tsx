import type { RouteCounter } from '../../core/store/menuRecords.ts'
import { t } from '../../core/translations.ts'
import { KvMenu } from '../menu/KvMenu.tsx'
import { NoData, Section } from './Section.tsx'
import type { WidgetProps } from './widgetProps.ts'

/** The screens that the user opened most on this device. */
export const KvWgtOpenFrequent = ({ opened, configs }: WidgetProps) => (
  <Opened title="Open Frequent" menus={opened.frequent} orderBy="-counter" limit={configs.limit} />
)

/** The screens that the user opened last on this device. */
export const KvWgtOpenRecent = ({ opened, configs }: WidgetProps) => (
  <Opened title="Open Recent" menus={opened.recent} orderBy="recent" limit={configs.limit} />
)

interface Props {
  title: string
  menus: readonly RouteCounter[]
  orderBy: 'recent' | '-counter'
  /** Number of screens shown; all of them when absent. */
  limit: unknown
}

const Opened = ({ title, menus, orderBy, limit }: Props) => (
  <Section title={t(title)}>
    {menus.length ? (
      <KvMenu menus={menus.slice(0, Number(limit) || undefined)} orderBy={orderBy} together />
    ) : (
      <NoData text={t('No data')} />
    )}
  </Section>
)
