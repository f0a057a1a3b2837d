// The records of uploaded files. Other areas add those of their samples.
import type { Area } from '../area'
import { namedIn } from '../owners'

const files = 'srv_qvfile_service'
const isOwn = namedIn('create_user')

export default (): Area => ({
  tables: {
    // The pictures of an anonymous post would name its author.
    [files]: { rows: [], secret: { create_user: isOwn, create_dept: isOwn } },
  },
  services: {
    // A download needs no session, so only users who can read an application may learn the names of its files.
    [files]({ query }) {
      const isNamed = query.condition?.some(
        ({ colName, ruleType = 'eq', value }) => colName === 'file_no' && ruleType === 'eq' && value,
      )
      return isNamed ? undefined : { data: [] }
    },
  },
})
