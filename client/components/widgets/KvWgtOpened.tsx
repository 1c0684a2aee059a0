import { RoleControl } from '../../../common/actions/roleControl.ts'
import { HttpFailure } from '../../core/http.ts'
import { store } from '../../core/store.ts'
import type { RouteCounter } from '../../core/store/menuRecords.ts'
import { t } from '../../core/translations.ts'
import { resource } from '../../resources/resource.ts'
import { KvMenu } from '../menu/KvMenu.tsx'
import { NoData, Section } from './Section.tsx'
import { useLoaded } from './useLoaded.ts'
import type { WidgetProps } from './widgetProps.ts'

/** The screens that the user opened most on this device. */
export const KvWgtOpenFrequent = ({ configs }: WidgetProps) => (
  <Opened title="Open Frequent" read={() => store.getFrequentRoutes()} orderBy="-counter" limit={configs.limit} />
)

/** The screens that the user opened last on this device. */
export const KvWgtOpenRecent = ({ configs }: WidgetProps) => <Opened title="Open Recent" read={() => store.getRecentRoutes()} orderBy="recent" limit={configs.limit} />

interface Props {
  title: string
  read: () => Promise<RouteCounter[]>
  orderBy: 'recent' | '-counter'
  /** Number of screens shown, three at most. */
  limit: unknown
}

function Opened({ title, read, orderBy, limit }: Props) {
  const opened = useLoaded(async () => {
    const counted = (await read()).slice(0, Number(limit) || undefined)
    const granted = await Promise.all(counted.map(isGranted))
    return counted.filter((_, place) => granted[place])
  })
  return (
    <Section title={t(title)}>
      {opened?.length ? <KvMenu menus={opened} orderBy={orderBy} together /> : <NoData text={opened ? t('No data') : '\u00a0'} />}
    </Section>
  )
}

/** A screen that the user may open no longer isn't offered. Without an answer he may try. */
const isGranted = ({ locationPath }: RouteCounter): Promise<boolean> =>
  resource(RoleControl)
    .getRoute({ route_path: locationPath })
    .then(
      ({ data }) => data.length > 0,
      (failure) => !(failure instanceof HttpFailure && failure.status > 0),
    )
