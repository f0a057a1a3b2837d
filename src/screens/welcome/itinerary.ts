import { asc, eq } from '../../backend/records'
import {
  datetime,
  finder,
  input,
  plainUpdate,
  recordsOf,
  select,
  text,
  textarea,
  type Scope,
} from '../../runtime'
import { noIdentity } from './information'
import { entranceService, placeService, unchosen, vehicles } from './trip'

const columns = {
  uid: text(),
  accompanying_number: input('同行人数', { required: true }, { inputType: 'number' }),
  arrived: finder('到达地点', {
    ...recordsOf(placeService, 'arrived_place', 'arrived_place'),
    orders: [asc('arrived_no')],
  }),
  arrival_time: datetime('到达时间'),
  vehicle_type: select('交通工具', [unchosen, ...vehicles]),
  train_no: input('班次'),
  remark: textarea('备注'),
}

const ownRow = ({ user }: Scope<never>) => eq('uid', user.uid)

/** Changes the arrival trip from the menu, whatever the time window of the online welcome. */
export const newEntranceInfoUpdate = plainUpdate({
  title: '报到行程',
  service: entranceService,
  columns,
  fields: ['accompanying_number', 'arrived', 'arrival_time', 'vehicle_type', 'train_no', 'remark'],
  where: [ownRow],
  noRecord: noIdentity,
  save: '确认',
  actions: {
    updated: {
      executor: { conditionList: [ownRow], successBy: 'state' },
      then: [({ ctrl }) => ctrl.api.presentToast('设置成功!'), closepage],
    },
  },
})

function closepage({ ctrl }: Scope<never>) {
  ctrl.app.events.publish('to_update_welcome_step')
  return ctrl.close()
}
