/*
 * Draws the lower levels of the tour sales from the blocks that the screen has loaded. Each block
 * has a head of facts, followed by groups, a table of bills, or whatever of the two it holds.
 * Facts with a path become links, which lead on to another route.
 */
import { observer } from 'mobx-react-lite'
import { PageHeading } from '../../../components/PageHeading.tsx'
import { RouteLink } from '../../../components/RouteLink.tsx'
import { t } from '../../../core/translations.ts'
import type { Fact } from '../../../screens/periodreports/reportScreen.ts'
import type TourLevelCtrl from '../../../screens/reports/TourLevelCtrl.ts'
import styles from './Tours.module.css'

/** The groups of one day, or the bills of one group, beneath the head that sums them. */
export default observer(function TourLevelView({ screen }: { screen: TourLevelCtrl }) {
  // A sticker among the route's parameters turns the heading from Detail to Transaction. While the
  // blocks are undefined neither the message nor a section appears; only an empty list says that
  // there are no records.
  return (
    <div className={styles.level}>
      <PageHeading title={t('Tour Guide Sales')} kind={t(screen.context.params.sticker ? 'Transaction' : 'Detail')} />
      {screen.blocks?.length === 0 && <p>{t('No Record(s)')}</p>}
      {screen.blocks?.map(({ head, groups, bills }, place) => (
        <section key={place}>
          <Facts facts={head} className={styles.head} />
          {groups?.map((group, index) => (
            <Facts key={index} facts={group} className={styles.group} />
          ))}
          {bills && (
            <table className={styles.bills}>
              <thead>
                <tr>
                  <th scope="col">{t('Bill')}</th>
                  <th scope="col">{t('Amount (RM)')}</th>
                </tr>
              </thead>
              <tbody>
                {bills.map(({ bill, sales }, index) => (
                  <tr key={index}>
                    <td>{String(bill)}</td>
                    <td>{String(sales)}</td>
                  </tr>
                ))}
              </tbody>
            </table>
          )}
        </section>
      ))}
    </div>
  )
})

/**
 * The label serves as the key, so labels must differ within one list of facts.
 */
const Facts = ({ facts, className }: { facts: readonly Fact[]; className?: string }) => (
  <dl className={className}>
    {facts.map(({ label, value, path }) => (
      <div key={label}>
        <dt>{label} : </dt>
        <dd>{path ? <RouteLink to={path}>{value}</RouteLink> : value}</dd>
      </div>
    ))}
  </dl>
)
