import { imageAdapterUrl } from '../../backend/images'
import { textOf } from '../../backend/records'

/** The stored path of a picture's thumbnail, for `StoredPicture`; empty without a picture. */
export function thumbnailOf(picture: unknown): string {
  const path = textOf(picture)
  return !path || path.includes('fwsu_300') ? path : imageAdapterUrl(path)
}
