// What the app asks for at every start: version, menu, permissions, dictionary, gate number.
import { day, options, type Area } from '../area'

const newest = {
  app_name: 'vmq',
  version_name: '1.4.5',
  version_content: '修复已知问题',
  version_force_update: '否',
}

export default (): Area => ({
  tables: {
    srv_app_version_control: [
      {
        ...newest,
        version_support_system: 'Android版',
        fileurl: '/campus-1.4.5.apk',
        create_time: day(-20, '10:00'),
      },
      { ...newest, version_support_system: 'iPhone版', create_time: day(-20, '10:00') },
    ],

    userMenuService: {
      rows: [],
      mine: (row, user) => !row.user_type || row.user_type === user.user_type,
    },

    srv_user_service: ({ school, user }) =>
      school.serviceNames
        .flatMap((name) => ['select', 'add', 'update', 'delete'].map((kind) => `${name}_${kind}`))
        .filter((service) => school.rights.get(service)?.(user) ?? true)
        .map((service_interface_name) => ({ service_interface_name }) as Record<string, unknown>)
        .concat({ service_interface_name: null }), // the right to whatever names no service

    srv_sys_dictionary: [
      ...options('payway', { 1: '微信', 2: '支付宝', 3: '现金', 4: '银行卡' }),
      ...options('baseStatus', { 0: '停用', 1: '启用' }),
    ],

    srv_qrcode_content: [{ qrcontent: 100 }],
  },
  anonymous: ['srv_app_version_control'],
})
