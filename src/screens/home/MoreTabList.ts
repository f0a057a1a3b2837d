import { handdata, MenuScreen, type MenuGroup } from './menu'

/** The user's full menu. */
export class MoreTabList extends MenuScreen {
  menu = this.menuList('index_menu_morelist', { colNames: ['app_icon', 'app_name', 'app_url', 'sys_name'] })

  get showlist(): MenuGroup[] {
    return handdata(this.menu.rows)
  }

  override async ionViewDidLoad() {
    await this.menu.showKept()
    this.load()
  }

  load() {
    void this.menu.refresh()
    void this.feePeriod.refresh()
  }
}
