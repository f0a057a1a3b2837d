import type { Api } from '../../backend/api'
import { complaintAbout, untold } from '../../backend/Fact'
import type { Query, Response, Row } from '../../backend/records'
import { lacksKey } from '../../backend/writes'

/**
 * Reads what belongs to goods, a dish or a merchant. Without their key nothing is asked, and nothing found. The user
 * reads why the server refuses; a missing answer passes in silence.
 */
export async function readTelling<Found extends Row>(
  api: Api,
  query: Query<Found>,
): Promise<Response<Found> | undefined> {
  if (lacksKey(query)) return { data: [] }
  const answer = await api.select(query)
  api.mention(complaintAbout(answer, untold))
  return answer
}
