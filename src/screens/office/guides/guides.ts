import { firstRow } from '../../../backend/Fact'
import { desc, eq, reading, textOf, type Response } from '../../../backend/records'
import { PagedList } from '../../../ui/lists/PagedList'
import { Screen } from '../../../ui/screen/Screen'
import type { Category, Guide } from '../tables'

// The office guide: its categories, the guides of one, and one guide.

const service = 'srv_oa_pubinfo_office_guide_info'

export class officeGuideType extends Screen {
  types = this.shows(() => this.api.select(reading(`${service}_count`)))

  locadData(category: Category) {
    return this.api.nativeOpenPage('officeGuideQueryList', { ...category })
  }
}

export class officeGuideQueryList extends Screen<'officeGuideQueryList'> {
  typeName = textOf(this.navParams.get('info_category'))
  list = new PagedList<Guide>((pageNo) => this.getOfficeListData(pageNo))

  override ionViewDidLoad() {
    void this.list.refresh()
  }

  private async getOfficeListData(pageNo: number): Promise<Response<Guide> | undefined> {
    const answer = await this.api.select(
      reading(service, [eq('info_category', this.typeName)], {
        page: { pageNo, rownumber: 10 },
        order: [desc('create_time')],
      }),
    )
    // If a refresh returns no rows, the visible ones stay.
    return answer && pageNo === 1 && !answer.data?.length ? { ...answer, data: this.list.rows } : answer
  }

  locadData({ guide_name, id }: Guide) {
    return this.api.nativeOpenPage('officeGuideQueryDetail', { category: guide_name, id })
  }
}

export class officeGuideQueryDetail extends Screen<'officeGuideQueryDetail'> {
  guide = this.shows(
    () =>
      this.api.select(
        reading(service, [eq('id', this.navParams.get('id'))], { page: { pageNo: 1, rownumber: 3 } }),
      ),
    { as: firstRow },
  )
}
