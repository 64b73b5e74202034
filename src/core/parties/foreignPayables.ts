/**
 * What suppliers are owed in foreign currencies, at face value and at the dinars it stands at in the books,
 * and the exchange difference that paying it makes.
 */

import type { Expense } from '@/core/expenses/expense'
import { foreignDecimals, isHome } from '@/core/money/currencies'
import type { Purchase } from '@/core/purchases/purchase'
import { addTo, type Rows } from '@/core/records/lists'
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

/** The open positions of each supplier that has any, in the order of their currency codes. */
export function foreignPayables(
  purchases: Rows<Purchase>,
  entries: Rows<PartyEntry>,
  expenses: Rows<Expense>,
): Map<RecordId, ForeignPayable[]> {
  const positions = new Map<RecordId, Map<string, ForeignPayable>>()
  const homeDebts = new Map<RecordId, MoneyAmount>()
  const homePayments = new Map<RecordId, MoneyAmount>()

  function move(supplierId: RecordId, currency: string, owed: MoneyAmount, booked: MoneyAmount) {
    const byCurrency = positions.get(supplierId) ?? new Map<string, ForeignPayable>()
    const before = byCurrency.get(currency) ?? { owed: 0, booked: 0 }
    byCurrency.set(currency, { currency, owed: before.owed + owed, booked: before.booked + booked })
    positions.set(supplierId, byCurrency)
  }

  for (const purchase of purchases ?? []) {
    const { supplierId, currency, goodsTotal, paid } = purchase
    if (!supplierId) continue
    const face = foreignFace(purchase)
    if (isForeign(currency)) move(supplierId, currency, face.owed - face.paid, goodsTotal - paid)
    else addTo(homeDebts, supplierId, goodsTotal - paid)
  }
  for (const { party, partyId, currency, amount, amountForeign = 0 } of entries ?? []) {
    if (party !== 'supplier' || !partyId) continue
    if (isForeign(currency)) move(partyId, currency, amountForeign, amount)
    else addTo(homeDebts, partyId, amount)
  }
  for (const { supplierId, currency, amount, amountForeign = 0 } of expenses ?? []) {
    if (!supplierId) continue
    if (isForeign(currency)) move(supplierId, currency, -amountForeign, -amount)
    else addTo(homePayments, supplierId, amount)
  }

  const payables = new Map<RecordId, ForeignPayable[]>()
  for (const [supplierId, byCurrency] of positions) {
    // Goods that were sent back stand there below zero, and pay off as money does.
    const spare = (homePayments.get(supplierId) ?? 0) - (homeDebts.get(supplierId) ?? 0)
    const inOrder = [...byCurrency.values()].sort((a, b) => compareText(a.currency, b.currency))
    const open = relievedBy(spare, inOrder).filter(({ owed, booked }) => owed !== 0 || booked !== 0)
    if (open.length > 0) payables.set(supplierId, open)
  }
  return payables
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

/** Home money and credit beyond the home debt pay off the foreign debts, each at the rate it was booked at. */
function relievedBy(homeMoney: MoneyAmount, positions: readonly ForeignPayable[]): ForeignPayable[] {
  let spare = homeMoney
  return positions.map((position) => {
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
