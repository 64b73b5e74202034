/** What customers and suppliers owe: the statement of one, the age of all debts, and what is late. */

import { currencyInfo } from '@/core/money/currencies'
import { type AccountEntry, accountLines, accountOwed } from '@/core/parties/accountStatement'
import { balanceBefore } from '@/core/parties/balances'
import { type AgingBuckets, ageDebts } from '@/core/parties/debtors'
import { foreignPayables } from '@/core/parties/foreignPayables'
import type { PartyKind } from '@/core/parties/partyEntry'
import type { Person } from '@/core/parties/resolvePerson'
import { supplierLedgerRows } from '@/core/parties/supplierLedger'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { cleanText, type RecordId } from '@/core/records/record'
import { agePayables, agingFor, payablesAgingFor } from '@/core/reports/aging'
import type { ReportFigure } from '@/core/reports/reportView'
import { wordsFor } from '@/core/trade/words'
import { compareText } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import { daysBetween } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import {
  col,
  findParty,
  finish,
  isRefusal,
  link,
  qty,
  type Refusal,
  type Report,
  type ReportKit,
  row,
} from '@/features/reports/kit'
import { moneyOrNothing } from './statements'
import { NAMELESS } from './trade'

/** The words of either side's statement, and the names of its figures in the digest. */
const SIDES = {
  customer: {
    columns: ['عليه', 'له'],
    below: 'له',
    owed: 'الرصيد المستحق',
    credit: 'الرصيد لصالح الزبون',
    figures: { owed: 'owes_shop', credit: 'credit_with_shop', debits: 'debit', credits: 'credit' },
  },
  supplier: {
    columns: ['علينا', 'لنا'],
    below: 'لنا',
    owed: 'المتبقي علينا',
    credit: 'الرصيد لنا',
    figures: { owed: 'shop_owes', credit: 'owes_shop', debits: 'billed', credits: 'paid' },
  },
} as const

/**
 * A statement needs somebody to be about, so no target at all becomes a refusal here. In the
 * ageing and overdue reports the same undefined means everybody.
 */
export function buildCustomerStatement(kit: ReportKit): Report | Refusal {
  const customer = findParty(kit, 'customer') ?? { error: 'target_required' }
  return isRefusal(customer) ? customer : partyStatement(kit, customer)
}

/**
 * Treats a missing supplier just as the customer statement treats a missing customer.
 */
export function buildSupplierStatement(kit: ReportKit): Report | Refusal {
  const supplier = findParty(kit, 'supplier') ?? { error: 'target_required' }
  return isRefusal(supplier) ? supplier : partyStatement(kit, supplier)
}

/**
 * Builds the statement for either side: gather the account, work out the balance before the
 * period, lay the lines in order, then take every total from those lines. The default title uses
 * the person's name, and a caller may pass another.
 */
