// Data that the app reads at every start: version, menu, permissions, dictionary, number of the last gate QR code.
import { version } from '../../package.json'
import { day, menu, options, type Area } from '../area'
import { isInMenuOf } from '../menu'

const newest = {
  app_name: 'vmq',
  version_name: version,
  version_content: '修复已知问题',
  version_force_update: '否',
}

export default (): Area => ({
  tables: {
    srv_app_version_control: [
      {
        ...newest,
        version_support_system: 'Android版',
        fileurl: `/campus-${version}.apk`,
        create_time: day(-20, '10:00'),
      },
      { ...newest, version_support_system: 'iPhone版', create_time: day(-20, '10:00') },
    ],

    userMenuService: {
      rows: [menu('我的待办', 'workManageList', 'checkmarkDone', { app_seq: 1 })],
      mine: isInMenuOf,
    },

    srv_user_service: ({ school, user }) =>
      school.serviceNames
        .flatMap((name) => ['select', 'add', 'update', 'delete'].map((kind) => `${name}_${kind}`))
        .filter((service) => school.rights.get(service)?.(user) ?? true)
        .concat('') // a row without a name allows the actions without a service
        .map((name) => ({ service_interface_name: name || null })),

    srv_sys_dictionary: [
      ...options('schoolYear', schoolYears()),
      ...options('payway', { 1: '国家助学贷款', 2: '勤工助学', 3: '分期付款', 4: '其他' }),
      ...options('familyType', { 1: '城镇户口', 2: '农村户口' }),
      ...options('baseStatus', { 1: '是', 0: '否' }),
      ...options('NoFollow', { 是: '是', 否: '否' }),
    ],

    srv_qrcode_content: [{ qrcontent: 100 }],
    srv_stu_new_register_set: [
      { state: '老生在线缴费', start_time: day(-20, '08:00'), end_time: day(40, '18:00') },
    ],
  },
  anonymous: ['srv_app_version_control'],
})

/** Returns the last six school years. The current one has the number 6, which is the app's `charge_year`. */
function schoolYears(): Record<string, string> {
  const today = new Date()
  const first = today.getFullYear() - (today.getMonth() < 7 ? 6 : 5)
  const years = Array.from({ length: 6 }, (_, index) => first + index)
  return Object.fromEntries(years.map((year, index) => [index + 1, `${year}-${year + 1}`]))
}
