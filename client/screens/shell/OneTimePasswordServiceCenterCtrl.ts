import { ExtendedOneTimePwd } from '../../../common/actions/access/user.ts'
import { notyHelper } from '../../core/notices.ts'
import { openScreen } from '../../core/openScreen.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import { check, noRules } from '../../forms/validation.ts'
import { resource } from '../../core/resource.ts'

const rules = { ...noRules(), require: ['employee'] }

/** Shows whoever helps an employee the one-time password that was sent to him. */
export default class OneTimePasswordServiceCenterCtrl extends Screen {
  static refs = ['columns', 'result']
  isOpen = false
  result: { status: 'primary' | 'warning' | 'danger'; msg: string } | undefined = undefined
  columns: ColumnDefinition[] = [
    {
      id: 'employee',
      title: 'Employee',
      type: 'select',
      options: {
        placeholder: 'Select Employee',
        allowClear: true,
        model: 'Employee',
        modelMethod: 'getSelectOptions',
        optId: 'emp_id',
        optText: '{{emp_code}} : {{emp_firstname}} {{emp_lastname}}',
        sorting: { column: 'emp_firstname', direction: 'ASC' },
        where: { emp_active: 1, emp_sys_delete_flag: 0 },
      },
    },
  ]

  override async open(): Promise<void> {
    this.isOpen = Boolean(await openScreen(this, { part: 'OneTimePwd' }))
  }

  async search(record: Record<string, unknown>): Promise<void> {
    if (!check(record, rules)) return
    try {
      const { data } = await whileLoading(() =>
        resource(ExtendedOneTimePwd).findOtpByEmployee({ employee: Number(record.employee) }),
      )
      if (!data) this.result = { status: 'danger', msg: t('OTP NOT FOUND') }
      else if (!data.otp_pwd || Date.now() > Date.parse(data.otp_expire_date))
        this.result = { status: 'warning', msg: t('OTP is expired') }
      else this.result = { status: 'primary', msg: data.otp_pwd }
    } catch (failure) {
      notyHelper.displayError(failure, t)
    }
  }
}
