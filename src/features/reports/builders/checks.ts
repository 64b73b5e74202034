/** What somebody should look at in the books: money written twice, goods sold at a loss, debts beyond their limit. */
import { hrefForSource, unbalanced } from '@/core/accounting/journal/journalEntry'
import type { Expense } from '@/core/expenses/expense'
import { ACCOUNT } from '@/core/money/chart'
import { isOverdueCheque } from '@/core/money/cheques'
import { customerBalance } from '@/core/parties/balances'
import { entriesByCustomer } from '@/core/parties/partyEntry'
import { byId, groupBy, NO_ROWS } from '@/core/records/lists'
import { cleanText } from '@/core/records/record'
import { lineCost } from '@/core/reports/costCoverage'
import { dayLabel } from '@/core/reports/reportPeriods'
import { expensesByCategory } from '@/core/reports/spending'
import type { DueInvoice } from '@/core/sales/dues'
import { moneyAmong } from '@/core/sales/exchangedGoods'
import type { InvoiceLine } from '@/core/sales/invoice'
import { creditWarning } from '@/core/sales/partyDetails'
import { stillPaying } from '@/core/sales/payment'
import { toName } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import { addDays, addMonths, type IsoDay, startOfMonth } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { finish } from '@/features/reports/finish'
import { goodsQty, link, qty, type Report, type ReportKit } from '@/features/reports/kit'
import { columnsFor, tableOf } from '@/features/reports/table'
import { moneyBalances } from './cash'
import { customerNameOf } from './trade'
import { twins } from './twins'

/**
 * Runs a fixed set of independent checks over the ledger and gathers their findings into one
 * report. buildChecks calls each entry of CHECKS with the same kit, tags what comes back with the
 * key of that entry, and feeds the flat list to the table, the headline and the figures. The
 * checks share no state, so one can be added or dropped without touching the others. Payments,
 * expenses and sales are held to the report's period, while the stock, till, cheque and credit
 * limit checks apply no period filter.
 */
type Finding = { readonly text: string; readonly tone: 'warn' | 'debt'; readonly href?: string }

/**
 * An empty list means that there is nothing to report. The check itself decides whether the period
 * or a permission matters, as buildChecks filters nothing afterwards.
 */
type Check = (kit: ReportKit) => readonly Finding[]

/** In the order in which they are shown. */
const CHECKS: Readonly<Record<string, Check>> = {
  duplicate_payment: duplicatePayments,
  duplicate_expense: duplicateExpenses,
  expense_spike: expenseSpikes,
  negative_stock: negativeStock,
  negative_till: negativeTill,
  below_cost: belowCost,
  no_cost: withoutCost,
  over_credit_limit: overLimit,
  unbalanced_entry: unbalancedEntries,
  overdue_cheque: overdueCheques,
  expired_quote: expiredQuotes,
}

export function buildChecks(kit: ReportKit): Report {
  const findings = Object.entries(CHECKS).flatMap(([kind, check]) =>
    check(kit).map((finding) => ({ kind, ...finding })),
  )
  // A single debt finding turns the headline from warn to debt, however many mere warnings stand
  // beside it.
  const isGrave = findings.some(({ tone }) => tone === 'debt')
  // Only kinds that occur are counted, so a check without findings has no figure instead of a
  // zero. Two duplicate payments and a negative till give findings 3, duplicate_payment 2 and
  // negative_till 1.
  const counts = Array.from(
    groupBy(findings, ({ kind }) => kind),
    ([kind, { length }]) => [kind, length],
  )

  const { text } = columnsFor<(typeof findings)[number]>(kit)
  const list = tableOf(
    findings,
    [{ name: 'kind', value: ({ kind }) => kind }, text('الملاحظة', 'finding', (finding) => finding.text)],
    ({ tone, href }) => ({ tone, href: kit.href(href) }),
  )

  return finish(
    kit,
    {
      title: 'ملاحظات على الدفتر',
      headline: [
        findings.length > 0
          ? { label: 'ملاحظات', value: qty(findings.length), tone: isGrave ? 'debt' : 'warn' }
          : { label: 'الدفتر', value: 'سليم', tone: 'paid' },
      ],
      sections: [list.view],
      notes: [findings.length === 0 && 'لا شيء يحتاج إلى مراجعة في هذه الفترة.'],
      href: '/accounting',
    },
    { figures: { findings: findings.length, ...Object.fromEntries(counts) }, ...list.digest },
  )
}

