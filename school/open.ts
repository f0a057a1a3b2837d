// What the plugin loads, again after every edit in this folder.
import { School } from './school'
import { schools } from './schools'

export { listener } from './server'

export function open(before: School[] = []): School[] {
  return schools.map((info, index) => new School(info, before[index]))
}
