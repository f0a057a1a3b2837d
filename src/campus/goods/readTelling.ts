import type { Api } from '../../backend/api'
import { complaintAbout, untold } from '../../backend/Fact'
import type { Query, Response, Row } from '../../backend/records'

/**
 * Reads what belongs to goods, a dish or a merchant. The user reads why the server refuses; a missing answer passes
 * in silence.
 */
export async function readTelling<Found extends Row>(
  api: Api,
  query: Query<Found>,
): Promise<Response<Found> | undefined> {
  const answer = await api.select(query)
  api.mention(complaintAbout(answer, untold))
  return answer
}