export function partyStatement(
  kit: ReportKit,
  { id, name, kind }: Person,
  title = `كشف حساب: ${name}`,
): Report {
  const { period, ledger } = kit
  const side = SIDES[kind]
  const { documents, payments, entries } = accountOf(kit, kind, id)
  // Without a first day the statement runs from the beginning, and there is no opening balance. A
  // balance of exactly 0 is kept apart from that and still reaches the digest.
  const before = period.from ? balanceBefore(documents, entries, payments, period.from) : undefined
  // Closings are matched on kind as well as id, since an id alone does not tell a customer from a
  // supplier.
  const lines = accountLines(documents, entries, {
    payments,
    opening: period.from && before ? { amount: before, date: period.from } : undefined,
    closings: ledger.closings?.filter(({ party, partyId }) => party === kind && partyId === id),
    // What is dated ahead is on the account already, unless an earlier day was asked for.
    window: { from: period.from, to: period.to === kit.today ? undefined : period.to },
  })
  // Taken from the lines and not worked out separately, so the headline agrees with the table.
  const owed = accountOwed(lines)
  const debits = sumOf(lines, ({ debit }) => debit)
  const credits = sumOf(lines, ({ credit }) => credit)
  const foreign = kind === 'supplier' ? foreignNote(kit, id) : undefined
  // Puts a negative balance into words: -7_000 in a customer's account reads as 7 followed by the
  // word for his side.
  const balanceText = (balance: MoneyAmount) =>
    balance < 0 ? `${kit.money(-balance)} ${side.below}` : kit.money(balance)
  // The reference is added just where the line has one, so an opening balance shows no stray #.
  const labelOf = ({ label, ref }: (typeof lines)[number]) => (ref ? `${label} #${ref}` : label)
  // Customer statements get their link in any case; those of suppliers need the right to manage
  // expenses.
  const isOpen = kind === 'customer' || kit.can.manageExpenses

  // In the digest the key of the balance tells who owes whom and the amount is absolute, so -7
  // becomes credit_with_shop: 7. Its rows are reversed to start with the newest, while the view
  // runs from the oldest. The reversal works on the freshly mapped array and leaves the lines as
  // they are.
  return finish(
    kit,
    {
      title,
      headline: [standing(kit, owed, side)],
      sections: [
        {
          columns: [
            col('التاريخ', 'date'),
            col('البيان'),
            ...side.columns.map((label) => col(label, 'money')),
            col('الرصيد', 'money'),
          ],
          rows: lines.map((line) =>
            row(
              [
                kit.day(line.date),
                labelOf(line),
                moneyOrNothing(kit, line.debit),
                moneyOrNothing(kit, line.credit),
                balanceText(line.balance),
              ],
              { href: kit.href(line.href) },
            ),
          ),
          total: row(['', 'إجمالي الحركة', kit.money(debits), kit.money(credits), balanceText(owed)], {
            strong: true,
          }),
          keepTail: true,
        },
      ],
      notes: [foreign],
      href: isOpen ? link.statement(id, kind === 'supplier') : undefined,
    },
    {
      figures: {
        ...(owed === 0
          ? { balance: 0 }
          : { [owed > 0 ? side.figures.owed : side.figures.credit]: kit.num(Math.abs(owed)) }),
        ...(before !== undefined && { opening: kit.num(before) }),
        [side.figures.debits]: kit.num(debits),
        [side.figures.credits]: kit.num(credits),
      },
      columns: ['date', 'line', side.figures.debits, side.figures.credits, 'balance'],
      rows: lines
        .map((line) => [
          line.date,
          labelOf(line),
          kit.num(line.debit),
          kit.num(line.credit),
          kit.num(line.balance),
        ])
        .reverse(),
      notes: [foreign],
    },
  )
}

/** A supplier's bills and payments all read as entries. */
function accountOf({ ledger, rows }: ReportKit, kind: PartyKind, id: RecordId) {
  // Documents and payments stay empty on this side, because the ledger rows already hold them and
  // passing them again would count them twice.
  if (kind === 'supplier') {
    const { entries, expenses, purchases } = ledger
    const own: AccountEntry[] = supplierLedgerRows(id, entries, expenses, purchases)
    return { documents: NO_ROWS, payments: NO_ROWS, entries: own }
  }
  // Filtering makes a new array, so the sort does not touch the rows of the kit.
  const documents = rows()
    .filter(({ customerId }) => customerId === id)
    .sort((a, b) => compareText(a.date, b.date))
  // Payments are tied to a document and are found through its id. One whose document is not among
  // these rows does not enter the statement.
  const ids = new Set(documents.map((document) => document.id))
  return {
    documents,
    payments: (ledger.payments ?? NO_ROWS).filter(({ invoiceId }) => ids.has(invoiceId)),
    entries: (ledger.entries ?? NO_ROWS).filter(({ party, partyId }) => party === kind && partyId === id),
  }
}

/**
 * Picks label and tone from the sign of the balance. The amount is shown without a minus, as the
 * label already says whose favour it is in.
 */
function standing(
  { money }: ReportKit,
  owed: MoneyAmount,
  side: (typeof SIDES)[keyof typeof SIDES],
): ReportFigure {
  if (owed === 0) return { label: 'الحساب مسدَّد', value: money(0), tone: 'paid' }
  return owed > 0
    ? { label: side.owed, value: money(owed), tone: 'debt' }
    : { label: side.credit, value: money(-owed), tone: 'paid' }
}

/**
 * Lists what is still open in foreign money, for the note under a supplier's statement.
 */
