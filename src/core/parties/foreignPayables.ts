/**
 * What suppliers are owed in foreign currencies, at face value and at the dinars it stands at in the books,
 * and the exchange difference that paying it makes.
 */

import type { Books } from '@/core/books'
import type { Expense } from '@/core/expenses/expense'
import { foreignDecimals, HOME_CURRENCY, isHome } from '@/core/money/currencies'
import type { Purchase } from '@/core/purchases/purchase'
import { NO_ROWS, perList, type Rows } from '@/core/records/lists'
import { type Dated, oldestFirst, type RecordId } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { type MoneyAmount, roundShare } from '@/core/values/money'
import { sumOf, unsignedZero } from '@/core/values/numbers'
import { entriesByParty, type PartyEntry } from './partyEntry'
import { expensesBySupplier, purchasesBySupplier } from './supplierLedger'

/** One supplier's position in one currency. */
export type ForeignPayable = {
  readonly currency: string
  /** In that currency; below zero when the business has paid ahead. */
  readonly owed: MoneyAmount
  /** The home amount at which the debt stands in the books. */
  readonly booked: MoneyAmount
  /** Part of it was offset against dinars, so `owed` is a proportional estimate. */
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

/** What a record changes on a supplier's account: in its currency, and in dinars. */
export type AccountDocument = Dated &
  Pick<PartyEntry, 'currency' | 'returnId'> &
  Pick<ForeignPayable, 'owed' | 'booked'> & {
    /** The part of `booked` that is an exchange difference. The rest is what the document comes to at its own rate. */
    readonly difference?: MoneyAmount
    /** Goods that were billed in another currency went back with these, and come next. */
    readonly goesOn?: boolean
  }

export type SupplierRecords = {
  readonly purchases: readonly Purchase[]
  readonly entries: readonly PartyEntry[]
  readonly expenses: readonly Expense[]
}

/** The oldest first. An exchange difference counts together with the record that made it. */
export function accountDocuments({ purchases, entries, expenses }: SupplierRecords): AccountDocument[] {
  const documents = [
    ...purchases.map(billed),
    ...entries.filter((entry) => !isTiedDifference(entry)).map(written),
    ...expenses.map(paid),
  ]
  const places = new Map(documents.map(({ id }, at) => [id, at]))
  for (const entry of entries.filter(isTiedDifference)) {
    const { amount, batchId = '' } = entry
    // One whose record is gone counts on its own day.
    const at = places.get(batchId) ?? documents.length
    const document: AccountDocument = documents[at] ?? { ...written(entry), booked: 0 }
    const { booked, difference = 0 } = document
    documents[at] = { ...document, booked: booked + amount, difference: difference + amount }
  }
  documents.sort(oldestFirst)
  return documents.map((document, at) =>
    areOfOneReturn(document, documents[at + 1]) ? { ...document, goesOn: true } : document,
  )
}

function areOfOneReturn(document: AccountDocument, next: AccountDocument | undefined): boolean {
  return Boolean(document.returnId && next?.returnId) && document.createdAt === next?.createdAt
}

export function isTiedDifference({ kind, batchId }: PartyEntry): boolean {
  return kind === 'fx' && Boolean(batchId)
}

function billed(purchase: Purchase): AccountDocument {
  const { id, date, createdAt, currency, goodsTotal } = purchase
  const { owed, paid } = foreignFace(purchase)
  return { id, date, createdAt, currency, owed: owed - paid, booked: goodsTotal - purchase.paid }
}

function written(entry: PartyEntry): AccountDocument {
  const { id, date, createdAt, currency, returnId, amount, amountForeign = 0 } = entry
  return { id, date, createdAt, currency, returnId, owed: amountForeign, booked: amount }
}

function paid({ id, date, createdAt, currency, amount, amountForeign = 0 }: Expense): AccountDocument {
  return { id, date, createdAt, currency, owed: -amountForeign, booked: -amount }
}

/**
 * What one supplier is owed, as the documents on his account come in, the oldest first. What a payment or returned goods paid
 * off is decided by what was owed then, and no later document changes it.
 */
export class SupplierPayables {
  private readonly positions = new Map<string, ForeignPayable>()
  /** Below zero when he has more dinars than he was owed. Goods that were sent back pay off as money does. */
  private homeDebt: MoneyAmount = 0

  add({ currency, owed, booked, goesOn }: AccountDocument): void {
    if (isForeign(currency)) {
      const before = this.positions.get(currency)
      this.put({
        currency,
        owed: (before?.owed ?? 0) + owed,
        booked: (before?.booked ?? 0) + booked,
        estimated: before?.estimated,
      })
    } else this.homeDebt += booked
    if (!goesOn) for (const position of this.open()) this.offsetAtHome(position)
  }

  /**
   * The exchange difference that a document makes as it comes in: where it pays off a debt, or bills what was paid ahead, what
   * the two sides stand at differs. Above zero it is a loss.
   */
  differenceOf({ currency, returnId, owed, booked }: AccountDocument): MoneyAmount {
    const before = isForeign(currency) ? this.positions.get(currency) : undefined
    if (!before || before.owed * owed >= 0) return 0
    // No money was changed for goods that go back: while more is owed, they take off what their bill had put on.
    if (returnId && before.owed + owed > 0 && before.booked + booked > 0) return 0
    const settled = Math.min(Math.abs(before.owed), Math.abs(owed))
    const sides = [before, { owed, booked }]
    return unsignedZero(-sumOf(sides, (side) => bookedFor(settled, side, foreignDecimals(HOME_CURRENCY))))
  }

  /** In the order of their currency codes. */
  open(): ForeignPayable[] {
    return [...this.positions.values()].sort((a, b) => compareText(a.currency, b.currency))
  }

  private put({ currency, owed, booked, estimated }: ForeignPayable): void {
    if (owed === 0 && booked === 0) this.positions.delete(currency)
    else
      this.positions.set(currency, { currency, owed, booked, ...(estimated && owed !== 0 && { estimated }) })
  }

  /**
   * Dinars that he has beyond the home debt pay off a foreign one, and foreign money that he has beyond that debt pays off the
   * home one, at the rate at which it stands in the books. So he is never owed in the one and paid ahead in the other.
   */
  private offsetAtHome({ currency, owed, booked }: ForeignPayable): void {
    if (this.homeDebt * booked >= 0 || owed * booked <= 0) return
    const taken = Math.sign(booked) * Math.min(Math.abs(this.homeDebt), Math.abs(booked))
    const paid = taken === booked ? owed : roundShare((owed * taken) / booked, foreignDecimals(currency))
    // Less than the smallest coin of that currency stays in dinars.
    const relieved = paid === owed ? booked : taken
    this.homeDebt += relieved
    this.put({ currency, owed: owed - paid, booked: booked - relieved, estimated: true })
  }
}

const ofSuppliers = perList((entries: readonly PartyEntry[]) =>
  entries.filter(({ party }) => party === 'supplier'),
)

/** Each list stays the same one until something in it changes. */
export function recordsOf(
  supplierId: RecordId,
  { purchases, entries, expenses }: Pick<Books, 'purchases' | 'entries' | 'expenses'>,
): SupplierRecords {
  return {
    purchases: purchasesBySupplier(purchases).get(supplierId) ?? NO_ROWS,
    entries: ofSuppliers(entriesByParty(entries).get(supplierId)),
    expenses: expensesBySupplier(expenses).get(supplierId) ?? NO_ROWS,
  }
}

/** What all documents on one account leave open in foreign currencies. */
export function positionsAfter(documents: readonly AccountDocument[]): ForeignPayable[] {
  const payables = new SupplierPayables()
  for (const document of documents) payables.add(document)
  return payables.open()
}

/** The open positions of each supplier that has any. */
export function foreignPayables(
  purchases: Rows<Purchase>,
  entries: Rows<PartyEntry>,
  expenses: Rows<Expense>,
): Map<RecordId, ForeignPayable[]> {
  const suppliers = new Set<RecordId>()
  for (const rows of [purchases, expenses]) {
    for (const { currency, supplierId } of rows ?? NO_ROWS)
      if (isForeign(currency) && supplierId) suppliers.add(supplierId)
  }
  for (const { currency, party, partyId } of entries ?? NO_ROWS)
    if (isForeign(currency) && party === 'supplier' && partyId) suppliers.add(partyId)

  const open = new Map<RecordId, ForeignPayable[]>()
  for (const supplierId of suppliers) {
    const positions = positionsAfter(
      accountDocuments(recordsOf(supplierId, { purchases, entries, expenses })),
    )
    if (positions.length > 0) open.set(supplierId, positions)
  }
  return open
}

/** One supplier's positions. One is an estimate also where a bill does not tell what was paid in its own currency. */
export function payablesOf(records: SupplierRecords): readonly ForeignPayable[] {
  const { purchases, entries, expenses } = records
  // Most suppliers bill in dinars alone, and have years of bills.
  const isHomeAlone = [purchases, entries, expenses].every((rows) =>
    rows.every(({ currency }) => isHome(currency)),
  )
  if (isHomeAlone) return NO_ROWS
  const guessed = new Set(
    purchases
      .filter((bill) => isForeign(bill.currency) && foreignFace(bill).estimated)
      .map((bill) => bill.currency),
  )
  return positionsAfter(accountDocuments(records)).map((row) =>
    guessed.has(row.currency) ? { ...row, estimated: true } : row,
  )
}

/** What he is owed in each currency, the dinar first. Below zero he has been paid ahead in it. */
export function owedByCurrency(
  account: SupplierRecords & { readonly owed: MoneyAmount },
): readonly ForeignPayable[] {
  const payables = payablesOf(account)
  const atHome = account.owed - sumOf(payables, ({ booked }) => booked)
  const rows = [{ currency: HOME_CURRENCY, owed: atHome, booked: atHome }, ...payables]
  return rows.filter(({ owed }) => owed !== 0)
}

function isForeign(code: string | undefined): code is string {
  return !isHome(code)
}

/** What a part of an amount stands at in the books. */
export function bookedFor(
  part: MoneyAmount,
  { owed, booked }: Pick<ForeignPayable, 'owed' | 'booked'>,
  decimals: number,
): MoneyAmount {
  const whole = Math.abs(owed)
  return part === whole ? booked : roundShare((booked * part) / whole, decimals)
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

  const applied = Math.min(amountForeign, payable.owed)
  const relieved = bookedFor(applied, payable, decimals)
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
