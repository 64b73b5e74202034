/**
 * What suppliers are owed in foreign currencies, at face value and at the dinars it stands at in the books,
 * and the exchange difference that paying it makes.
 */

import type { Expense } from '@/core/expenses/expense'
import { foreignDecimals, isHome } from '@/core/money/currencies'
import type { Purchase } from '@/core/purchases/purchase'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { type MoneyAmount, roundShare } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { PartyEntry } from './partyEntry'

/** One supplier's position in one currency. */
export type ForeignPayable = {
  readonly currency: string
  /** In that currency; below zero when the business has paid ahead. */
  readonly owed: MoneyAmount
  /** The home amount at which the debt stands in the books. */
  readonly booked: MoneyAmount
  /** Payments in the home currency relieved part of it, so `owed` is a proportional estimate. */
  readonly estimated?: true
}

/** A home amount that is left in the books of a foreign debt that is paid off, as the entry that clears it. */
export type FxResidue = { readonly currency: string; readonly amount: MoneyAmount }

/** A purchase in its own currency. Older purchases did not store what was paid in it. */
export function foreignFace(
  purchase: Pick<Purchase, 'currency' | 'rate' | 'paid' | 'owedForeign' | 'paidForeign'>,
): { owed: MoneyAmount; paid: MoneyAmount; estimated: boolean } {
  const { currency, rate, paidForeign } = purchase
  const owed = purchase.owedForeign ?? 0
  if (paidForeign !== undefined) return { owed, paid: paidForeign, estimated: false }
  const paid = rate ? roundShare(purchase.paid / rate, foreignDecimals(currency)) : 0
  return { owed, paid, estimated: paid !== 0 }
}

/** What one supplier is owed, as the documents on his account come in. */
export class SupplierPayables {
  private readonly positions = new Map<string, ForeignPayable>()
  /** Home money beyond the home debt. Goods that were sent back stand there below zero, and pay off as money does. */
  private spare = 0

  addPurchase(purchase: Purchase): void {
    const { owed, paid } = foreignFace(purchase)
    this.owe(purchase.currency, owed - paid, purchase.goodsTotal - purchase.paid)
  }

  addEntry({ currency, amount, amountForeign = 0 }: PartyEntry): void {
    this.owe(currency, amountForeign, amount)
  }

  addExpense({ currency, amount, amountForeign = 0 }: Expense): void {
    this.owe(currency, -amountForeign, -amount)
  }

  /** In the order of their currency codes. */
  open(): ForeignPayable[] {
    const inOrder = [...this.positions.values()].sort((a, b) => compareText(a.currency, b.currency))
    return relievedBy(this.spare, inOrder).filter(({ owed, booked }) => owed !== 0 || booked !== 0)
  }

  private owe(currency: string | undefined, owed: MoneyAmount, booked: MoneyAmount): void {
    if (isForeign(currency)) {
      const before = this.positions.get(currency)
      this.positions.set(currency, {
        currency,
        owed: (before?.owed ?? 0) + owed,
        booked: (before?.booked ?? 0) + booked,
      })
    } else this.spare -= booked
  }
}

/** The open positions of each supplier that has any. */
export function foreignPayables(
  purchases: Rows<Purchase>,
  entries: Rows<PartyEntry>,
  expenses: Rows<Expense>,
): Map<RecordId, ForeignPayable[]> {
  const accounts = new Map<RecordId, SupplierPayables>()
  function accountOf(supplierId: RecordId): SupplierPayables {
    const account = accounts.get(supplierId) ?? new SupplierPayables()
    accounts.set(supplierId, account)
    return account
  }

  for (const purchase of purchases ?? NO_ROWS)
    if (purchase.supplierId) accountOf(purchase.supplierId).addPurchase(purchase)
  for (const entry of entries ?? NO_ROWS)
    if (entry.party === 'supplier' && entry.partyId) accountOf(entry.partyId).addEntry(entry)
  for (const expense of expenses ?? NO_ROWS)
    if (expense.supplierId) accountOf(expense.supplierId).addExpense(expense)

  const open = Array.from(accounts, ([supplierId, account]) => [supplierId, account.open()] as const)
  return new Map(open.filter(([, payables]) => payables.length > 0))
}

