// The screens of a second design of the life circle, which so far show sample content.
import { itself } from '../../../backend/Fact'
import { eq, reading } from '../../../backend/records'
import { Screen } from '../../../ui/screen/Screen'
import type { Post } from '../tables'

export class LivingCircleHomePage extends Screen {
  segment = 'puppiesa'
  themeList = this.shows(() =>
    this.api.select(
      reading('srv_life_circle_theme_info', [eq('theme_type', 'theme')], {
        page: { pageNo: 1, rownumber: 10 },
      }),
    ),
  )
  /** The pictures of each post. */
  imgList = this.shows((posts) => Promise.all(posts.map((post) => this.downloadFileList(post))), {
    after: this.themeList,
    as: itself,
  })

  private async downloadFileList({ file_url }: Post) {
    if (!file_url) return []
    const answer = await this.api.select(
      reading('srv_qvfile_service', [eq('file_no', file_url)], {
        colNames: ['src_name', 'fileurl', 'file_no'],
        page: { pageNo: 1, rownumber: 3 },
      }),
    )
    return answer?.data ?? []
  }
}

export class Sample extends Screen {}

export {
  Sample as ClassHomePage,
  Sample as ClassListAllPage,
  Sample as LivingCircleDetailPage,
  Sample as MajorsListAllPage,
}
