import { handdata, MenuScreen, type MenuGroup, type MenuRow } from './menu'

/** Everything that the school's menu holds for its user. */
export class MoreTabList extends MenuScreen {
  showlist: MenuGroup[] = []

  override ionViewDidLoad() {
    void this.loadCache()
  }

  private async loadCache() {
    this.showlist = handdata(await this.app.stored.rows<MenuRow>('index_menu_morelist'))
    void this.getOaMenuList()
    void this.selStuRegediterInfo()
  }

  private async getOaMenuList() {
    const answer = await this.readMenu('index_menu_morelist', {
      colNames: ['app_icon', 'app_name', 'app_url', 'sys_name'],
    })
    if (answer) this.showlist = handdata(answer.data as MenuRow[])
  }
}