/**
 * Money received from a customer, in one shape for payments on sales and credits on account, so
 * that the two can be compared. The amount is mutable because later parts of a group are added to
 * the first.
 */
type Receipt = {
  readonly id: string
  /** Receipts of one group are parts of the same money. */
  readonly group: string
  /**
   * The customer's id, or the cleaned name from the sale when there is no id, or empty when there
   * is neither.
   */
  readonly customer: string
  amount: MoneyAmount
  readonly date: IsoDay
}

/**
 * Collects receipts from both sources, then looks for the same customer and amount close in time.
 * Payments on sales that share a groupId are first merged, so money spread over several invoices
 * is compared as a whole: parts of 60 and 40 make one receipt of 100.
 */
function duplicatePayments(kit: ReportKit): Finding[] {
  const { invoices, payments, entries } = kit.ledger
  const onSales: Receipt[] = []
  const grouped = new Map<string, Receipt>()
  const paying = moneyAmong(stillPaying(payments), kit.ledger)
  for (const { id, groupId, invoiceId, amount, date, fromBalance } of paying) {
    if (fromBalance || !kit.within(date)) continue
    const sale = byId(invoices).get(invoiceId)
    // A payment whose invoice is not found fails this test too, so it is dropped along with
    // payments on documents that are not sales.
    if (sale?.type !== 'sale') continue
    const known = groupId ? grouped.get(groupId) : undefined
    if (known) {
      known.amount += amount
      continue
    }
    const group = groupId || id
    const customer = sale.customerId || cleanText(sale.customerName) || ''
    // The group serves as the id, so a split payment has one id however many parts it has. Its
    // date is that of the first part met.
    const receipt = { id: group, group, customer, amount, date }
    onSales.push(receipt)
    // The map holds the same object as onSales, which is why adding to known.amount above also
    // changes the listed receipt. A copy here would lose the later parts.
    if (groupId) grouped.set(groupId, receipt)
  }
  const onAccount = stillPaying(entries).flatMap((entry): Receipt[] => {
    const { id, party, kind, amount, date, partyId, groupId } = entry
    // Money in on account is a credit below zero. Its sign is turned so that it can match a
    // payment: -250 becomes a receipt of 250.
    const isMoneyIn = party === 'customer' && kind === 'credit' && amount < 0 && kit.within(date)
    return isMoneyIn ? [{ id, group: groupId || id, customer: partyId, amount: -amount, date }] : []
  })

  const { customer: nameOf } = kit.names()
  return twins(
    [...onSales, ...onAccount],
    // Cash sales to nobody in particular are often of the same amount.
    ({ customer, amount }) => customer && `${customer}|${amount}`,
    ({ date }) => date,
    ({ id }) => id,
  ).flatMap((cluster) => {
    const [first] = cluster
    // Fewer groups than receipts means that some of them are parts of the same money. A payment on
    // a sale and a credit on account that share a groupId give 1 group for 2 receipts, which is no
    // duplicate.
    const isOneReceipt = new Set(cluster.map(({ group }) => group)).size < cluster.length
    if (!first || isOneReceipt) return []
    const { customer, amount } = first
    // When no name is found for the value, as with a sale that had only a name, the value itself
    // is shown and there is no page to link to.
    const name = nameOf(customer)
    return {
      text: `${counted(cluster.length, NOUNS.payment)} بنفس المبلغ ${kit.money(amount)} من ${name ?? customer} خلال يومين.`,
      tone: 'warn' as const,
      href: name === undefined ? undefined : link.customer(customer),
    }
  })
}

/**
 * Says whom or what an expense was paid for, as a key for matching: the supplier from either
 * field, then the category, then the trimmed note. The prefixes keep a category id from matching a
 * note with the same text.
 */
function payeeOf({ supplierId, paidToSupplierId, categoryId, note }: Expense): string {
  const supplier = supplierId || paidToSupplierId
  if (supplier) return supplier
  return categoryId ? `c:${categoryId}` : `n:${note?.trim() ?? ''}`
}