function foreignNote({ ledger }: ReportKit, supplierId: RecordId): string | undefined {
  const { purchases, entries, expenses } = ledger
  // A supplier without foreign bills is missing from the map and gets the empty list. Bills that
  // are fully paid are dropped.
  const owed = (foreignPayables(purchases, entries, expenses).get(supplierId) ?? NO_ROWS).filter(
    (payable) => payable.owed > 0,
  )
  // No text means no note, where an empty list would leave a sentence without amounts.
  if (owed.length === 0) return undefined
  // Each amount keeps its own symbol and decimals, and they are listed side by side because
  // different currencies cannot be added up. An estimated one is marked as such.
  const texts = owed.map((payable) => {
    const { symbol, decimals } = currencyInfo(payable.currency)
    return `${symbol}${formatMoney(payable.owed, decimals)}${payable.estimated ? ' تقديري' : ''}`
  })
  return `منها بالعملة: ${texts.join('، ')}.`
}

/**
 * The id is missing for the row that gathers customers without an account; that row then has no
 * link.
 */
type AgingParty = { readonly id?: RecordId; readonly name: string; readonly buckets: AgingBuckets }

type Bucket = keyof AgingBuckets

/** Youngest first. */
const AGES: readonly {
  readonly bucket: Bucket
  readonly label: string
  /**
   * The key of this bucket's sum among the digest figures.
   */
  readonly figure: string
  /**
   * What a digest row says when this is the oldest bucket in which the party still owes.
   */
  readonly oldest: string
}[] = [
  { bucket: 'current', label: 'غير مستحقة', figure: 'not_due', oldest: 'not_due' },
  { bucket: 'd30', label: '1–30 يومًا', figure: 'd1_30', oldest: '1-30' },
  { bucket: 'd60', label: '31–60 يومًا', figure: 'd31_60', oldest: '31-60' },
  { bucket: 'd90', label: '61–90 يومًا', figure: 'd61_90', oldest: '61-90' },
  { bucket: 'over90', label: 'أكثر من 90 يومًا', figure: 'over_90', oldest: '90+' },
]

/**
 * Goes through AGES, so a bucket that is not listed there would be missing from the totals as well
 * as from the columns.
 */
const totalOf = (buckets: AgingBuckets) => sumOf(AGES, ({ bucket }) => buckets[bucket])

/**
 * Stands in when the party asked for has no documents or entries, so that the report shows zeros
 * and is not refused.
 */
const NO_DEBTS: AgingBuckets = { current: 0, d30: 0, d60: 0, d90: 0, over90: 0 }

/**
 * The total label is optional. One party's report and the supplier report fall back to the general
 * word.
 */
type AgingWords = { readonly title: string; readonly parties: string; readonly total?: string }

/**
 * Lays out the ageing table for customers and suppliers alike. The totals come in separately from
 * the parties, and the caller must pass totals that cover the same debts as the rows.
 */
function agingReport(
  kit: ReportKit,
  all: readonly AgingParty[],
  totals: AgingBuckets,
  hrefOf: (id: RecordId) => string,
  { title, parties, total: totalLabel = 'الإجمالي' }: AgingWords,
): Report {
  // A party whose buckets add up to zero or less has no row and is not counted. The largest debt
  // comes first.
  const owing = all
    .map((party) => ({ ...party, total: totalOf(party.buckets) }))
    .filter(({ total }) => total > 0)
    .sort((a, b) => b.total - a.total)
  // Adds up the totals handed in, not the rows kept above, so filtering out a party does not
  // change the headline.
  const total = totalOf(totals)
  // The oldest debt decides, however small: anything over 90 days marks the row as a debt,
  // anything from 31 to 90 days as a warning, and younger ones leave it plain.
  const toneOf = ({ over90, d60, d90 }: AgingBuckets) => {
    if (over90 > 0) return 'debt'
    return d60 + d90 > 0 ? 'warn' : undefined
  }

  // The digest gives each party's oldest bucket by searching AGES from the end, which works
  // because that list runs from youngest to oldest. Somebody with 5 not yet due and 15 in d30 is
  // given as 1-30.
  return finish(
    kit,
    {
      title,
      headline: [
        { label: totalLabel, value: kit.money(total), tone: total > 0 ? 'debt' : undefined },
        totals.over90 > 0 && { label: 'أكثر من 90 يومًا', value: kit.money(totals.over90), tone: 'debt' },
        { label: parties, value: qty(owing.length) },
      ],
      sections: [
        {
          columns: [col('الاسم'), ...AGES.map(({ label }) => col(label, 'money')), col('الإجمالي', 'money')],
          rows: owing.map((party) =>
            row(
              [
                party.name,
                ...AGES.map(({ bucket }) => moneyOrNothing(kit, party.buckets[bucket])),
                kit.money(party.total),
              ],
              { tone: toneOf(party.buckets), href: party.id && kit.href(hrefOf(party.id)) },
            ),
          ),
          total: row(['الإجمالي', ...AGES.map(({ bucket }) => kit.money(totals[bucket])), kit.money(total)], {
            strong: true,
          }),
        },
      ],
      href: '/reports',
    },
    {
      figures: {
        total: kit.num(total),
        parties: owing.length,
        ...Object.fromEntries(AGES.map(({ bucket, figure }) => [figure, kit.num(totals[bucket])])),
      },
      columns: ['name', 'total', 'oldest'],
      rows: owing.map((party) => [
        party.name,
        kit.num(party.total),
        AGES.findLast(({ bucket }) => party.buckets[bucket] > 0)?.oldest ?? '',
      ]),
    },
  )
}

