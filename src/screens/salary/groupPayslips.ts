import { desc } from '../../backend/records'
import { after, input, note, plainDetail, plainList, recordsOf, reset, text } from '../../runtime'

// The payslips of the whole group. The reads have no condition for the user: only the server's permissions limit them.

/** In the order of the payslip. */
const columns = {
  identity_no: input('身份证号'),
  user_disp: text('姓名'),
  gz1: text('基本工资'),
  dept_name: text('部门'),
  salary_real: text('岗位工资'),
  gz38: text('专业技术职务工资'),
  gz39: text('职业技能等级工资'),
  gz3: text('学历津贴'),
  gz4: text('伙食补贴'),
  gz40: text('集龄工资'),
  gz9: text('独补'),
  gz12: text('本月全勤奖'),
  gz41: text('行车补贴'),
  gz10: text('值班、加班费（含暑假加班）'),
  gz42: text('交通补贴'),
  gz49: text('节日费'),
  gz27: text('其他项目一'),
  gz28: text('其他项目二'),
  gz29: text('其他项目三'),
  gz30: text('其他项目四'),
  gz31: text('其他项目五'),
  gz32: text('其他项目六'),
  gz46: text('其他补发'),
  gz47: text('扣款（如事病假工资、医药费、多发款项等）'),
  gz48: text('应发工资'),
  gz50: text('年终奖'),
  gz13: text('退回多扣（不计税，如上月房租、社保公积金）'),
  gz15: text('扣本月社保（个人支付部分）'),
  gz16: text('扣本月公积金（个人支付部分）'),
  gz17: text('扣本月房租'),
  gz20: text('扣本月物管费'),
  gz18: text('扣本月电费'),
  gz19: text('扣本月水费'),
  gz33: text('其他项目七'),
  gz34: text('其他项目八'),
  gz35: text('其他项目九'),
  gz36: text('其他项目十'),
  gz51: text('其他项目十一'),
  gz52: text('其他项目十二'),
  gz43: text('扣房款'),
  gz44: text('扣装修款'),
  gz53: text('年终奖扣税'),
  gz45: text('代扣税'),
  gz24: text('扣款合计'),
  gz25: text('实发合计'),
  salary_time: text('工资日期'),
  gz26: text('邮箱'),
  remark: note('备注'),
}
const family = { service: 'srv_fin_group_salary_info', columns }

export const groupSalaryInfoList = plainList({
  ...family,
  title: '集团薪资',
  detail: 'groupSalaryInfoDetail',
  orders: [desc('salary_time')],
  filters: ['identity_no'],
  actions: { reset },
  card: { head: 'user_disp', second: ['salary_time', after('实发合计:', 'gz25')] },
})

export const groupSalaryInfoDetail = plainDetail({
  ...family,
  title: '集团薪资详情',
  fields: Object.keys(columns) as (keyof typeof columns)[],
  lookups: { dept_number: recordsOf('deptService', 'dept_number', 'dept_name') },
})
