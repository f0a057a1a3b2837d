import { eq, readingOne } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'
import { couriers } from './parcels'

/** The work card of the signed-in courier. */
export class courierCodePage extends Screen {
  courier = this.shows(() => this.getDeliveryAccount(), {
    as: (row) => [row].filter(({ courier }) => courier),
    onAnswer: (row) => this.api.mention(row?.resultMessage),
  })

  private async getDeliveryAccount() {
    const number = await this.app.stored.get('user_number')
    const ofUser = [eq('user_number', number), eq('state', '正常')]
    return number ? this.api.post(readingOne(couriers, ofUser)) : undefined
  }
}