function duplicateExpenses(kit: ReportKit): Finding[] {
  const { supplier, category } = kit.names()
  return twins(
    (kit.ledger.expenses ?? NO_ROWS).filter(({ date }) => kit.within(date)),
    (expense) => `${payeeOf(expense)}|${expense.amount}`,
    ({ date }) => date,
    ({ id }) => id,
  ).flatMap(([first, ...others]) => {
    if (!first) return []
    const { id, amount, supplierId, paidToSupplierId, categoryId, note } = first
    const paidTo = supplierId || paidToSupplierId
    // Follows the preference of payeeOf, so the label names what the match was made on.
    const label = paidTo ? supplier(paidTo) : categoryId ? category(categoryId) : cleanText(note)
    const count = counted(others.length + 1, NOUNS.expense)
    return {
      text: `${count} بنفس المبلغ ${kit.money(amount)}${label ? ` (${label})` : ''} خلال يومين.`,
      tone: 'warn' as const,
      href: supplierId ? link.supplier(supplierId) : link.expense(id),
    }
  })
}

/**
 * Sets the spending of each category in the period against its monthly average before it. A
 * category that had no spending then has no average to exceed and is skipped.
 */
function expenseSpikes(kit: ReportKit): Finding[] {
  const { expenses } = kit.ledger
  const { from, to } = kit.period
  // The three full months before this one are the past: a period that starts in mid-May looks back
  // at February, March and April. An open start falls back to the month in which the period ends.
  const month = startOfMonth(from ?? to)
  const past = new Map(
    expensesByCategory(expenses, addMonths(month, -3), addDays(month, -1)).map(({ categoryId, amount }) => [
      categoryId,
      amount,
    ]),
  )
  return expensesByCategory(expenses, from ?? month, to).flatMap(({ categoryId, amount }) => {
    // The divisor stays 3 even if some months had no spending. 300 spent in just one of them gives
    // an average of 100, so the category is reported above 200, and exactly 200 still passes.
    const average = roundHalfUp((past.get(categoryId) ?? 0) / 3)
    if (average <= 0 || amount <= 2 * average) return []
    const label = categoryId ? (kit.names().category(categoryId) ?? 'مصروفات أخرى') : 'غير مصنّف'
    return {
      text: `${label}: ${kit.money(amount)} في الفترة هذه، أكثر من ضعف متوسطه الشهري (${kit.money(average)}).`,
      tone: 'warn' as const,
      href: categoryId ? `/expenses?category=${encodeURIComponent(categoryId)}` : '/expenses',
    }
  })
}

function negativeStock(kit: ReportKit): Finding[] {
  return kit
    .products()
    .filter(({ trackStock, stock }) => trackStock && stock < 0)
    .map((product) => ({
      text: `${product.name} بالسالب في المخزون (${goodsQty(-product.stock, product)}).`,
      tone: 'warn',
      href: link.product(product.id),
    }))
}

/**
 * Picks the sales of the period in which at least one line is odd. Both callers reveal something
 * about cost, so without the seeCost permission the list is empty and they report nothing.
 */
function salesWith(kit: ReportKit, isOdd: (line: InvoiceLine, date: IsoDay) => boolean): DueInvoice[] {
  if (!kit.can.seeCost) return []
  return kit
    .rows()
    .filter(
      ({ type, date, items }) =>
        type === 'sale' && kit.within(date) && items.some((line) => isOdd(line, date)),
    )
}

/** There is always at least nothing in it: its opening balance is missing, or some of its takings are. */
function negativeTill(kit: ReportKit): Finding[] {
  const till = moneyBalances(kit, kit.today).money.find(({ accountId }) => accountId === ACCOUNT.cash)
  // A ledger without a cash account in its balances is passed over, as is a till at exactly zero.
  if (!till || till.closing >= 0) return []
  return [
    {
      text: `${till.accountName} بالسالب في الدفاتر (${kit.money(-till.closing)})، راجع رصيدها الافتتاحي.`,
      tone: 'debt',
      href: `/ledger?account=${ACCOUNT.cash}`,
    },
  ]
}

