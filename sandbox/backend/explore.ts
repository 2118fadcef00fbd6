import type { ExploreEndpoints } from '../../src/contract/explore.ts'
import { serverTime } from './dates.ts'
import type { Row } from './db.ts'
import { table } from './db.ts'
import { handlers } from './define.ts'

interface ReportRow extends Row {
  userId: number
  type: string
  remark: string
  name: string
  createTime: string
}

const reports = table<ReportRow>('errorReports')

export default handlers<ExploreEndpoints>({
  'POST /explore/addWrongDesc': ({ body: { type, remark, name }, db, user }) => {
    db.insert(reports, { userId: user.id, type, remark, name, createTime: serverTime() })
    return null
  },
})
