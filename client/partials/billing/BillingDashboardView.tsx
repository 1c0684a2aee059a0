import { observer } from 'mobx-react-lite'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { PageHeading } from '../../components/PageHeading.tsx'
import { formatNumber } from '../../core/numbers.ts'
import { t } from '../../core/translations.ts'
import type BillingDashboardCtrl from '../../screens/admin/BillingDashboardCtrl.ts'
import classes from './billing.module.css'
import { BulletChart, HalfDonut } from './UsageCharts.tsx'

export default observer(function BillingDashboardView({ screen }: { screen: BillingDashboardCtrl }) {
  const { usages, billInfo } = screen
  const dollars = (amount: number) => (billInfo ? `$${formatNumber(amount)}` : '–')
  return (
    <>
      <PageHeading title={t('Billing Dashboard')} />
      <div className={classes.panels}>
        <section className={classes.amount} aria-label={t('Outstanding Balance')}>
          <h2>{t('Outstanding Balance')}</h2>
          <strong>{dollars(screen.outstandingAmount)}</strong>
          <KvButton title={t('Pay')} mode="primary" disabled={!screen.canPay} press={() => screen.pay()} />
          {Boolean(billInfo?.credit) && <p>{`${t('Credit for the next bills')}: ${dollars(billInfo!.credit)}`}</p>}
        </section>
        <section className={classes.amount} aria-label={t('Latest Bill')}>
          <h2>{t('Latest Bill')}</h2>
          <strong>{dollars(screen.latestBillAmount)}</strong>
          <KvButton title={t('Payment History')} press={() => screen.history()} />
        </section>
        {usages && (
          <>
            <section>
              <h2>{t('Usage Detail')}</h2>
              <BulletChart
                title={t('Users')}
                subtitle={t('No. of active users')}
                unit={t('Active User(s)')}
                free={usages.plan.maxFreeActiveUsers}
                used={usages.totalActiveUsers}
              />
              <BulletChart
                title={t('Database + Files')}
                subtitle={t('Size in GB')}
                unit="GB"
                free={usages.plan.maxFreeGB}
                used={screen.usedStorage}
              />
            </section>
            <section>
              <h2>{t('Licenses')}</h2>
              <HalfDonut free={usages.plan.maxFreeActiveUsers} used={usages.totalActiveUsers} />
            </section>
          </>
        )}
      </div>
    </>
  )
})