/**
 * Ages what customers owe. Both documents and hand-made entries count, and they are joined by
 * customer id, so the grouping and the union of ids below must use the same keys.
 */
export function buildReceivablesAging(kit: ReportKit): Report | Refusal {
  const customer = findParty(kit, 'customer')
  if (isRefusal(customer)) return customer

  // Compares with !== and not with >, so a document whose paid amount exceeds its total stays in
  // and can count against other debts. Quotes are no debt.
  const documents = kit.rows().filter(({ type, total, paid }) => type !== 'quote' && total !== paid)
  const entries = (kit.ledger.entries ?? NO_ROWS).filter(({ party }) => party === 'customer')
  // Documents without a customer fall under the empty id and make one common row.
  const documentsOf = groupBy(documents, ({ customerId = '' }) => customerId)
  const entriesOf = groupBy(entries, ({ partyId }) => partyId)
  // Prefers the name on the customer's record, then the first usable name written on one of the
  // documents, and at last the general word for the nameless.
  const nameOf = (id: RecordId) => {
    if (!id) return 'زبائن بدون حساب'
    const written = documentsOf.get(id)?.find(({ customerName }) => cleanText(customerName))
    return kit.names().customer(id) ?? cleanText(written?.customerName) ?? NAMELESS
  }
  // The set joins the ids of both sources, so a customer with entries and no open document still
  // gets a row, and one who has both gets it once.
  const parties = [...new Set([...documentsOf.keys(), ...entriesOf.keys()])].map((id) => ({
    id: id || undefined,
    name: nameOf(id),
    buckets: agingFor(documentsOf.get(id), kit.today, entriesOf.get(id)),
  }))
  const title = 'أعمار ديون الزبائن'
  // For one customer the totals are his own buckets. Passing the totals of the whole shop would
  // put everybody's debt over a single row.
  if (customer) {
    const own = parties.filter(({ id }) => id === customer.id)
    return agingReport(kit, own, own[0]?.buckets ?? NO_DEBTS, link.customer, {
      title,
      parties: 'عدد الزبائن',
    })
  }
  // The totals are aged from all documents and entries at once, not added up from the rows.
  return agingReport(kit, parties, ageDebts(documents, entries, kit.today), link.customer, {
    title,
    parties: 'عدد الزبائن',
    total: `لك عند ${wordsFor(kit.settings).customers}`,
  })
}

/**
 * The supplier side of the ageing: finds every supplier with a trace in the books, ages each, and
 * hands over to the same table.
 */
