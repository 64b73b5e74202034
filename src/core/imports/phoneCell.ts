/** Phone numbers as people type them into sheets, and as a spreadsheet leaves them that took them for amounts. */
import { cleanReference, SHORTEST_PHONE } from '@/core/records/fieldCleaners'
import { phoneKey } from '@/core/values/phoneKey'
import { isCutNumber } from './numberCell'

/** A mobile number that lost its first 0, without which it can't be dialled. */
const WITHOUT_ZERO = /^9\d{8}$/
const BETWEEN_NUMBERS = [/\s*[/\\|،,;]\s*/, /[\s-]+/]

export type PhoneCell = {
  readonly phone?: string
  readonly phone2?: string
  /** It holds a number that is no longer whole. */
  readonly bad?: true
}

/** "-" and "لا يوجد" are no numbers, and would replace one. */
export function readPhoneCell(cell: string): PhoneCell {
  const text = cleanReference(cell)
  const key = phoneKey(text)
  if (!text || !key) return {}
  if (isCutNumber(text)) return { bad: true }
  if (WITHOUT_ZERO.test(text)) return { phone: `0${text}` }
  if (key.length < 2 * SHORTEST_PHONE) return { phone: text }
  const isWhole = (number: string) => phoneKey(number).length >= SHORTEST_PHONE
  const isList = (numbers: readonly string[]) => numbers.length > 1 && numbers.every(isWhole)
  const [phone = text, ...others] = BETWEEN_NUMBERS.map((mark) => text.split(mark)).find(isList) ?? []
  return others.length > 0 ? { phone, phone2: others.join(' / ') } : { phone }
}
