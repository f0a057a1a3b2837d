import type { Api } from '../../backend/api'
import { complaintAbout, untold } from '../../backend/Fact'
import type { Query, Response, Row } from '../../backend/records'

/**
 * Reads details of goods, a dish or a merchant. A toast shows why the server refuses; a missing answer is not reported.
 */
export async function readTelling<Found extends Row>(
  api: Api,
  query: Query<Found>,
): Promise<Response<Found> | undefined> {
  const answer = await api.select(query)
  api.mention(complaintAbout(answer, untold))
  return answer
}
