/** What the books say of an account, for a sheet that states its balance too. */
import type { Books } from '@/core/books'
import { documentBalance, supplierBalancesOf } from '@/core/parties/balances'
import { entriesByParty, type PartyKind } from '@/core/parties/partyEntry'
import { expensesBySupplier, purchasesBySupplier } from '@/core/parties/supplierLedger'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { documentsByCustomer, isLedgerDoc } from '@/core/sales/invoice'
import { bouncedByInvoice, paidByInvoice } from '@/core/sales/payment'
import type { MoneyAmount } from '@/core/values/money'

export type AccountNow = {
  readonly balance: MoneyAmount
  /** With which it was opened. */
  readonly opening: MoneyAmount
  /** More stands on it than the balance with which it was opened. */
  readonly hasMoved: boolean
}

export type AccountsNow = (id: RecordId) => AccountNow

/** It is asked for each row of a long sheet, and makes no lists of its own. */
export function accountsNow(books: Books, party: PartyKind): AccountsNow {
  return party === 'customer' ? customersNow(books) : suppliersNow(books)
}

function customersNow({ invoices, payments, entries }: Books): AccountsNow {
  return (customerId) => {
    let [balance, opening, hasMoved] = [0, 0, false]
    for (const { party, kind, amount } of entriesByParty(entries).get(customerId) ?? NO_ROWS) {
      if (party !== 'customer') continue
      balance += amount
      if (kind === 'opening') opening += amount
      else hasMoved = true
    }
    for (const document of documentsByCustomer(invoices).get(customerId) ?? NO_ROWS) {
      if (!isLedgerDoc(document)) continue
      const { id, type, total } = document
      const paid = paidByInvoice(payments).get(id) ?? 0
      balance += documentBalance({ type, total, paid, bounced: bouncedByInvoice(payments).get(id) })
      hasMoved = true
    }
    return { balance, opening, hasMoved }
  }
}

function suppliersNow({ entries, expenses, purchases }: Books): AccountsNow {
  const balances = supplierBalancesOf(entries, expenses, purchases)
  return (id) => {
    let opening = 0
    let hasMoved = expensesBySupplier(expenses).has(id) || purchasesBySupplier(purchases).has(id)
    for (const { party, kind, amount } of entriesByParty(entries).get(id) ?? NO_ROWS) {
      if (party !== 'supplier') continue
      if (kind === 'opening') opening += amount
      else hasMoved = true
    }
    return { balance: balances.get(id) ?? 0, opening, hasMoved }
  }
}