type SupplierRecords = {
  readonly purchases: readonly Purchase[]
  readonly entries: readonly PartyEntry[]
  readonly expenses: readonly Expense[]
}

/** One supplier's positions. One is an estimate also where a bill does not tell what was paid in its own currency. */
export function payablesOf(
  supplierId: RecordId,
  { purchases, entries, expenses }: SupplierRecords,
): readonly ForeignPayable[] {
  const guessed = new Set(
    purchases
      .filter((bill) => isForeign(bill.currency) && foreignFace(bill).estimated)
      .map((bill) => bill.currency),
  )
  const open = foreignPayables(purchases, entries, expenses).get(supplierId) ?? []
  return open.map((row) => (guessed.has(row.currency) ? { ...row, estimated: true } : row))
}

function isForeign(code: string | undefined): code is string {
  return !isHome(code)
}

/**
 * Home money and credit beyond the home debt pay off the foreign debts, each at the rate it was booked at. What is left in the
 * books of a debt that was then paid off in its own currency tells how much of that money it took, and is no residue.
 */
function relievedBy(homeMoney: MoneyAmount, positions: readonly ForeignPayable[]): ForeignPayable[] {
  if (homeMoney <= 0) return [...positions]
  const isPaidOff = ({ owed, booked }: ForeignPayable) => owed === 0 && booked <= homeMoney
  let spare = homeMoney - sumOf(positions.filter(isPaidOff), ({ booked }) => booked)
  return positions.flatMap((position) => {
    if (isPaidOff(position)) return NO_ROWS
    const { currency, owed, booked } = position
    if (spare <= 0 || owed <= 0 || booked <= 0) return position
    const taken = Math.min(spare, booked)
    spare -= taken
    const paid = taken === booked ? owed : roundShare((owed * taken) / booked, foreignDecimals(currency))
    return { currency, owed: owed - paid, booked: booked - taken, estimated: true }
  })
}

/**
 * What paying a foreign amount at a rate does to a debt: the book value it clears, and what the payment
 * cost beyond that value (`fx`, below zero for a saving). Money paid ahead makes no difference.
 */
export function settleForeign(
  payable: Pick<ForeignPayable, 'owed' | 'booked'> | null | undefined,
  amountForeign: MoneyAmount,
  rate: number,
  decimals: number,
): { relieved: MoneyAmount; fx: MoneyAmount } {
  if (!payable || payable.owed <= 0) return { relieved: 0, fx: 0 }

  const { owed, booked } = payable
  const applied = Math.min(amountForeign, owed)
  const relieved = applied === owed ? booked : roundShare((booked * applied) / owed, decimals)
  const atHome = (foreign: MoneyAmount) => roundShare(foreign * rate, decimals)
  return { relieved, fx: atHome(amountForeign) - relieved - atHome(amountForeign - applied) }
}

export function fxResidues(payables: Rows<ForeignPayable>): FxResidue[] {
  return (payables ?? [])
    .filter(({ owed, booked }) => owed === 0 && booked !== 0)
    .map(({ currency, booked }) => ({ currency, amount: -booked }))
}

/** Spreads a typed amount over residues by their sizes, each piece signed like its residue. */
export function splitResidue(
  items: readonly FxResidue[],
  amount: MoneyAmount,
  decimals: number,
): FxResidue[] {
  const total = sumOf(items, (item) => Math.abs(item.amount))
  if (total === 0 || amount <= 0) return []

  let remaining = amount
  return items.flatMap((item, at) => {
    const share = roundShare((amount * Math.abs(item.amount)) / total, decimals)
    const piece = at === items.length - 1 ? remaining : Math.min(remaining, share)
    remaining -= piece
    return piece === 0 ? [] : [{ currency: item.currency, amount: item.amount > 0 ? piece : -piece }]
  })
}
