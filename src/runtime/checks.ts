import { shownDate } from '../ui/dates/dateText'
import type { FieldInfo, FormField, Pattern, Rules } from './metadata'

type Rule = Exclude<keyof Rules, 'messages'>

/** Returns the error message for a field's value, or "" if the value is valid. */
export function messageFor({ label, editor, rules }: FieldInfo, value: unknown): string {
  if (!rules) return ''
  const failing = failures(rules, value == null ? '' : String(value)).at(-1)
  if (!failing) return ''
  if (failing === 'pattern') return patternMessage(label, rules.pattern!)
  if (rules.messages?.[failing]) return rules.messages[failing]
  if (!['input', 'textarea', 'text'].includes(editor)) return `${label}: 必须选择`
  if (editor === 'textarea' && failing === 'required') return `${label}: 必须输入`
  return label + usualMessages[failing] + (failing === 'required' ? '' : rules[failing])
}

/** Returns the rules that a text breaks. Only `required` applies to an empty text, and it treats blanks as empty. */
function failures(rules: Rules, text: string): Rule[] {
  if (rules.required && !text.trim()) return ['required']
  if (!text) return []
  const { minlength = 0, maxlength = Infinity, min, max, pattern } = rules
  const number = text.trim() ? Number(text) : NaN // NaN breaks `min` and `max`
  const broken: Record<Rule, boolean> = {
    required: false,
    minlength: text.length < minlength,
    maxlength: text.length > maxlength,
    min: min !== undefined && !(number >= min),
    max: max !== undefined && !(number <= max),
    pattern: !!pattern && !new RegExp(`^(?:${pattern.regex})$`).test(text),
  }
  return (Object.keys(broken) as Rule[]).filter((rule) => broken[rule])
}

const patternMessage = (label: string, pattern: Pattern) =>
  'message' in pattern ? pattern.message : `${label}必须符合格式: ${pattern.words}`

const usualMessages: Record<Exclude<Rule, 'pattern'>, string> = {
  required: '必须输入',
  minlength: '长度必须大于等于',
  maxlength: '长度必须小于等于',
  min: '必须大于等于',
  max: '必须小于等于',
}

/** Returns the error message for a form on which a period ends before it begins. */
export function reversedPeriod(fields: FormField[]): string | undefined {
  for (const end of fields) {
    const begin = fields.find(({ info }) => info.name === end.info.notBefore)
    if (begin && isReversed(begin.value, end.value)) return `${begin.info.label}不能大于${end.info.label}`
  }
  return undefined
}

/** An end without a time, or at 00:00, stands for the whole day. */
function isReversed(begin: unknown, end: unknown): boolean {
  const until = shownDate(end, true).replace('00:00', '24:00')
  return !!until && until < shownDate(begin, true)
}
