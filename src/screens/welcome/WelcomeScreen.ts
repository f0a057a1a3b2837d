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
import type { Params } from '../../backend/stage'
import type { RowOf, Service, Written } from '../../backend/tables'
import type { Once } from '../../backend/writes'
import { Screen } from '../../ui/screen/Screen'
import { conditionsOf } from '../../campus/welcome/welcome'
import { noIdentity } from './information'

/** For a fact that `readEach` reads. Only a missing response is a failure: a refusal may be permanent. */
export const oneOfMany = { isOnDemand: true, takesRefusal: true }

/** The base of the hand-written screens for new students, with their reads, writes and messages. */
export class WelcomeScreen<Name extends keyof Params = 'any screen'> extends Screen<Name> {
  /** Reads the rows whose columns equal these values. */
  protected select<Of extends Service>(
    service: Of,
    equal: RowOf<Of>,
    more?: MoreOfRead<Of>,
  ): Promise<Response<RowOf<Of>> | undefined> {
    return this.api.select(reading(service, conditionsOf<Of>(equal), more))
  }

  /** Reads the facts one after another, until `isWanted` turns false. Continues after a failure. */
  protected async readEach(isWanted: () => boolean, facts: Fact<unknown>[]) {
    for (const fact of facts) if (isWanted()) await fact.refresh()
  }

  /** Adds a row once. After a lost response, it is looked for by the columns of `mark`. */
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
   * Returns whether the school has a row for the student with one of these keys. Without a row, a change stores nothing,
   * although the server may answer "SUCCESS". Only called if the form has found no row: it may have been created since.
   */
  protected async hasRow<Of extends Service>(service: Of, ...keys: RowOf<Of>[]): Promise<boolean> {
    for (const key of keys) {
      const stored = await this.select(service, key)
      if (!isAnswered(stored) || firstRow(stored)) return true
    }
    this.api.presentToast(noIdentity)
    return false
  }

  /** Sends a write. Resolves to true after "SUCCESS". Otherwise the user was told the reason. */
  protected async store(query: Query, once?: Once): Promise<boolean> {
    const { isStored, answer } = await this.write(query, { once })
    if (!answer) this.app.events.publish('to_update_welcome_step') // the user is told to check whether it was stored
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
