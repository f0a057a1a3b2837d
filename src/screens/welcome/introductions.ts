// The school's introductions for new students.
import { firstRow, itself, type Fact } from '../../backend/Fact'
import { reading, textOf } from '../../backend/records'
import type { Params } from '../../backend/stage'
import type { Value } from '../../backend/tables'
import { createDateObject } from './majors'
import { WelcomeScreen } from './WelcomeScreen'

const majorService = 'srv_tch_bscinfo_major_info'
const one = { page: { pageNo: 1, rownumber: 1 } }

/** A text of the school, as HTML. */
export abstract class Introduction<Name extends keyof Params = 'any screen'> extends WelcomeScreen<Name> {
  abstract readonly title: string
  abstract readonly text: Fact<{ heading?: string; markup?: Value }>
  isHeadingCentred = false
}

export class CollegeIntroduction extends Introduction {
  readonly title = '学院简介'
  override isHeadingCentred = true
  private account = this.shows(() => this.app.users.loadUser(), { as: itself })
  text = this.shows(() => this.api.select(reading('srv_public_school_information_table', undefined, one)), {
    after: this.account,
    as: (answer) => {
      const school = firstRow(answer)
      return { heading: textOf(school?.school_name), markup: school?.school_description }
    },
    tells: { silence: '查询学校信息异常', empty: '系统暂无配置学校信息' },
  })
}

export class ProfessionalIntroduction extends Introduction<'ProfessionalIntroduction'> {
  readonly title = textOf(this.navParams.get('major_name'))
  text = this.shows(() => this.select(majorService, { major_name: this.title }, one), {
    as: (answer) => ({ heading: '专业介绍', markup: firstRow(answer)?.major_introduce }),
  })
}

export class EnrolmentGuide extends Introduction {
  readonly title = '入学指南'
  text = this.shows(() => this.select('srv_stu_new_register_set', { state: '新生现场报到' }), {
    as: (answer) => ({ markup: firstRow(answer)?.notes }),
  })
}

export class MajorIntroduce extends WelcomeScreen {
  departments = this.shows(
    () => this.select(majorService, { app_view: '是' }, { page: { pageNo: 1, rownumber: 200 } }),
    { as: ({ data = [] }) => createDateObject(data), tells: { silence: '查询专业信息异常' } },
  )
}
