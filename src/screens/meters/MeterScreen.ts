import { firstRow, itself, type Fact } from '../../backend/Fact'
import type { MoreOfRead, Response } from '../../backend/records'
import type { Params } from '../../backend/stage'
import { isStudent } from '../../backend/users'
import { Screen } from '../../ui/screen/Screen'
import { balanceRead, type Kind } from './kinds'
import type { Balance } from './tables'

/** The base of the meter overview and of a meter's control panel. */
export class MeterScreen<Name extends keyof Params = 'any screen'> extends Screen<Name> {
  user = this.shows(() => this.app.users.getSysUserInfo(), {
    as: itself,
    onAnswer: (user) => user?.user_number || this.api.mention('无法获取人员信息，详情请联系管理员'),
  })

  /**
   * Returns the user's meter of this kind. It is {} if there is none, which the toast `empty` reports, or if the school
   * has no server for meters.
   */
  protected meterOf(
    kind?: Kind,
    {
      empty = '',
      more,
      onAnswer,
    }: {
      empty?: string
      more?: MoreOfRead<'srv_rear_hep_electricmeter_balance_app'>
      onAnswer?: (answer?: Response) => void
    } = {},
  ): Fact<Balance> {
    const meter: Fact<Balance> = this.shows(
      async (user) => {
        const hasMeter = kind === '电表' || (kind && isStudent(user)) // the staff's water is not metered
        if (!hasMeter || !user?.user_number || !this.api.thirdUrl) return { data: [{}] }
        return this.api.post(balanceRead(kind, user, more))
      },
      {
        after: this.user,
        as: (answer) => firstRow(answer) ?? meter.value ?? {},
        tells: { silence: '', empty },
        onAnswer,
      },
    )
    return meter
  }
}
