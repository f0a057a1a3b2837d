// The module that the plugin loads, and reloads after every edit in this folder.
import { School } from './school'
import { schools } from './schools'

export { listener } from './server'

export function open(before: School[] = []): School[] {
  return schools.map((info, index) => new School(info, before[index]))
}
