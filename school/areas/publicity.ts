// Applications for the LED screens and for news coverage, with the choices of each school's edition.
import { day, menu, options, type Area, type Ask } from '../area'
import { isStaff } from '../owners'
import type { Row } from '../query'
import type { SchoolInfo } from '../schools'
import { numberOf, staff } from './accounts'
import { departmentName } from './departments'

const events: [applicant: string, subject: string, place: string, state: string][] = [
  ['T1003', '青年教师教学竞赛', '教学楼报告厅', '部门审核'],
  ['T1006', '校园招聘会', '体育馆', '领导审批'],
  ['T1001', '智慧校园上线仪式', '行政楼会议室', '完成'],
  ['T1001', '网络安全宣传周', '图书馆前广场', '待提交'],
  ['T1001', '电子竞技友谊赛', '学生活动中心', '拒绝'],
  ['T1001', '信息化开放日', '实训楼大厅', '草稿'],
]

const editions = {
  pelmo: { tag: 'Pelmo', locations: ['南门大屏', '图书馆大厅'], coverage: ['摄影', '摄影和摄像'] },
  tavro: { tag: 'Tavro', locations: ['1', '2'], coverage: ['摄影记者', '文字记者和摄影记者'] },
  dresk: { tag: 'Dresk', locations: ['1号教学楼', '2号教学楼'], coverage: ['摄像', '摄影和摄像'] },
}

/** Returns the columns that both kinds of application share. */
function application([applicant_id, , , proc_state]: (typeof events)[number], index: number): Row {
  const [, , , dept_name, applicant_phone] = staff.find(([number]) => number === applicant_id)!
  const filed = -20 - 5 * index
  const [begin_time, end_time] = ['08:30', '17:00'].map((time) => spelt(day(filed + 26, time), index))
  return {
    applicant_id,
    apply_dept_id: numberOf(dept_name),
    dept_name,
    applicant_phone,
    begin_time,
    end_time,
    create_user: applicant_id,
    create_time: day(filed, '09:40'),
    proc_state,
  }
}

/** Changes the format of some times, as if other programs had stored these applications. */
function spelt(time: string, index: number): string {
  if (index === 1) return time.replace(/\D/g, '')
  return index === 2 ? time.replace(' ', 'T') : time
}

function fillIn(row: Row, { school }: Ask) {
  row.user_disp = school.account(row.applicant_id)?.user_disp
  row.dept_name = departmentName(school, row.apply_dept_id)
}

export default ({ edition }: SchoolInfo): Area => {
  const { tag, locations, coverage } = editions[edition]
  const showings = events.map((event, index) => ({
    ...application(event, index),
    location: locations[index % 2],
    ...(edition === 'tavro' && { type: '1' }),
    play_content: `<p><b>${event[1]}</b>即将在${event[2]}举行。</p><p>欢迎全校师生届时参加！</p>`,
    play_requirements: '红底黄字，每十分钟滚动一次',
  }))
  const shootings = events.map((event, index) => ({
    ...application(event, index),
    photography_type: coverage[index % 2],
    picture_filming_format: 'raw',
    picture_output_format: 'JPEG',
    video_output_format: 'MP4',
    active_address: event[2],
    activity_subject: event[1],
    main_activities: '<p>开幕致辞</p><p>现场活动与合影</p>',
    attend_activities: '分管副校长，各部门负责人',
  }))
  return {
    tables: {
      srv_oa_publicity_led_apply: { rows: showings, add: fillIn, people: ['create_user'] },
      srv_oa_publicity_newsgather_apply: { rows: shootings, add: fillIn },
      srv_sys_dictionary: [
        ...options('ledLocation', { 1: '校门大屏', 2: '食堂大屏', 3: '行政楼大厅' }),
        ...options('ledType', { 1: '文字', 2: '图片', 3: '视频' }),
      ],
      userMenuService: [
        menu('LED宣传申请', `ledApplyList${tag}`, 'tv', { app_seq: 152, for: 'staff' }),
        menu('宣传摄影申请', `collectingEditingApplyList${tag}`, 'camera', { app_seq: 154, for: 'staff' }),
      ],
    },
    processes: {
      'proc-oa-publicity-led-apply': {
        title: 'LED宣传申请',
        about: 'play_requirements',
        reasons: { 待提交: '请写明每天播放的时段', 拒绝: '活动还没有报学生处批准' },
      },
      'proc-oa-publicity-newsgather-apply': {
        title: '宣传摄影申请',
        about: 'activity_subject',
        reasons: { 待提交: '请写明需要拍摄的环节', 拒绝: '当天没有空闲的摄影人员' },
      },
    },
    rights: { srv_oa_publicity_led_apply_add: isStaff, srv_oa_publicity_newsgather_apply_add: isStaff },
  }
}
