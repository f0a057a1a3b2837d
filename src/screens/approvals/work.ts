import { textOf } from '../../backend/records'
import type { Look } from '../../ui/texts/Badge.vue'
import type { WorkItem } from './tables'

const words: [Look, string[]][] = [
  ['success', ['通过', '平件', '平急']],
  ['reject', ['拒绝', '特急', '特提']],
  ['init', ['待提交', '待处理', '返回上一步', '返回开始', '急件']],
  ['default', ['转派', '加急']],
]

/** Returns the styles of a work item's badge. It shows both the state and the urgency, so it may have two. */
export function badgeLooks({ proc_status, pri_level }: WorkItem): Look[] {
  const both = [proc_status, pri_level].map(textOf)
  return words.filter(([, its]) => both.some((word) => its.includes(word))).map(([look]) => look)
}
