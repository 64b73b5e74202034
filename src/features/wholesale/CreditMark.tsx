import type { CreditWarning } from '@/core/sales/partyDetails'
import { Chip } from '@/ui/controls/Chip'

export const CREDIT_MARK = {
  over: { text: 'تجاوز سقف الدين', tone: 'debt' },
  'cash-only': { text: 'نقدًا فقط', tone: 'warn' },
} as const

/** Marks a customer who owes more than he may. */
export function CreditMark({ kind }: { kind: CreditWarning | undefined }) {
  if (!kind) return null
  const { text, tone } = CREDIT_MARK[kind]
  return <Chip tone={tone}>{text}</Chip>
}
