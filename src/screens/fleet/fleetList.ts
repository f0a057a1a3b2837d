// The lists of vehicles and of drivers. The approval screen opens them as pickers: they then hide the rows that are
// already assigned, and show when each row is busy.
import { untold, type Fact } from '../../backend/Fact'
import { eq, isSameText, reading, type Response, type Row } from '../../backend/records'
import { plainList, reset, type DeclaredScreen, type Columns, type FieldOf } from '../../runtime'
import BusyNotice from './BusyNotice.vue'
import FleetRow from './FleetRow.vue'
import { axisOf, showtime, type Axis, type Bar } from './timeline'
import type { Dispatch } from './tables'

interface Declaration<Name extends string> {
  title: string
  service: string
  filters: FieldOf<Name>[]
  add: string
  detail: string
  /** The column that identifies a row in dispatches and assigned pairs. */
  key: Name
  event: 'to_carApproval_carInfo' | 'to_carApproval_deviceInfo'
  shown: { head: Name; badge: Name; second: Name; defaultImg1: string }
}

export interface FleetList extends DeclaredScreen {
  shown: Declaration<string>['shown']
  /** The time axis. Only a picker has one. */
  axis?: Axis
  /** All dispatches of the fleet during the time of the axis: one read for all rows. */
  busy: Fact<Dispatch[]>
  busyBars(row: Row): Bar[]
}

type FleetListClass = new (...args: ConstructorParameters<ReturnType<typeof plainList>>) => FleetList

export function fleetList<Name extends string>(
  it: { columns: Columns<Name> } & Declaration<NoInfer<Name>>,
): FleetListClass
export function fleetList({
  key,
  event,
  shown,
  ...it
}: { columns: Columns } & Declaration<string>): FleetListClass {
  const isAbout = (row: Row) => (other: Row) => !!row[key] && isSameText(other?.[key], row[key])

  const List = plainList({
    ...it,
    card: FleetRow,
    slots: { above: BusyNotice },
    transform: ({ rows, params }) => rows.filter((row) => !params.selectList?.some(isAbout(row))),
    callbackJs: ({ ctrl, params }) => params.selectList && (ctrl as FleetList).busy.refresh(),
    actions: {
      reset,
      onItemSelect: {
        label: '分配',
        place: 'row',
        hidden: ({ params }) => !params.selectList,
        invocation: ({ ctrl, item, params: { car_apply_no } }) => {
          ctrl.app.events.publish(event, { ...item, car_apply_no })
          return ctrl.close()
        },
      },
    },
  })

  return class extends List {
    shown = shown
    axis = this.navParams.get('selectList') ? axisOf(this.navParams.data) : undefined
    /** The busy times, which are read again with every page of the list. */
    busy = this.shows(
      async (): Promise<Response<Dispatch> | undefined> => {
        if (!this.axis) return { state: 'FAILURE', resultMessage: '无法获取申请起止时间，详情请联系管理员！' }
        const window = [eq('start_date', this.axis.show_startime), eq('end_date', this.axis.show_endtime)]
        return this.api.select(reading('srv_rear_car_send_daytime', window))
      },
      { tells: untold, isOnDemand: true },
    )

    busyBars(row: Row): Bar[] {
      return this.axis ? showtime(this.axis, this.busy.value?.filter(isAbout(row)) ?? []) : []
    }
  }
}
