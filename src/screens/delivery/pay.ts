import { searchOutline } from 'ionicons/icons'
import { desc, eq } from '../../backend/records'
import { allOf, plainDetail, plainList, text } from '../../runtime'
import { packages } from './parcels'
import StatisticsCards from './StatisticsCards.vue'
import StatisticsTable from './StatisticsTable.vue'
import WageCard from './WageCard.vue'

// A courier's deliveries and earnings. The server calculates all figures.

export const wageInfoList = plainList({
  title: '工资',
  service: 'srv_rear_mall_delivery_wages',
  columns: { user_number: text() },
  where: [({ user }) => eq('user_number', user.user_number)],
  sections: ['rows'],
  card: WageCard,
  actions: {
    filter: {
      icon: searchOutline,
      label: '筛选',
      place: 'header',
      invocation: ({ ctrl }) => (ctrl.showFilter = !ctrl.showFilter),
    },
  },
})

const analysis = 'srv_rear_mall_delivery_courier_analysis'

export const statisticalInfoList = plainDetail({
  title: '统计列表',
  noRecord: '没有数据',
  service: analysis,
  columns: { courier: text() },
  fields: [],
  where: [{ optional: ({ params }) => eq('id', params.id) }], // without it the server chooses the courier
  main: { children: { service: analysis, by: { courier: 'courier' } } },
  sections: [StatisticsTable],
})

const columns = {
  regional_attributes: text('区域属性'),
  courier_name: text('配送员姓名'),
  user_number: text('用户编号'),
  rob_user_name: text('抢单人'),
  dispatch_time: text('派单时间'),
  package_type: text('配送单类型'),
}

export const statisticalDetail = plainDetail({
  title: '统计详情',
  noRecord: '没有数据',
  service: packages,
  columns,
  fields: allOf(columns),
  where: [({ params, user }) => (params.id ? eq('id', params.id) : eq('user_number', user.user_number))],
  main: {
    orders: [desc('create_time')],
    children: { service: packages, by: { create_time: 'create_time' } },
  },
  sections: [StatisticsCards, 'fields'],
})
