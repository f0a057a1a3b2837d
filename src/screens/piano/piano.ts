// The states and requests of the piano rooms. The writes need no screen, because it may close before they have ended.
import type { Api } from '../../backend/api'
import { complaintAbout } from '../../backend/Fact'
import {
  adding,
  eq,
  reading,
  textOf,
  type Condition,
  type Query,
  type Response,
  type Row,
} from '../../backend/records'
import type { Value } from '../../backend/tables'
import { findLost } from '../../backend/finding'
import { write, type Desk, type Once } from '../../backend/writes'
import type { Application, Use } from './tables'

declare module '../../backend/events' {
  interface Events {
    /** The server has accepted a decision on a piano-room application. */
    to_examine_details: { suc: string }
  }
}

/** The user, as the hub passes it to other screens. Shared, not copied, because a student's class is added later. */
export interface UserInfoObj {
  userType: string
  userNumber: string
  userName: string
  className: string
}

export const units = 'srv_tch_piano_reserve_time_unit_info'
export const unitDetails = `${units}_detail`
export const applications = 'srv_tch_piano_room_apply_money'

export const free = '空闲'
export const booked = '已预订'
export const inUse = '正在使用'
export const occupied = '已占用'
export const maintained = '维护'
export const waiting = '琴房管理员审批'
export const passed = '完成'
export const rejected = '拒绝'

export const unreachable = '服务器或网络请求异常,请稍候再试!'
export const hourTexts = Array.from({ length: 14 }, (_, index) => `${index + 8}:00-${index + 9}:00`)

export const isStudent = (user: Partial<UserInfoObj>) => Number(user.userType) === 2
export const isDecided = ({ proc_state }: Application) => proc_state === passed || proc_state === rejected
export const firstPage = (rownumber: number) => ({ pageNo: 1, rownumber })
export const within = <const Name extends string>(colName: Name, days: string[]): Condition<Name> => ({
  colName,
  ruleType: 'between',
  value: [days[0], days.at(-1)],
})

export function halvesOf(time_unit: unknown): [begin: string, end: string] {
  const [begin = '', end = ''] = textOf(time_unit).split('-')
  return [begin, end]
}

/** Sends a read. A toast reports a refusal or a missing response. */
export async function read<Found extends Row>(
  api: Api,
  query: Query<Found>,
): Promise<Response<Found> | undefined> {
  const answer = await api.select(query)
  api.mention(complaintAbout(answer, { silence: unreachable, empty: '' }))
  return answer
}

export async function applyForHour(app: Desk, use: Use) {
  const query: Query = {
    ...adding('srv_tch_piano_room_apply', [use]),
    queryMethod: 'startProc',
    proc_name: 'proc-tch-piano-room-apply',
    action_type: 'submit',
    data: use, // a process takes one row, not a list
  }
  const once: Once = {
    kind: `application for piano hour ${hourOf(use)}`,
    find: (lost) => findLost(app.api, reading(applications, keyOf(use)), lost, use),
  }
  const { isStored } = await write(app, query, { once })
  if (isStored) app.api.presentToast('提交琴房申请成功')
}

/** Resolves to the decision on an application, to "" if it is undecided, or to undefined without a response. */
export async function decidedState({ api }: Desk, proc_instance_no: unknown): Promise<Value> {
  const answer = await read(api, reading(applications, [eq('proc_instance_no', proc_instance_no)]))
  const application = answer?.data?.[0]
  return application && (isDecided(application) ? application.proc_state : '')
}

/** Returns the conditions that identify the use of an hour by a user. */
export const keyOf = (use: Use) =>
  (['pianoroom_no', 'person_no', 'today', 'use_begin'] as const).map((column) => eq(column, use[column]))
export const hourOf = (use: Use) =>
  keyOf(use)
    .map(({ value }) => textOf(value))
    .join(' ')
