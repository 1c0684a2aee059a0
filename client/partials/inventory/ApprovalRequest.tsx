/*
 * Shows each request in requestList with its facts and, beneath them, either its outcome or the
 * buttons to decide it. The status picks between the two: anything but REQ gets a text, while REQ
 * gets buttons, and those only if mayDecide holds. A press hands req_no to the screen and nothing
 * is changed here; as an observer, the component draws again when the screen's observable state
 * changes. While requestList is undefined neither rows nor the hint appear, so "Data not found"
 * stands only for a list that is there and empty.
 */
import { Button } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { Hint } from '../../components/Hint.tsx'
import { PageHeading } from '../../components/PageHeading.tsx'
import { onReturn } from '../../core/onReturn.ts'
import { t } from '../../core/translations.ts'
import { companyTime } from '../../device/companyTime.ts'
import type ApprovalRequestCtrl from '../../screens/sales/ApprovalRequestCtrl.ts'
import styles from './ApprovalRequest.module.css'
import { FactList } from './FactList.tsx'

/**
 * A status without an entry falls back to a general text: DNY gives "Denied", an unlisted one
 * "Action is taken!".
 */
const outcomes: Readonly<Record<string, string>> = { APV: 'Approved', DNY: 'Denied' }

/** The requests for a decision, the oldest first. */
export default observer(function ApprovalRequest({ screen }: { screen: ApprovalRequestCtrl }) {
  // What onReturn gives back goes to React as the cleanup of this effect, so the arrow must keep
  // returning it. Another screen runs the effect anew.
  useEffect(() => onReturn(() => void screen.renew()), [screen])
  return (
    <>
      <PageHeading title={t('Approval Request')} />
      <ul className={styles.requests}>
        {screen.requestList?.map(({ req_no, req_status, ...request }) => (
          <li key={req_no}>
            <FactList
              facts={[
                [`${t('Type')} :`, t(request.req_remark)],
                [`${t('From')} :`, request.user_login_name],
                [`${t('Req Date/Time')} :`, companyTime.show(request.req_start_datetime).format('YYYY-MM-DD HH:mm:ss')],
                [`${t('Desc.')} :`, <strong key="text">{request.req_desc}</strong>],
              ]}
            />
            {req_status !== 'REQ' && <p>{t(outcomes[req_status] ?? 'Action is taken!')}</p>}
            {req_status === 'REQ' && screen.mayDecide && (
              <div className={styles.buttons}>
                <Button onClick={() => void screen.approve(req_no)}>{t('Approve')}</Button>
                <Button variant="default" c="var(--kv-error)" onClick={() => void screen.deny(req_no)}>
                  {t('Deny')}
                </Button>
              </div>
            )}
          </li>
        ))}
      </ul>
      {screen.requestList?.length === 0 && <Hint text="Data not found" />}
    </>
  )
})
