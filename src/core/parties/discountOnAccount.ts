/** A discount that was given on a customer's account, and not on the sale itself, ends with the goods that come back. */
import { byId, NO_ROWS } from '@/core/records/lists'
import { type Attribution, oldestFirst, type RecordId } from '@/core/records/record'
import { exchangedSaleId, paidForBy } from '@/core/sales/builtOn'
import { valueBySale, type WorthBack, worthLeft } from '@/core/sales/dues'
import { documentsByCustomer, type InvoiceRecord } from '@/core/sales/invoice'
import { paymentsByInvoice } from '@/core/sales/payment'
import { returnsOfSale } from '@/core/sales/returns'
import { waivedSince, waiversLeft } from '@/core/sales/waivers'
import { type MoneyAmount, roundShare } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { entriesByCustomer, type PartyEntry } from './partyEntry'
import { type AccountBooks, waivedFor } from './remaining'

/** What of his adjustments may be a discount on the goods of this sale that he still has. */
export function discountOnAccount(books: AccountBooks, saleId: RecordId): MoneyAmount {
  return discountOn(saleId, books, new Map())
}

/** By return and sale, what it was before that return. Every sale of a later return asks for it again. */
type Told = Map<string, MoneyAmount>

function discountOn(saleId: RecordId, books: AccountBooks, told: Told): MoneyAmount {
  const { invoices } = books
  const sale = byId(invoices).get(saleId)
  if (!sale?.customerId) return 0
  const entries = entriesByCustomer(books.entries).get(sale.customerId) ?? NO_ROWS
  // More may have been waived since.
  const known = (before: MoneyAmount, since: Pick<InvoiceRecord, 'createdAt'>) => {
    const waived = waivedSince(since, entries)
    const keptOn = (other: RecordId) => leftByReturn(other, entries, books, told)?.left ?? 0
    const most = waived && Math.min(waivedFor(sale, books, keptOn), worthLeft(saleId, invoices))
    return Math.max(before, Math.min(most, before + waived))
  }

  const rest = leftByReturn(saleId, entries, books, told)
  if (!rest) return known(cameWithExchange(sale, books, told), sale)
  return Math.min(known(rest.left, rest.back), worthLeft(saleId, invoices), waiversLeft(entries))
}

/** What the last return that tells of a discount has left of it on this sale. `entries` are those of its customer. */
function leftByReturn(saleId: RecordId, entries: readonly PartyEntry[], books: AccountBooks, told: Told) {
  const { invoices } = books
  const endedWith = ({ id }: InvoiceRecord) =>
    sumOf(entries, ({ returnId, amount }) => (returnId === id ? amount : 0))
  // An exchange ends none of it, as nobody is asked.
  const isExchange = ({ id }: InvoiceRecord) => byId(invoices).has(exchangedSaleId(id))
  const back = [...returnsOfSale(invoices, saleId)]
    .sort(oldestFirst)
    .findLast((each) => endedWith(each) || isExchange(each))
  if (!back) return undefined

  // If those goods paid other debts of his, the sale itself no longer shows what is left. So it is told from how it stood before.
  const before = writtenBefore(back, books)
  const sales = valueBySale(back, invoices).map(([id, value]) => {
    const discount = discountBefore(back, id, before, told)
    return { id, discount, left: discount && discount * (1 - value / worthLeft(id, before.invoices)) }
  })
  const all = Math.max(0, sumOf(sales, ({ discount }) => discount) - endedWith(back))
  const own = sumOf(sales, ({ id, left }) => (id === saleId ? left : 0))
  return { back, left: own && roundHalfUp((all * own) / sumOf(sales, (each) => each.left)) }
}

/** Of the discount on the goods that were given for these in an exchange: what is more than the rest of their sale is worth. */
function cameWithExchange(sale: InvoiceRecord, books: AccountBooks, told: Told): MoneyAmount {
  const back = byId(books.invoices).get(paidForBy(sale) ?? '')
  if (!back) return 0
  const before = writtenBefore(back, books)
  const over = sumOf(valueBySale(back, books.invoices), ([id, value]) =>
    Math.max(0, discountBefore(back, id, before, told) - worthLeft(id, before.invoices) + value),
  )
  return Math.min(over, sale.total)
}

function discountBefore(
  back: InvoiceRecord,
  saleId: RecordId,
  before: AccountBooks,
  told: Told,
): MoneyAmount {
  const key = `${back.id} ${saleId}`
  const discount = told.get(key) ?? discountOn(saleId, before, told)
  told.set(key, discount)
  return discount
}

export type DiscountBack = {
  /** What is left of it on the sales that goods come back from. */
  readonly left: MoneyAmount
  /** The share of these goods, if it was on all that was sold. */
  readonly ends: MoneyAmount
  /** As much as they are worth, if it was on them alone. */
  readonly alone: MoneyAmount
}

/** For goods that are about to come back. */
export function discountBack(
  worths: readonly WorthBack[],
  books: AccountBooks,
  decimals: number,
): DiscountBack {
  const parts = worths.map(([saleId, worth]) => {
    const left = discountOnAccount(books, saleId)
    const all = worthLeft(saleId, books.invoices)
    const ends = worth < all ? roundShare((left * worth) / all, decimals) : left
    return { left, ends, alone: Math.min(left, worth) }
  })
  const most = waiversLeft(books.entries ?? NO_ROWS)
  const upTo = (of: keyof DiscountBack) =>
    Math.min(
      sumOf(parts, (part) => part[of]),
      most,
    )
  return { left: upTo('left'), ends: upTo('ends'), alone: upTo('alone') }
}

/** His account as it was before this return. */
function writtenBefore(
  { customerId = '', createdAt: moment = '' }: InvoiceRecord,
  books: AccountBooks,
): AccountBooks {
  const isThere = ({ createdAt = '' }: Attribution) => createdAt < moment
  const invoices = documentsByCustomer(books.invoices).get(customerId)?.filter(isThere)
  const payments = invoices?.flatMap(({ id }) => paymentsByInvoice(books.payments).get(id) ?? NO_ROWS)
  const entries = entriesByCustomer(books.entries).get(customerId)
  return {
    invoices,
    payments: payments?.filter(isThere),
    entries: entries?.filter((entry) => entry.kind === 'opening' || isThere(entry)),
  }
}
