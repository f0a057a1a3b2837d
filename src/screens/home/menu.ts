import { asc, eq, reading, textOf, type MoreOfRead } from '../../backend/records'
import { complaintAbout } from '../../backend/Fact'
import { unlessGivenUp } from '../../backend/stage'
import type { CacheKey } from '../../backend/stored'
import type { RowOf } from '../../backend/tables'
import { isReached } from '../../backend/times'
import { KeptList } from '../../ui/lists/KeptList'
import { Screen } from '../../ui/screen/Screen'

/** An entry of the user's menu. The school decides which entries a user has. */
export type MenuRow = RowOf<'userMenuService'>

type FeePeriod = RowOf<'srv_stu_new_register_set'>

export const withoutMenu = '无菜单权限，详情请联系管理员'

/** The base of the home tab and the full menu: reads the user's menu and opens its entries. */
export abstract class MenuScreen extends Screen {
  /** The period in which fees can be paid online. */
  protected feePeriod = this.shows(() => this.api.select(reading('srv_stu_new_register_set')), {
    as: ({ data }) => data?.findLast((row) => row.state === '老生在线缴费'),
    tells: { silence: '查询报到设置异常' },
    isOnDemand: true,
  })

  async menuAllPush({ app_name, app_url }: MenuRow): Promise<void> {
    if (!app_url) return this.api.presentToast('当前菜单暂未配置连接,请联系管理员！')
    const screen = String(app_url)
    if (!['线上缴费', '老生缴费'].includes(textOf(app_name))) return this.allpush(screen)

    // Reads the period again, because the app may have been started before the school set the period of this term.
    if (feesClosed(this.feePeriod.value)) {
      const isRead = await unlessGivenUp(
        this.app.stage,
        this.feePeriod.refresh().then(() => true),
      )
      if (!isRead) return // the user has gone back instead of waiting
    }
    const reason = feesClosed(this.feePeriod.value)
    if (reason) return this.api.presentToast(reason)
    await this.api.nativeOpenPage(screen, { previousPage: this, isOpt: 0 })
  }

  allpush(name: string): Promise<void> {
    return this.api.nativeOpenPage(name, { previousPage: this })
  }

  /** Returns the list of the user's menu entries. If there are none, a toast says so. */
  protected menuList(key: CacheKey, more: MoreOfRead<'userMenuService'>) {
    const query = reading('userMenuService', [eq('if_app', '是')], {
      queryMethod: 'selectByUser',
      order: [asc('app_seq')],
      ...more,
    })
    const ask = async () => {
      const answer = await this.api.select(query)
      this.api.mention(complaintAbout(answer, { silence: '', empty: withoutMenu }))
      return answer
    }
    return new KeptList(ask, { stored: this.app.stored, key })
  }
}

/** Returns why fees can't be paid now. Undefined if they can, or if the school has set no complete period. */
export function feesClosed({ start_time, end_time }: FeePeriod = {}, now = new Date()): string | undefined {
  if (!start_time || !end_time) return undefined
  if (!isReached(start_time, now)) return '在线缴费暂未开始'
  if (isReached(end_time, now)) return '在线缴费已经结束'
}

const more: MenuRow = { app_icon: '/assets/tabimg/more.png', app_name: '更多', app_url: 'MoreTabList' }

/** Returns up to ten cells for the home tab. If there are more than nine entries, the last cell opens the full menu. */
export function gridOf(rows: MenuRow[]): MenuRow[] {
  return rows.length > 9 ? [...rows.slice(0, 9), more] : rows
}

/** The groups of the full menu, in this order. Entries of other systems are not shown. */
const groups: [ename: string, name: string][] = [
  ['ASSET', ''],
  ['OA', '协同办公'],
  ['STUDENT', '学生管理'],
  ['TEACHING', '教学教务'],
  ['FIN', '财务管理'],
  ['FINANCE', '财务管理'],
  ['HR', '人事管理'],
  ['REAR', '后勤管理'],
  ['SETTING', '系统管理'],
  ['CCP', ''],
  ['CPP', ''],
  ['CRM', ''],
  ['IDEABOX', ''],
  ['LIB', ''],
  ['LIFE', ''],
  ['mall', ''],
  ['PORTAL', ''],
  ['PROJECT', ''],
  ['TRAINING', ''],
]

export interface MenuGroup {
  ename: string
  name: string
  list: MenuRow[]
}

export function handdata(rows: MenuRow[]): MenuGroup[] {
  return groups
    .map(([ename, name]) => ({ ename, name, list: rows.filter((row) => row.sys_name === ename) }))
    .filter(({ list }) => list.length)
}
