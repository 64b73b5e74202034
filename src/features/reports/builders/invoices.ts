/** The sales documents that answer a request: of certain customers, in a certain state, with a certain product. */
import { wordsOf } from '@/core/catalogue/variantText'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { INVOICE_SORTS, INVOICE_STATUSES, INVOICE_TYPES } from '@/core/reports/reportKinds'
import type { ReportTone } from '@/core/reports/reportView'
import { type DueInvoice, dueStatus } from '@/core/sales/dues'
import { STATUS_LABEL } from '@/core/sales/paymentState'
import { productMatches } from '@/core/sales/search'
import { profitOf } from '@/core/sales/totals'
import { arabicIncludes, compareText } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import type { IsoDay } from '@/core/values/days'
import { type MoneyAmount, SCALE } from '@/core/values/money'
import { isFiniteNumber, isPositive, roundHalfUp, sumOf } from '@/core/values/numbers'
import { finish } from '@/features/reports/finish'
import { isRefusal, link, qty, type Refusal, type Report, type ReportKit, row } from '@/features/reports/kit'
import { columnsFor, NOTHING, tableOf } from '@/features/reports/table'
import { findParty } from '@/features/reports/target'
import { customerNameOf } from './trade'

/**
 * Builds the report of sales, returns or quotes that match a request. The unchecked arguments
 * first become a Wish, in which whatever makes no sense is simply absent. The builder then settles
 * whose documents are meant, filters the rows of the kit by type, period, customer, state, amount
 * and product, and puts them newest first before it cuts and reorders them. The resulting list
 * feeds the headline, the table with its total row and the digest, so these agree with each other.
 * Returns count as negative in the sums, and quotes owe and earn nothing.
 */
type Status = (typeof INVOICE_STATUSES)[number]

/** What may be asked besides the period, read as far as it makes sense. */
type Wish = {
  readonly customerIds: readonly RecordId[]
  /** The name as the merchant said it. */
  readonly said: string
  readonly status?: Status
  readonly type?: (typeof INVOICE_TYPES)[number]
  readonly product: string
  readonly least: MoneyAmount
  readonly most: MoneyAmount
  readonly last?: number
  readonly sort?: (typeof INVOICE_SORTS)[number]
}

/**
 * These name lists of sales; titleOf words quotes and returns by itself. As the record is keyed by
 * Status, a new status does not compile until it has a title here.
 */
const TITLES: Readonly<Record<Status, string>> = {
  open: 'الفواتير غير المسددة',
  unpaid: 'الفواتير غير المدفوعة',
  partial: 'الفواتير المدفوعة جزئيًا',
  paid: 'الفواتير المدفوعة',
  overdue: 'الفواتير المتأخرة',
}

/**
 * The word is what the reader sees in the table, while the key goes into the digest as the value
 * of the status column.
 */
type State = { readonly word: string; readonly key: string; readonly tone?: ReportTone }

/**
 * Keyed by what dueStatus gives. Overdue has no entry, because stateOf answers it before it looks
 * here.
 */
const SALE_TONES = { paid: 'paid', partial: 'accent', unpaid: 'debt' } as const

/**
 * The first case that fits wins, so the order matters: an overdue sale is called overdue even when
 * part of it is paid, and a converted quote stays converted though its last day has passed.
 */
function stateOf(document: DueInvoice, today: IsoDay): State {
  const { type, convertedToId, quoteStatus, validUntil, overdue, isReturned } = document
  if (type === 'return') return { word: 'راجع', key: 'return', tone: 'warn' }
  if (type === 'sale') {
    if (overdue) return { word: 'متأخرة', key: 'overdue', tone: 'debt' }
    const status = dueStatus(document)
    // Reached when goods came back and the status worked out by dueStatus differs from the stored
    // one. The stored word would then mislead, so the return is named instead.
    if (isReturned && status !== document.status) return { word: 'رجعت كل أصنافها', key: 'returned' }
    return { word: STATUS_LABEL[status], key: status, tone: SALE_TONES[status] }
  }
  // From here on the document is a quote, as returns and sales have left above.
  if (convertedToId) return { word: 'تحوّل لفاتورة', key: 'converted', tone: 'paid' }
  if (quoteStatus === 'declined') return { word: 'مرفوض', key: 'declined' }
  if (quoteStatus === 'accepted') return { word: 'مقبول', key: 'accepted', tone: 'paid' }
  // Days are compared as text, which works because ISO days sort by time. The last day itself
  // still counts: a quote valid until 2024-05-10 is open on that day and expired on 2024-05-11.
  return validUntil && validUntil < today
    ? { word: 'منتهي', key: 'expired', tone: 'warn' }
    : { word: 'مفتوح', key: 'open' }
}

