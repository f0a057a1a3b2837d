import type { Row } from '../../backend/records'

const looks: Record<string, string[]> = {
  success: ['通过', '平件', '平急'],
  reject: ['拒绝', '特急', '特提'],
  init: ['待提交', '待处理', '返回上一步', '返回开始', '急件'],
  default: ['转派', '加急'],
}

/** An item shows its state and its urgency in one badge, which may have the look of both. */
export function badgeLooks({ proc_status, pri_level }: Row): string[] {
  const holds = (look: string) => looks[look]!.includes(proc_status) || looks[look]!.includes(pri_level)
  return Object.keys(looks).filter(holds)
}
