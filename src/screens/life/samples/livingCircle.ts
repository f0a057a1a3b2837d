// The screens of a second design of the life circle, which so far show sample content.
import { eq, reading } from '../../../backend/records'
import { Screen } from '../../../ui/screen/Screen'
import type { Post } from '../tables'

export class LivingCircleHomePage extends Screen {
  themeList: Post[] = []
  segment = 'puppiesa'

  override ionViewDidLoad() {
    void this.loadthemeListData()
  }

  private async loadthemeListData() {
    const query = reading('srv_life_circle_theme_info', [eq('theme_type', 'theme')], {
      page: { pageNo: 1, rownumber: 10 },
    })
    const answer = await this.app.stage.whileLoading(this.api.post(query), '正在加载...')
    this.themeList = (answer?.data ?? []).map((post) => ({ ...post, children: [] }))
    for (const post of this.themeList) if (post.file_url) void this.downloadFileList(post)
  }

  private async downloadFileList(post: Post) {
    const answer = await this.api.select(
      reading('srv_qvfile_service', [eq('file_no', post.file_url)], {
        colNames: ['src_name', 'fileurl', 'file_no'],
        page: { pageNo: 1, rownumber: 3 },
      }),
    )
    post.children = answer?.data ?? []
  }
}

export class Sample extends Screen {
  allpush(screen: string) {
    return this.api.nativeOpenPage(screen)
  }
}

export {
  Sample as ClassHomePage,
  Sample as ClassListAllPage,
  Sample as LivingCircleDetailPage,
  Sample as MajorsListAllPage,
}