export function buildInvoices(kit: ReportKit): Report | Refusal {
  const wish = wishOf(kit.args.invoices)
  // Ids in the request make a search by name needless. Without them findParty may give a customer,
  // a refusal or nothing, and nothing means that the report covers all customers.
  const named = wish.customerIds.length > 0 ? undefined : findParty(kit, 'customer')
  if (isRefusal(named)) return named
  const ids = named ? [named.id] : wish.customerIds
  // Stays undefined for none or several ids, so that a single customer's name is not put over the
  // documents of many.
  const [onlyId] = ids.length === 1 ? ids : []
  // With several ids the title falls back on the name as it was said. An empty one is falsy and
  // leaves the title without a name.
  const customerName = named?.name ?? kit.names().customer(onlyId) ?? (ids.length > 0 && wish.said)

  // wishOf has dropped empty ids, so a document without a customer, compared as an empty string,
  // does not match a list of wished ids. The sort has to come before the cut below, which takes
  // from the front. Both filters return new arrays, so sorting in place leaves the rows of the kit
  // as they were.
  const matching = kit
    .rows()
    .filter(
      (document) =>
        isOfType(document, wish) &&
        kit.within(document.date) &&
        (ids.length === 0 || ids.includes(document.customerId ?? '')) &&
        isInState(document, wish.status) &&
        document.total >= wish.least &&
        document.total <= wish.most,
    )
    .filter(holdsProduct(kit, wish.product))
    .sort(newestFirst)
  // The newest are picked first and put in the wished order afterwards. With last 5 and sort
  // largest, the reader gets the five newest documents by size, not the five largest of the
  // period.
  const documents = inOrder(wish.last ? matching.slice(0, wish.last) : matching, wish.sort)

  // The check on length is needed because every() is true of an empty list, which would then be
  // worded as quotes.
  const isQuotes = documents.length > 0 && documents.every(({ type }) => type === 'quote')
  // A return takes away what a sale adds: a sale of 100 and a return of 30 give 70. The figures of
  // a return must therefore come in as positive amounts.
  const signed = (figureOf: (document: DueInvoice) => MoneyAmount) =>
    sumOf(documents, (document) => (document.type === 'return' ? -1 : 1) * figureOf(document))
  // Wraps a getter so that a quote yields zero, since nothing has been paid, owed or earned on it
  // yet.
  const ofSales = (figureOf: (document: DueInvoice) => MoneyAmount) => (document: DueInvoice) =>
    document.type === 'quote' ? 0 : figureOf(document)
  const total = signed((document) => document.total)
  const remaining = signed(ofSales(({ due }) => due))
  // The right to see costs decides here for both the headline and the digest, so profit cannot
  // appear in one of them alone.
  const seesProfit = kit.can.seeCost && !isQuotes
  const profit = seesProfit ? signed(ofSales((document) => profitOf(document, kit.decimals))) : 0
  // No ids at all means everyone, so zero counts as many. The customer column and the blank cell
  // for it in the total row both hang on this and must change together, or the totals slip under
  // the wrong headings.
  const manyCustomers = ids.length !== 1

  const { text, money, day } = columnsFor<DueInvoice>(kit)
  const stateText = (document: DueInvoice) => stateOf(document, kit.today)
  // Entries without a label serve the digest, and those with one are shown as well. Setting the
  // label to undefined after the spread hides a column but keeps its value in the digest. The
  // total row below is written by hand, so its cells must follow the labelled columns in number
  // and order.
  const list = tableOf(
    documents,
    [
      { name: 'id', value: ({ id }) => id },
      {
        ...text('المستند', 'number', ({ number }) => number),
        text: ({ type, number }) => `${DOCUMENT_WORDS[type]} ${number}`,
      },
      day('التاريخ', 'date', ({ date }) => date),
      { ...text('الزبون', 'customer', customerNameOf), ...(!manyCustomers && { label: undefined }) },
      money('القيمة', 'total', (document) => document.total),
      { name: 'paid', value: (document) => kit.num(ofSales(({ paid }) => paid)(document)) },
      {
        ...money(
          'الباقي',
          'remaining',
          ofSales(({ due }) => due),
        ),
        ...(isQuotes && { label: undefined }),
        // A settled document shows the sign for nothing instead of a zero amount, and so does a
        // quote, whatever its due says.
        text: ({ type, due }) => (type === 'quote' || due === 0 ? NOTHING : kit.money(due)),
      },
      { ...text('الحالة', 'status', (each) => stateText(each).key), text: (each) => stateText(each).word },
      { name: 'type', value: ({ type }) => type },
    ],
    (document) => ({ tone: stateText(document).tone, href: kit.href(link.invoice(document.id)) }),
  )

  return finish(
    kit,
    {
      title: customerName ? `${titleOf(wish)}: ${customerName}` : titleOf(wish),
      headline: [
        { label: 'العدد', value: qty(documents.length) },
        { label: isQuotes ? 'قيمتها' : 'المجموع', value: kit.money(total) },
        documents.length > 0 &&
          !isQuotes && {
            label: 'الباقي',
            value: kit.money(remaining),
            tone: remaining > 0 ? 'debt' : 'paid',
          },
        documents.length > 0 &&
          seesProfit && {
            label: profit < 0 ? 'الخسارة' : 'الربح',
            value: kit.money(Math.abs(profit)),
            tone: profit < 0 ? 'debt' : 'paid',
          },
      ],
      sections: [
        {
          ...list.view,
          total:
            documents.length > 0
              ? row(
                  [
                    `المجموع (${counted(documents.length, NOUNS.document)})`,
                    '',
                    ...(manyCustomers ? [''] : []),
                    kit.money(total),
                    ...(isQuotes ? [] : [remaining === 0 ? NOTHING : kit.money(remaining)]),
                    '',
                  ],
                  { strong: true },
                )
              : undefined,
        },
      ],
      notes: [
        customersNote(documents, wish),
        wish.product && `التي فيها «${wish.product}» فقط.`,
        wish.last !== undefined &&
          matching.length > wish.last &&
          `آخر ${counted(wish.last, NOUNS.document)} فقط.`,
        documents.length === 0 && 'لا توجد مستندات تطابق الطلب في هذه الفترة.',
      ],
      href: '/invoices',
    },
    {
      figures: {
        count: documents.length,
        total: kit.num(total),
        ...(!isQuotes && {
          paid: kit.num(signed(ofSales(({ paid }) => paid))),
          remaining: kit.num(remaining),
        }),
        ...(seesProfit && { profit: kit.num(profit) }),
      },
      ...list.digest,
    },
  )
}

