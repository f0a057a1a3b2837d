// What the school tells new students about itself. Each screen reads once, and uses rows whatever the `state`.
import { isAnswered, reading, textOf, type Response, type Row } from '../../backend/records'
import { createDateObject, type Department } from './majors'
import { WelcomeScreen } from './WelcomeScreen'

const majorService = 'srv_tch_bscinfo_major_info'
const firstRow = { page: { pageNo: 1, rownumber: 1 } }

/** A screen that is one read, which can be tried again. Not `showOnceRead`: these show no loading panel. */
abstract class OneRead extends WelcomeScreen {
  hasFailed = false

  override ionViewDidLoad() {
    void this.load()
  }

  load() {
    this.hasFailed = false
    return this.getNnouncementListData()
  }

  protected abstract getNnouncementListData(): Promise<void>

  protected async read<Found extends Row>(request: Promise<Response<Found> | undefined>) {
    const answer = await this.latest('load', request)
    this.hasFailed = !isAnswered(answer)
    return answer
  }
}

/** A text of the school, in markup. */
export abstract class Introduction extends OneRead {
  title = ''
  heading = ''
  isHeadingCentred = false
  markup = ''
}

export class CollegeIntroduction extends Introduction {
  override title = '学院简介'
  override isHeadingCentred = true

  protected async getNnouncementListData() {
    this.hasFailed = !(await this.latest('load', this.app.users.loadUser()))
    if (this.hasFailed) return
    const query = reading('srv_public_school_information_table', undefined, firstRow)
    const answer = await this.read(this.api.post(query))
    if (!answer) return this.api.mention('查询学校信息异常')
    if (!answer.data) return this.api.mention(answer.resultMessage)
    const [school] = answer.data
    if (!school) return this.api.mention('系统暂无配置学校信息')
    this.heading = textOf(school.school_name)
    this.markup = textOf(school.school_description)
  }
}

export class ProfessionalIntroduction extends Introduction {
  override heading = '专业介绍'

  protected async getNnouncementListData() {
    const request = this.select(majorService, { major_name: this.navParams.get('major_name') }, firstRow)
    const answer = await this.read(request)
    const major = answer?.data?.[0]
    this.title = textOf(major?.major_name)
    this.markup = textOf(major?.major_introduce)
  }
}

export class EnrolmentGuide extends Introduction {
  override title = '入学指南'

  protected async getNnouncementListData() {
    const request = this.select('srv_stu_new_register_set', { state: '新生现场报到' })
    const answer = await this.read(request)
    this.markup = textOf(answer?.data?.[0]?.notes)
  }
}

export class MajorIntroduce extends OneRead {
  showDetail: Department[] = []

  openMajor(major_name?: string) {
    return this.api.nativeOpenPage('ProfessionalIntroduction', { major_name })
  }

  protected async getNnouncementListData() {
    const request = this.select(majorService, { app_view: '是' }, { page: { pageNo: 1, rownumber: 200 } })
    const answer = await this.read(request)
    if (!answer) return this.api.mention('查询专业信息异常')
    if (!answer.data?.length) return this.api.mention(answer.resultMessage)
    this.showDetail = createDateObject(answer.data)
  }
}
