// The module that the plugin loads, and reloads after every edit in this folder.
import { School } from './school'
import { schools } from './schools'

export { listener } from './server'

export function open(before: School[] = []): School[] {
  const opened = schools.map((info, index) => new School(info, before[index]))
  // A restart deletes the rows, but the app remembers their ids for a week, and would take a new row with such an id for
  // the old one. So new ids start at the current time in seconds, whose last six digits repeat only after 11 days.
  for (const { store } of opened) store.startIdsAfter(Math.floor(Date.now() / 1000) % 1_000_000)
  return opened
}