const DOCUMENT_WORDS = { sale: 'فاتورة', return: 'راجع', quote: 'عرض' } as const

/**
 * Accepts anything at all: a value of the wrong type is treated as not asked for, so a bad
 * argument widens the report and does not make it fail.
 */
function wishOf(asked: unknown): Wish {
  const wish: Readonly<Record<string, unknown>> =
    typeof asked === 'object' && asked !== null ? { ...asked } : {}
  const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '')
  // Returns the listed choice itself, which gives the result its narrow type, or undefined for a
  // word not in the list.
  const among = <Choice extends string>(choices: readonly Choice[], value: unknown) =>
    choices.find((choice) => choice === value)
  // Amounts arrive in whole currency and are compared in scaled units, hence the factor. A missing
  // bound becomes an infinity, so the comparisons need no special case.
  const bound = (value: unknown, open: number) => (isFiniteNumber(value) ? roundHalfUp(value * SCALE) : open)
  const ids = Array.isArray(wish.customer_ids) ? wish.customer_ids : []
  return {
    customerIds: ids.filter((id): id is string => typeof id === 'string' && id !== ''),
    said: textOf(wish.said),
    status: among(INVOICE_STATUSES, wish.status),
    type: among(INVOICE_TYPES, wish.type),
    product: textOf(wish.product),
    least: bound(wish.min_total, Number.NEGATIVE_INFINITY),
    most: bound(wish.max_total, Number.POSITIVE_INFINITY),
    last: isPositive(wish.last) ? Math.trunc(wish.last) || undefined : undefined,
    sort: among(INVOICE_SORTS, wish.sort),
  }
}

