import type { DebtorRow } from '@/core/parties/debtors'
import type { CustomerRecord } from '@/core/parties/parties'
import { cleanText, type RecordId } from '@/core/records/record'
import type { DueInvoice } from '@/core/sales/dues'
import { customerLabel } from '@/core/sales/invoice'
import type { MoneyAmount } from '@/core/values/money'

export type Payer = {
  readonly id: RecordId
  readonly name: string
  readonly phone?: string
  readonly owed: MoneyAmount
  /** He is known by this sale alone, and pays it on its page. */
  readonly sale?: DueInvoice
}

export function namelessPayer(sale: DueInvoice): Payer {
  return { id: sale.id, name: customerLabel(sale), owed: sale.due, sale }
}

/**
 * The customers that a search `found`, each with his debt; without a search all who owe, the largest debt first.
 * A debt under a typed name has no account to pay into.
 */
export function payersAmong(debtors: readonly DebtorRow[], found?: readonly CustomerRecord[]): Payer[] {
  const owing = debtors.flatMap(({ customerId: id, customerName: name, remaining: owed }) =>
    id ? { id, name, owed } : [],
  )
  if (!found) return owing.sort((a, b) => b.owed - a.owed)

  const owedBy = new Map(owing.map(({ id, owed }) => [id, owed]))
  return found.map(({ id, name, phone }) => ({
    id,
    name: cleanText(name) ?? 'بدون اسم',
    phone,
    owed: owedBy.get(id) ?? 0,
  }))
}
