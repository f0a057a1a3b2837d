// The tabs and the home tab are in one module, so that they load at the same time and not one after the other.
import { IndexPage } from '../screens/home/IndexPage'
import IndexView from '../screens/home/IndexPage.vue'
import { TabsPage } from './TabsPage'
import TabsView from './TabsPage.vue'

export const tabs = { screen: TabsPage, view: TabsView }
export const homeTab = { screen: IndexPage, view: IndexView }