/**
 * Among quotes just the open ones have a title of their own, as the states of payment do not
 * describe a quote.
 */
function titleOf({ type, status }: Wish): string {
  if (type === 'quote') return status === 'open' ? 'عروض الأسعار المفتوحة' : 'عروض الأسعار'
  if (type === 'return') return 'الرواجع'
  return status ? TITLES[status] : 'الفواتير'
}

/** Only who asks for quotes gets any, and only sales have a state of payment. */
function isOfType({ type }: DueInvoice, { type: asked, status }: Wish): boolean {
  // An asked type wins over the state here. Returns asked for together with a state pass this
  // test, but isInState then turns them down.
  if (asked) return type === asked
  // Without a type, a state narrows the list to sales; with neither, sales and returns are listed
  // together.
  return status ? type === 'sale' : type !== 'quote'
}

/**
 * For a quote, paid is read as converted and open as neither converted nor declined, so an
 * accepted or expired quote still counts as open. The other states let a quote pass. For a sale,
 * unpaid goes by dueStatus, so it also finds sales that the table words as overdue.
 */
function isInState(document: DueInvoice, asked: Status | undefined): boolean {
  if (!asked) return true
  const { type, convertedToId, quoteStatus, due, overdue } = document
  if (type === 'return') return false
  if (type === 'quote') {
    if (asked === 'paid') return !!convertedToId
    return asked !== 'open' || (!convertedToId && quoteStatus !== 'declined')
  }
  if (asked === 'open') return due > 0
  return asked === 'overdue' ? overdue : dueStatus(document) === asked
}

/**
 * The catalogue is searched once, and the function returned tests each document against the ids
 * found. An item also matches by the name written on it, which finds goods that have no product
 * id.
 */
function holdsProduct({ ledger }: ReportKit, text: string): (document: DueInvoice) => boolean {
  if (!text) return () => true
  const needles = [...new Set([text, wordsOf(text, 3).join(' ')])]
  const products = (ledger.catalog ?? NO_ROWS).filter((product) =>
    needles.some((needle) => productMatches(product, needle)),
  )
  const ids = new Set(products.map(({ id }) => id))
  return ({ items }) =>
    items.some(
      ({ productId, name }) =>
        ids.has(productId ?? '') || needles.some((needle) => arabicIncludes(name, needle)),
    )
}

function newestFirst(a: DueInvoice, b: DueInvoice): number {
  return compareText(b.date, a.date) || compareText(b.createdAt, a.createdAt)
}

/**
 * Expects the list newest first, since oldest is a plain reversal. It reorders the array in place,
 * so the caller must own it. Equal amounts fall back to the newest first.
 */
function inOrder(documents: DueInvoice[], sort: Wish['sort']): DueInvoice[] {
  if (sort === 'oldest') return documents.reverse()
  if (sort === 'largest') return documents.sort((a, b) => b.total - a.total || newestFirst(a, b))
  return sort === 'most_owed' ? documents.sort((a, b) => b.due - a.due || newestFirst(a, b)) : documents
}

/** One name may mean several customers; then the reader is told so. */
function customersNote(documents: readonly DueInvoice[], { customerIds, said }: Wish): string | undefined {
  // Counts the customers who appear in the list, not the ids asked for. A document without a
  // customer id is told apart by the name on it.
  const customers = groupBy(documents, ({ customerId, customerName }) => customerId || customerName).size
  return customerIds.length > 1 && customers > 1
    ? `تشمل ${counted(customers, NOUNS.customer)} اسمهم فيه «${said}».`
    : undefined
}
