import type { Params } from '../../backend/stage'
import { Screen } from '../../ui/screen/Screen'

declare module '../../backend/events' {
  interface Events {
    to_goods_info_list_search: { goods_name: string }
  }
}

/** Asks for the keyword of a search. The goods lists do the search itself. */
export abstract class KeywordScreen<Name extends keyof Params = 'any screen'> extends Screen<Name> {
  goodsname = ''

  async detailshow() {
    const goods_name = this.goodsname.trim() // keyboards add a blank to a suggested word
    if (goods_name) await this.handOver({ goods_name })
  }

  protected abstract handOver(search: { goods_name: string }): Promise<void>
}

export class GoodsSearchHome extends KeywordScreen {
  protected handOver(search: { goods_name: string }) {
    return this.giveWayTo('goodsInfoNottopList', search)
  }
}

export class GoodsSearch extends KeywordScreen<'GoodsSearch'> {
  protected async handOver(search: { goods_name: string }) {
    if (this.navParams.get('arg') === 'index') return this.giveWayTo('goodsInfo', search)
    const closing = this.close()
    this.app.events.publish('to_goods_info_list_search', search)
    await closing
  }
}
