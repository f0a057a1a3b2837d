// Notices to individual users, with their attachments, and the process by which they are sent.
import { day, menu, now, userList, type Area } from '../area'
import type { Row } from '../query'
import type { School } from '../school'
import { numberOf, staff } from './accounts'

const receivers = ['T1001', 'T1002', 'S2001', 'M3001']

const noticesOfToday = (): Row[] =>
  [
    {
      title: '关于元旦放假安排的通知',
      notice_content: `<p>各部门、各班级：</p>
      <p>根据校历安排，<b>元旦放假三天</b>，放假期间图书馆照常开放。</p>
      <ul><li>离校前请关闭水电和门窗；</li><li>留校学生请到学生处登记；</li><li>值班安排见附件。</li></ul>
      <p>如有疑问，请致电 <a href="tel:01012345678">学校总值班室</a>。</p>`,
      file_url: 'F-holiday',
      is_receipt: '需要',
      user_disp: '郑洁',
      sen_time: day(0, '08:30'),
    },
    {
      title: '宿舍区停水通知',
      notice_content: '<p>因管网检修，<b>3号楼、4号楼</b>将于本周六 8:00 至 17:00 停水，请提前储水。</p>',
      user_disp: '李四',
      sen_time: day(-1, '16:20'),
    },
    {
      title: '关于开展校园消防安全检查与应急疏散演练的通知',
      notice_content: `<p>保卫处将于下周开展消防安全检查，检查内容：</p>
      <table><tr><th>时间</th><th>区域</th></tr><tr><td>周二上午</td><td>教学楼</td></tr>
      <tr><td>周三下午</td><td>宿舍区</td></tr></table><p>请签收本通知并转告本部门人员。</p>`,
      is_receipt: '需要',
      user_disp: '吴强',
      sen_time: day(-2, '09:10'),
    },
    ...earlier([
      ['校园网升级完成', '王老师', '校园网出口带宽已升级，无需更改设置。'],
      ['冬季作息时间调整', '刘芳', '自下周一起执行冬季作息时间，下午第一节课提前到 14:00。'],
      ['期末考试安排已发布', '刘芳', '请各位同学登录教务系统核对考试时间和考场。'],
      ['图书馆还书提醒', '周静', '请在放假前归还到期图书，以免影响下学期借阅。'],
      ['校园卡充值系统维护', '赵敏', '本周日 0:00 至 6:00 暂停充值服务。'],
      ['食堂新增夜宵窗口', '李四', '一食堂二楼夜宵窗口营业至 22:30。'],
      ['体育馆预约规则调整', '孙伟', '羽毛球场地可提前三天预约，每人每天限一小时。'],
      ['心理咨询中心开放时间', '周静', '工作日 14:00 至 18:00，可电话或现场预约。'],
      ['教职工体检通知', '郑洁', '请携带身份证，早晨空腹到校医院体检。'],
      ['社团招新活动', '周静', '本周五下午在中心广场举行，欢迎参加。'],
      ['停车场改造', '孙伟', '东区停车场改造期间，请将车辆停放到北区。'],
      ['助学金申请开始', '赵敏', '申请材料请于本月底前交到学生处。'],
    ]),
  ].map((notice, index) => ({ id: index + 1, is_receipt: '不需要', ...notice }))

/** Returns older notices, which everybody has read. */
function earlier(texts: string[][]): Row[] {
  return texts.map(([title, user_disp, text], index) => ({
    title,
    user_disp,
    notice_content: `<p>${text}</p>`,
    sen_time: day(-4 - 3 * index, `${9 + (index % 8)}:05`.padStart(5, '0')),
    isRead: true,
  }))
}

/** Returns a notice as it is stored after its approval. */
function asSent({ isRead: _, ...notice }: Row): Row {
  const [create_user, c_user, , department] = staff.find(([, name]) => name === notice.user_disp)!
  const sender = { create_user, c_user, dept_number: numberOf(department), create_time: notice.sen_time }
  const addressee_type = /宿舍|考试|图书馆|社团|助学金/.test(String(notice.title)) ? '学生' : '教工'
  const sending = { addressee_type, send_status: '已发送', send_automatic: '是' }
  return { ...notice, ...sender, ...sending, proc_state: '完成' }
}

const returned = (): Row => ({
  title: '关于机房断电检修的通知',
  notice_content: '<p>本周日 8:00 至 12:00 断电，请提前保存数据。</p>',
  addressee: userList(['S2001', '张三'], ['T1002', '李四']),
  addressee_type: '学生',
  is_receipt: '需要',
  ...{ create_user: 'T1001', c_user: '王老师', user_disp: '王老师', dept_number: numberOf('信息中心') },
  ...{ create_time: day(-3, '17:10'), proc_state: '待提交', send_status: '未发送', send_automatic: '是' },
})

/** Sends an approved notice to its addressees. */
export function deliver(notice: Row, { store }: School) {
  const { data } = JSON.parse(String(notice.addressee || '{"data":[]}')) as { data: Row[] }
  const rows = store.rows('srv_sys_public_receive_user')
  for (const { keyvalue } of data) {
    rows.push({
      id: `${notice.id}-${keyvalue}`,
      fk_id: notice.id,
      user_number: keyvalue,
      info_status: '未读',
    })
  }
  notice.send_status = '已发送'
  notice.sen_time ??= now()
}

export default (): Area => {
  const notices = noticesOfToday()
  return {
    tables: {
      srv_oa_pubinfo_notice_send: {
        rows: [...notices.map(asSent), returned()],
        add(notice, { user }) {
          Object.assign(notice, {
            c_user: user.user_disp,
            dept_number: user.dept_number,
            send_status: '未发送',
          })
        },
      },
      userMenuService: [
        menu('通知发送', 'noticeSendList', 'megaphone', { app_seq: 117, for: 'staff' }),
        menu('通知发送申请', 'noticeSendAdd', 'send', { app_seq: 118, for: 'staff' }),
      ],

      // One row for each notice and receiver.
      srv_sys_public_receive_user: receivers.flatMap((user_number) =>
        notices.map(({ id, isRead }) => ({ fk_id: id, user_number, info_status: isRead ? '已读' : '未读' })),
      ),

      srv_mynotice_send: ({ school, user }) => {
        const sent = new Map(
          school.store.rows('srv_oa_pubinfo_notice_send').map((row) => [String(row.id), row]),
        )
        return school.store
          .rows('srv_sys_public_receive_user')
          .filter((receiver) => receiver.user_number === user.user_number && sent.has(String(receiver.fk_id)))
          .map(({ fk_id, info_status, biz_status }) => ({
            ...sent.get(String(fk_id)),
            info_status,
            biz_status,
          }))
      },

      srv_qvfile_service: [
        {
          file_no: 'F-holiday',
          create_user: 'T1008',
          src_name: '放假值班表.txt',
          fileurl: '/notices/duty.txt',
          text: '12月30日 王老师\n12月31日 李四\n1月1日 刘芳\n',
        },
        {
          file_no: 'F-holiday',
          create_user: 'T1008',
          src_name: '离校登记表.txt',
          fileurl: '/notices/register.txt',
          text: '姓名：\n学号：\n离校时间：\n返校时间：\n',
        },
      ],
    },
    processes: {
      'proc-oa-pubinfo-notice-send': {
        title: '通知发送',
        about: 'title',
        reasons: { 待提交: '请写明受影响的楼栋' },
        steps: { 1: '部门审核' },
        onFinished: deliver,
      },
    },
    rights: { srv_oa_pubinfo_notice_send_add: (user) => user.user_type !== '2' },
  }
}
