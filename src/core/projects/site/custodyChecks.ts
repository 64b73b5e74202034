/** What stops a custody's move, and what only warns of it. */
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import type { StaffCustody } from './custody'

export function custodyProblem(typed: Partial<Pick<StaffCustody, 'holderName' | 'limit'>>): string | null {
  if (!typed.holderName?.trim()) return 'اكتب اسم صاحب العهدة.'
  return (typed.limit ?? 0) < 0 ? 'حد العهدة لا يكون بالسالب.' : null
}

export function custodyMoveProblem(
  kind: 'feed' | 'return',
  amount: MoneyAmount,
  balance: MoneyAmount,
  closed: boolean,
): string | null {
  if (closed) return 'هذه العهدة مقفلة. افتحها من جديد أولًا.'
  if (!(amount > 0)) return kind === 'feed' ? 'اكتب مبلغ التغذية.' : 'اكتب المبلغ المُرجَع.'
  if (kind === 'feed' || amount <= balance) return null
  return balance > 0 ? `المُرجَع أكبر من الباقي في العهدة (${formatMoney(balance)}).` : 'لا شيء في العهدة يُرجَع.'
}

/** A custody closes only when neither side owes the other anything. */
export function custodyCloseProblem(balance: MoneyAmount, decimals = 3): string | null {
  if (balance === 0) return null
  const amount = formatMoney(Math.abs(balance), decimals)
  return balance > 0
    ? `في العهدة ${amount}. سجّل إرجاعها للشركة أو صرفها أولًا.`
    : `للموظف على الشركة ${amount}. غذِّ العهدة بها أولًا ليصير رصيدها صفرًا.`
}

/** A spend is never refused for the balance: what the holder adds from his pocket is owed to him. */
export function custodySpendWarning(balance: MoneyAmount, amount: MoneyAmount, decimals = 3): string | null {
  if (!(amount > 0) || amount <= balance) return null
  if (balance <= 0) return 'العهدة فارغة: هذا المبلغ كله يُسجَّل للموظف على الشركة.'
  const excess = formatMoney(amount - balance, decimals)
  return `هذا أكثر من الباقي في العهدة بـ ${excess}، ويُسجَّل الفرق للموظف على الشركة.`
}

export function custodyLimitWarning(
  { limit }: Pick<StaffCustody, 'limit'>,
  balance: MoneyAmount,
  feed: MoneyAmount,
  decimals = 3,
): string | null {
  const after = balance + feed
  if (!limit || !(feed > 0) || after <= limit) return null
  return `العهدة بعد التغذية ${formatMoney(after, decimals)}، وهي فوق حدّها (${formatMoney(limit, decimals)}).`
}
