// Shared by the two forms of the arrival trip.

export const entranceService = 'srv_stu_new_entrance_info_app'
export const placeService = 'srv_rear_arrived_info'
export const vehicles = ['飞机', '火车', '大巴', '其他']

/** The choice that means "nothing chosen". Only the means of transport can be stored with this value. */
export const unchosen = { value: '000', disp: '请选择' }
