// Static help pages about payments through WeChat.
import { Screen } from '../../ui/screen/Screen'

export class WxXianEPage extends Screen {}

export interface GuideStep {
  title: string
  img_url: string
}

const guide = (folder: string, ...titles: string[]): GuideStep[] =>
  titles.map((title, index) => ({ title, img_url: `assets/welcome/${folder}/0${index + 1}.png` }))

const topUp = guide(
  'wecht-change',
  '第一步:点击钱包',
  '第二步:点击零钱',
  '第三步:点击充值',
  '第四步:输入金额',
)
const certificate = guide(
  'wecht-certificate',
  '第一步:点击钱包',
  '第二步:点击菜单',
  '第三步:点击支付管理',
  '第四步:点击数字证书',
  '第五步:安装证书',
  '第六步:输入身份验证',
  '第七步:启动成功',
)

/** A guide in pictures, chosen by its title. Only a school's menu can lead here. */
export class WxIntroduction extends Screen<'WxIntroduction'> {
  title = String(this.navParams.get('title') || '安装支付证书')
  list = this.title === '微信零钱充值' ? topUp : certificate
}
