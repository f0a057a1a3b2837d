// What the two forms of the arrival trip share.

export const entranceService = 'srv_stu_new_entrance_info_app'
export const placeService = 'srv_rear_arrived_info'
export const vehicles = ['飞机', '火车', '大巴', '其他']

/** The choice that takes another one back. As the means of transport it is even stored. */
export const unchosen = { value: '000', disp: '请选择' }