export function buildPayablesAging(kit: ReportKit): Report | Refusal {
  const supplier = findParty(kit, 'supplier')
  if (isRefusal(supplier)) return supplier

  const { entries, expenses, purchases } = kit.ledger
  // Names as written on purchases, for suppliers without a record. Where a supplier has several,
  // the last purchase in the list wins, as later pairs overwrite earlier ones in a Map.
  const billedAs = new Map(purchases?.map(({ supplierId, supplierName }) => [supplierId, supplierName]))
  // Collects ids from all three sources, as a supplier may appear in just one of them. The last
  // step turns a missing or empty id into an empty array, which flatMap removes, and the set drops
  // repeats.
  const ids = new Set(
    [
      ...(entries ?? NO_ROWS).map(({ party, partyId }) => (party === 'supplier' ? partyId : undefined)),
      ...(expenses ?? NO_ROWS).map(({ supplierId }) => supplierId),
      ...(purchases ?? NO_ROWS).map(({ supplierId }) => supplierId),
    ].flatMap((id) => id || []),
  )
  // The mapper runs while the set is read, so each supplier is aged once.
  const parties = Array.from(ids, (id) => ({
    id,
    name: kit.names().supplier(id) ?? cleanText(billedAs.get(id)) ?? NAMELESS,
    buckets: payablesAgingFor(id, entries, expenses, purchases, kit.today),
  }))
  const words = { title: 'مستحقات الموردين', parties: 'عدد الموردين' }
  // As with customers, a single supplier brings his own buckets as the totals, or zeros if the
  // books hold nothing on him.
  if (supplier) {
    const own = parties.filter(({ id }) => id === supplier.id)
    return agingReport(kit, own, own[0]?.buckets ?? NO_DEBTS, link.supplier, words)
  }
  return agingReport(kit, parties, agePayables(entries, expenses, purchases, kit.today), link.supplier, words)
}

/** Late enough to be marked as a debt. */
const LONG_LATE = 60

/**
 * Gives each late sale its name and days late up front, so that the view and the digest read the
 * same values.
 */
export function buildOverdue(kit: ReportKit): Report | Refusal {
  const customer = findParty(kit, 'customer')
  if (isRefusal(customer)) return customer

  // Without a customer every row passes. The undated count below uses this list too and so follows
  // the same choice.
  const own = kit.rows().filter(({ customerId }) => !customer || customerId === customer.id)
  // Sorts by due date before mapping, so the first entry is the one that has waited longest. Each
  // document is copied with the two added fields, and the rows of the kit stay unchanged. A
  // missing date counts as today, which is 0 days late.
  const late = own
    .filter(({ overdue }) => overdue)
    .sort((a, b) => compareText(a.dueDate, b.dueDate))
    .map((document) => ({
      ...document,
      name: cleanText(document.customerName) ?? NAMELESS,
      daysLate: daysBetween(document.dueDate ?? kit.today, kit.today),
    }))
  // Counts unpaid sales that have no day to be late from. They appear in a note and not in the
  // total.
  const undated = own.filter(({ type, due, dueDate }) => type === 'sale' && due > 0 && !dueDate).length
  const total = sumOf(late, ({ due }) => due)
  // Reads the first entry, relying on the sort above. It is 0 for an empty list, where the
  // headline drops the figure.
  const oldest = late[0]?.daysLate ?? 0

  // An empty list also has no total row. The count of undated sales enters the digest just when
  // there are some, so a missing key means none.
  return finish(
    kit,
    {
      title: 'المتأخرات',
      headline: [
        { label: 'إجمالي المتأخر', value: kit.money(total), tone: total > 0 ? 'debt' : 'paid' },
        { label: 'عدد الفواتير', value: qty(late.length) },
        late.length > 0 && { label: 'أقدم تأخير', value: counted(oldest, NOUNS.day), tone: 'warn' },
      ],
      sections: [
        {
          columns: [
            col('الزبون'),
            col('الفاتورة'),
            col('الاستحقاق', 'date'),
            col('أيام التأخير', 'number'),
            col('الباقي', 'money'),
          ],
          rows: late.map(({ id, name, number, dueDate = '', daysLate, due }) =>
            row([name, `#${number}`, kit.day(dueDate), qty(daysLate), kit.money(due)], {
              tone: daysLate > LONG_LATE ? 'debt' : 'warn',
              href: kit.href(link.invoice(id)),
            }),
          ),
          total:
            late.length > 0 ? row(['الإجمالي', '', '', '', kit.money(total)], { strong: true }) : undefined,
        },
      ],
      notes: [
        undated > 0 &&
          `${counted(undated, NOUNS.invoice)} غير مدفوعة بدون تاريخ استحقاق، ولا تدخل في المتأخرة.`,
      ],
      href: '/invoices',
    },
    {
      figures: {
        total: kit.num(total),
        count: late.length,
        oldest_days: oldest,
        ...(undated > 0 && { unpaid_without_due_date: undated }),
      },
      columns: ['customer', 'number', 'due', 'days_late', 'remaining'],
      rows: late.map(({ name, number, dueDate = '', daysLate, due }) => [
        name,
        number,
        dueDate,
        daysLate,
        kit.num(due),
      ]),
    },
  )
}