function belowCost(kit: ReportKit): Finding[] {
  // A missing or zero cost leaves nothing to compare with, so the line is not at a loss at
  // whatever price. With a cost of 10, a price of 8 is a loss and a price of 10 is not.
  const isAtLoss = ({ costAtSale = 0, unitPrice }: InvoiceLine) => costAtSale > 0 && unitPrice < costAtSale
  return salesWith(kit, isAtLoss).map((sale) => ({
    text: `فاتورة #${sale.number} (${customerNameOf(sale)}) فيها ${counted(sale.items.filter(isAtLoss).length, NOUNS.line)} بأقل من التكلفة.`,
    tone: 'debt',
    href: link.invoice(sale.id),
  }))
}

/**
 * Gives one finding for all such sales together, unlike belowCost, which names each sale.
 */
function withoutCost(kit: ReportKit): Finding[] {
  const uncosted = salesWith(kit, (line, date) => lineCost(line, kit.costScope(), false, date) === 'missing')
  if (uncosted.length === 0) return []
  const count = counted(uncosted.length, NOUNS.invoice)
  return [
    {
      text: `${count} فيها أصناف بدون تكلفة مسجّلة، فالربح فيها أعلى من حقيقته.`,
      tone: 'warn',
      href: '/invoices',
    },
  ]
}

function overLimit(kit: ReportKit): Finding[] {
  // A limit of 0 is still a limit, so only undefined is left out.
  const limited = (kit.ledger.customers ?? NO_ROWS).filter(({ creditLimit }) => creditLimit !== undefined)
  if (limited.length === 0) return []
  const documents = groupBy(
    kit.rows().filter(({ type }) => type !== 'quote'),
    ({ customerId }) => customerId || undefined,
  )
  return limited.flatMap(({ id, name, creditLimit = 0 }) => {
    // Documents and account entries both make up the balance, and neither is cut to the period,
    // because the limit applies to the whole debt.
    const balance = customerBalance(documents.get(id), entriesByCustomer(kit.ledger.entries).get(id))
    const warning = creditWarning(balance, creditLimit)
    if (!warning) return []
    return {
      text:
        warning === 'cash-only'
          ? `${name} للبيع نقدًا فقط، وعليه ${kit.money(balance)}.`
          : `${name} تجاوز سقف الدين: عليه ${kit.money(balance)} والسقف ${kit.money(creditLimit)}.`,
      tone: 'debt' as const,
      href: link.customer(id),
    }
  })
}

function unbalancedEntries(kit: ReportKit): Finding[] {
  // The entry's own href is preferred, and one is derived from its source only when it has none.
  return unbalanced(kit.journal()).map(({ memo, date, href, source, sourceId }) => ({
    text: `القيد «${memo}» بتاريخ ${dayLabel(date)} غير متوازن.`,
    tone: 'debt',
    href: href ?? hrefForSource(source, sourceId),
  }))
}

function overdueCheques(kit: ReportKit): Finding[] {
  return (kit.ledger.cheques ?? NO_ROWS)
    .filter((cheque) => isOverdueCheque(cheque, kit.today))
    .map(({ partyName, amount, dueDate }) => ({
      text: `صك ${partyName} بقيمة ${kit.money(amount)} مستحق من ${dayLabel(dueDate)} ومازال معلّق.`,
      tone: 'debt',
      href: '/cheques',
    }))
}

function expiredQuotes(kit: ReportKit): Finding[] {
  return kit.rows().flatMap((quote) => {
    const { type, convertedToId, quoteStatus = 'open', validUntil } = quote
    const isWaiting = type === 'quote' && !convertedToId && quoteStatus === 'open'
    // ISO days compare as text in calendar order. A quote valid until today is still good and is
    // reported from tomorrow, and one without validUntil does not expire.
    if (!isWaiting || !validUntil || validUntil >= kit.today) return []
    return {
      text: `عرض السعر #${quote.number} ${toName(customerNameOf(quote), 'لـ ')} انتهى في ${dayLabel(validUntil)}.`,
      tone: 'warn' as const,
      href: link.invoice(quote.id),
    }
  })
}
