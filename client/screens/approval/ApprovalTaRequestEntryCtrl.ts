/*
 * Supplies what the shared entry screen needs for a missed clock: the form, the starting values
 * and the approval call. The inherited methods open, check, create and reload the request, and
 * call these members when their turn comes.
 */
import { ApprovalRequest, type SeenRequest } from '../../../common/actions/approval/approvalRequest.ts'
import { fixedTypes, requestGroups } from '../../../common/rules/approvalRequests.ts'
import { noteLength } from '../../../common/rules/usualLength.ts'
import { resource, type Row } from '../../core/resource.ts'
import { t } from '../../core/translations.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import { nameZone } from '../../forms/nameZone.ts'
import { field, isoDate, ownFields } from './approvalFields.ts'
import ApprovalTransEntryCtrl from './ApprovalTransEntryCtrl.ts'

/** A request to record a clock that was missed. The service files it with the last approval. */
export default class ApprovalTaRequestEntryCtrl extends ApprovalTransEntryCtrl {
  readonly title = 'Missed clock'

  protected get fields(): ColumnDefinition[] {
    return [
      ownFields.number,
      ownFields.date,
      field('aprq_approval_check_date', 'Clock-In/Out Date', { ...isoDate, mandatory: true }),
      field('aprq_approval_check_time', nameZone(t('Clock-In/Out Time')), { type: 'time', mandatory: true }),
      field('aprq_objective', 'Description', { mandatory: true, options: { maxLength: noteLength } }),
      ownFields.applicant,
      ownFields.status,
    ]
  }

  /**
   * These values are laid over the request date and employee that the base class sets. The check
   * date equals today, so the base class hands it to followToday together with aprq_date.
   */
  protected start(today: string): Row {
    const approval_group = requestGroups.timeAttendance
    return { approval_group, aprq_approval_no: fixedTypes.timeAttendance, aprq_approval_check_date: today }
  }

  /**
   * Only the number and modification date travel, not the form's values. The inherited approve
   * shows success and reloads only when the reply's result is truthy.
   */
  protected sendApproval(appRgHeader: SeenRequest) {
    return resource(ApprovalRequest).approveTimeAttendanceRequest({ appRgHeader })
  }
}
