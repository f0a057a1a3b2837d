// The four static texts about the app, which share one view.
import { copyrightHolder, productName } from '../../backend/deployment'
import { Screen } from '../../ui/screen/Screen'

type Style = 'text' | 'head' | 'question' | 'small' | 'warning'

export class TextPage extends Screen {
  title = ''
  lines: [Style, string][] = []
  hasLogo = false
}

export const AboutExPlainPage = textPage('功能说明', [
  [
    'text',
    `${productName}是学校的一体化智慧校园平台，面向学校管理人员、教师和学生，提供手机客户端和电脑端，把信息发布、教学管理、学生管理、校园公共服务和数据分析联为一体，让校园里的事情随时随地都能办理。`,
  ],
  [
    'text',
    '平台集成了教学管理、考勤管理、网上选课、课表查询、成绩查询、食堂扫码支付、校园商城、水电缴费、一卡通充值、学费缴纳、新生迎新、请假申请、在线报修、通知公告、通讯录和办公自动化等十六项功能，为全校师生的学习、工作和生活提供方便。',
  ],
])

export const AboutPrivacyPage = textPage('隐私说明', [
  [
    'text',
    '您使用本服务，即表示您已阅读并同意本隐私说明。我们重视您的信息安全，会采取合理的措施保护您的信息，并将其安全地存储在学校的服务器上。在法律法规和学校政策允许的范围内，我们可能向关联单位和合作伙伴披露为您提供服务所必需的信息。',
  ],
  ['warning', '涉及的相关信息包括但不限于：'],
  ['head', '1.非个人信息:'],
  ['small', '[1].设备标识和网络地址；'],
  ['small', '[2].设备的软件和固件版本；'],
  ['small', '[3].移动网络运营商；'],
  ['small', '[4].大致的地理位置；'],
  ['small', '[5].其他用于改进服务的非个人信息。'],
  ['head', '2.定位数据:'],
  [
    'small',
    '办理签到等与位置有关的业务时，我们会通过卫星定位、无线网络或移动网络获取您的位置信息，用于核对业务是否在规定的地点办理。',
  ],
  ['head', '3.个人信息'],
  [
    'small',
    '能够识别您身份的信息，包括账号、身份证号、姓名和手机号码，以及您在校期间的成绩、请假、签到等记录，用于为您办理相应的校园业务。',
  ],
])

export const AboutCopyRightPage = textPage(
  '版权信息',
  [
    ['head', productName],
    ['small', `1.本软件的著作权归${copyrightHolder}所有。`],
    ['small', '2.未经书面许可，任何单位和个人不得复制、修改或传播本软件。'],
    ['small', '3.软件中的校名和校徽归各学校所有。'],
  ],
  true,
)

export const AboutHelpPage = textPage('帮助信息', [
  ['question', '1.为什么选择图片或拍照没有反应:'],
  ['small', '请打开手机的权限管理，查看是否允许本应用使用相册和相机；如果没有允许，请开启权限后再试。'],
  ['question', '2.为什么我收不到通知:'],
  ['small', `请打开手机的通知管理，查看是否允许${productName}发送通知；如果没有允许，请开启后再试。`],
])

function textPage(title: string, lines: [Style, string][], hasLogo = false) {
  return class extends TextPage {
    override title = title
    override lines = lines
    override hasLogo = hasLogo
  }
}
