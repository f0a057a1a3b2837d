import { markOf } from '../../backend/attempts'
import { findStored } from '../../backend/finding'
import { firstRow, type Fact } from '../../backend/Fact'
import {
  adding,
  changing,
  isAnswered,
  reading,
  type MoreOfRead,
  type Query,
  type Response,
  type Row,
} from '../../backend/records'
import type { RowOf, Service, Written } from '../../backend/tables'
import type { Once } from '../../backend/writes'
import { Screen } from '../../ui/screen/Screen'
import { conditionsOf } from '../../campus/welcome/welcome'
import { noIdentity } from './information'
import type { Entrance } from './tables'
import { entranceService } from './trip'

/** For a fact that `readEach` asks. Only a lost answer is worth a retry: a refusal may last. */
export const oneOfMany = { isOnDemand: true, takesRefusal: true }

/** How the hand-written screens of the welcome read and write, and what they say about it. */
export class WelcomeScreen extends Screen {
  /** Reads the rows whose columns equal these values. */
  protected select<Of extends Service>(
    service: Of,
    equal: RowOf<Of>,
    more?: MoreOfRead<Of>,
  ): Promise<Response<RowOf<Of>> | undefined> {
    return this.api.select(reading(service, conditionsOf<Of>(equal), more))
  }

  /** Reads one after the other, until `isWanted` turns false. None that fails stops the rest. */
  protected async readEach(isWanted: () => boolean, facts: Fact<unknown>[]) {
    for (const fact of facts) if (isWanted()) await fact.refresh()
  }

  /** Adds a row, once: after a lost answer it is looked for by the columns of `mark`. */
  protected add<Of extends Service, Data extends Row>(
    serviceName: Of,
    row: Written<Of, Data>,
    mark: RowOf<Of>,
  ) {
    return this.store(adding(serviceName, [row]), {
      what: `${serviceName} ${markOf(mark)}`,
      find: () => findStored(this.api, reading(serviceName, conditionsOf<Of>(mark))),
    })
  }

  protected update<Of extends Service, Data extends Row>(
    serviceName: Of,
    key: RowOf<Of>,
    changes: Written<Of, Data>,
  ) {
    return this.store(changing(serviceName, conditionsOf<Of>(key), changes))
  }

  /**
   * Where the school has made no row for the student, a change reaches none, and may be answered "SUCCESS". Only a form
   * that found none asks: the row may have been made since.
   */
  protected async hasEntrance(key: Entrance): Promise<boolean> {
    const stored = await this.select(entranceService, key)
    if (!isAnswered(stored) || firstRow(stored)) return true
    this.api.presentToast(noIdentity)
    return false
  }

  /** True after "SUCCESS"; anything else has been told to the user. */
  protected async store(query: Query, once?: Once): Promise<boolean> {
    const { isStored, answer } = await this.write(query, { once })
    if (!answer) this.app.events.publish('to_update_welcome_step') // he is told to look whether it has arrived
    return isStored
  }

  protected whileWriting(work: Promise<boolean>, text: string) {
    return this.whileSending(this.app.stage.whileLoading(work, text))
  }

  /** Leaves a step that was saved; the hub below loads again. */
  protected finishStep(message: string) {
    this.api.presentToast(message)
    this.app.events.publish('to_update_welcome_step')
    return this.close()
  }
}
