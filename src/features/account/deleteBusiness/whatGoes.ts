/** What goes with a business, in the words that its owner reads before he confirms. */
import { counted, NOUNS, type NounForms } from '@/core/values/counted'
import type { BusinessSurvey } from '@/store/webService/businesses'

/** What an owner knows his books by. All else is counted together. */
const NAMED: readonly (readonly [collection: string, noun: NounForms])[] = [
  ['invoices', NOUNS.document],
  ['customers', NOUNS.customer],
  ['catalog', NOUNS.product],
  ['pfTxns', NOUNS.entry],
  ['pfAccounts', NOUNS.account],
]

export function whatGoes({ counts = {}, members = 0 }: Partial<BusinessSurvey>): string[] {
  const named = NAMED.flatMap(([name, noun]) => (counts[name] ? [counted(counts[name], noun)] : []))
  const isNamed = (collection: string) => NAMED.some(([name]) => name === collection)
  const others = Object.entries(counts).reduce((sum, [name, count]) => (isNamed(name) ? sum : sum + count), 0)
  const records =
    others > 0 ? [...named, counted(others, named.length > 0 ? NOUNS.otherRecord : NOUNS.record)] : named
  return [
    records.length > 0 ? `الدفتر كاملًا: ${records.join('، ')}.` : 'الدفتر، وهو فارغ.',
    'الإعدادات والشعار، والصور والملفات المرفقة.',
    'روابط المستندات التي أرسلتها، فلا تُفتح بعد الحذف.',
    ...(members > 0 ? [`الفريق: ${counted(members, NOUNS.person)}، مع رموز الدعوة.`] : []),
  ]
}
