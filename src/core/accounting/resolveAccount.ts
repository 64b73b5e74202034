/** The account that a typed text means: by id or code, by its name, or by what people call it. */
import { ACCOUNT, type ChartAccount } from '@/core/money/chart'
import { normalizeArabic } from '@/core/values/arabicText'

export const ACCOUNT_ALIASES: ReadonlyMap<string, readonly string[]> = new Map([
  [ACCOUNT.cash, ['الخزينة', 'الخزنة', 'الصندوق', 'الكاش', 'النقدية', 'الدرج', 'النقد']],
  [ACCOUNT.bank, ['المصرف', 'البنك', 'الحساب المصرفي']],
  [ACCOUNT.receivable, ['ذمم العملاء', 'ذمم الزبائن', 'ديون الزبائن', 'الديون']],
  [ACCOUNT.payable, ['ذمم الموردين', 'ديون الموردين']],
  [ACCOUNT.inventory, ['المخزون', 'البضاعة', 'المخزن']],
  [ACCOUNT.salesRevenue, ['المبيعات', 'الإيرادات']],
  [ACCOUNT.cogs, ['تكلفة المبيعات', 'تكلفة البضاعة']],
  [ACCOUNT.cardClearing, ['البطاقات', 'مستحقات البطاقات']],
])

/** Names are compared without the article. */
function accountKey(text: string): string {
  return normalizeArabic(text)
    .split(' ')
    .map((word) => (word.length > 3 && word.startsWith('ال') ? word.slice(2) : word))
    .join(' ')
}

export function accountsCalled(text: string, chart: readonly ChartAccount[]): ChartAccount[] {
  const written = text.trim()
  const exact = chart.find(({ id, code }) => id === written || code === written)
  if (exact) return [exact]
  const key = accountKey(written)
  const names = ({ id, name }: ChartAccount) => [name, ...(ACCOUNT_ALIASES.get(id) ?? [])]
  return chart.filter((account) => names(account).some((name) => accountKey(name) === key))
}

/** The accounts of whose name a word begins with the text. Two letters are too few to mean one. */
export function accountsBeginningWith(text: string, chart: readonly ChartAccount[]): ChartAccount[] {
  const key = accountKey(text.trim())
  if (key.length < 3) return []
  return chart.filter(({ name }) =>
    accountKey(name)
      .split(' ')
      .some((word) => word.startsWith(key)),
  )
}
