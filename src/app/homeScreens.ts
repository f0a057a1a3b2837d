// The tabs and the home tab in one module, so that the home tab loads beside the tabs and not after them.
import { IndexPage } from '../screens/home/IndexPage'
import IndexView from '../screens/home/IndexPage.vue'
import { TabsPage } from './TabsPage'
import TabsView from './TabsPage.vue'

export const tabs = { screen: TabsPage, view: TabsView }
export const homeTab = { screen: IndexPage, view: IndexView }
