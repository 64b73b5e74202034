/** How old the debts are, party by party: those of customers, and those to suppliers. */
import { type AgingBuckets, ageDebts } from '@/core/parties/debtors'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { cleanText, type RecordId } from '@/core/records/record'
import { agePayables, agingFor, payablesAgingBySupplier } from '@/core/reports/aging'
import type { ReportTone } from '@/core/reports/reportView'
import { isSettled } from '@/core/sales/payment'
import { wordsFor } from '@/core/trade/words'
import { sumOf } from '@/core/values/numbers'
import { finish } from '@/features/reports/finish'
import { isRefusal, link, qty, type Refusal, type Report, type ReportKit, row } from '@/features/reports/kit'
import { columnsFor, tableOf } from '@/features/reports/table'
import { findParty } from '@/features/reports/target'
import { NAMELESS } from './trade'

/**
 * The id is left out for debts that belong to no account, and such a row gets no link.
 */
type AgingParty = { readonly id?: RecordId; readonly name: string; readonly buckets: AgingBuckets }

type Bucket = keyof AgingBuckets

/** Youngest first. */
const AGES: readonly {
  /**
   * Each age has one heading for the table, one name among the total figures and one value for the
   * oldest column. The order matters: the columns, the total row and the search for the oldest
   * debt all rely on youngest first.
   */
  readonly bucket: Bucket
  readonly label: string
  readonly figure: string
  readonly oldest: string
}[] = [
  { bucket: 'current', label: 'غير مستحقة', figure: 'not_due', oldest: 'not_due' },
  { bucket: 'd30', label: '1–30 يومًا', figure: 'd1_30', oldest: '1-30' },
  { bucket: 'd60', label: '31–60 يومًا', figure: 'd31_60', oldest: '31-60' },
  { bucket: 'd90', label: '61–90 يومًا', figure: 'd61_90', oldest: '61-90' },
  { bucket: 'over90', label: 'أكثر من 90 يومًا', figure: 'over_90', oldest: '90+' },
]

const totalOf = (buckets: AgingBuckets) => sumOf(AGES, ({ bucket }) => buckets[bucket])

/**
 * Used when the asked party has no aging row, so that its report shows zeros.
 */
const NO_DEBTS: AgingBuckets = { current: 0, d30: 0, d60: 0, d90: 0, over90: 0 }

type AgingWords = { readonly title: string; readonly parties: string; readonly total?: string }

/**
 * Shared by customers and suppliers. The totals come from the caller and are printed as given, not
 * added up from the rows, so a caller who narrows the parties must narrow the totals too.
 */
function agingReport(
  kit: ReportKit,
  all: readonly AgingParty[],
  totals: AgingBuckets,
  hrefOf: (id: RecordId) => string,
  { title, parties, total: totalLabel = 'الإجمالي' }: AgingWords,
): Report {
  // Parties whose five buckets sum to zero or less are left out, and the largest debt comes first.
  const owing = all
    .map((party) => ({ ...party, total: totalOf(party.buckets) }))
    .filter(({ total }) => total > 0)
    .sort((a, b) => b.total - a.total)
  const total = totalOf(totals)
  const { text, money, owed } = columnsFor<(typeof owing)[number]>(kit)
  const list = tableOf(
    owing,
    [
      text('الاسم', 'name', ({ name }) => name),
      ...AGES.map(({ bucket, label }) => owed(label, undefined, ({ buckets }) => buckets[bucket])),
      money('الإجمالي', 'total', (party) => party.total),
      {
        name: 'oldest',
        // Searching from the end finds the oldest age that still holds money: with 100 not due, 50
        // in d30 and nothing later, the value is 1-30.
        value: ({ buckets }) => AGES.findLast(({ bucket }) => buckets[bucket] > 0)?.oldest ?? '',
      },
    ],
    ({ id, buckets }) => ({ tone: toneOf(buckets), href: id && kit.href(hrefOf(id)) }),
  )
  // The five ages and then the sum, in the order of the columns above. The label cell is put in
  // front when the row is built.
  const totalCells = [...AGES.map(({ bucket }) => totals[bucket]), total].map(kit.money)

  return finish(
    kit,
    {
      title,
      headline: [
        { label: totalLabel, value: kit.money(total), tone: total > 0 ? 'debt' : undefined },
        totals.over90 > 0 && { label: 'أكثر من 90 يومًا', value: kit.money(totals.over90), tone: 'debt' },
        { label: parties, value: qty(owing.length) },
      ],
      sections: [{ ...list.view, total: row(['الإجمالي', ...totalCells], { strong: true }) }],
      href: '/reports',
    },
    {
      figures: {
        total: kit.num(total),
        parties: owing.length,
        ...Object.fromEntries(AGES.map(({ bucket, figure }) => [figure, kit.num(totals[bucket])])),
      },
      ...list.digest,
    },
  )
}

/**
 * The oldest debt decides: anything over 90 days is red, and otherwise money between 31 and 90
 * days gives a warning. With d60 at 20 and over90 at 0 the row is a warning; with d30 alone it has
 * no tone.
 */
function toneOf({ over90, d60, d90 }: AgingBuckets): ReportTone | undefined {
  if (over90 > 0) return 'debt'
  return d60 + d90 > 0 ? 'warn' : undefined
}

export function buildReceivablesAging(kit: ReportKit): Report | Refusal {
  const customer = findParty(kit, 'customer')
  if (isRefusal(customer)) return customer

  const { payments } = kit.ledger
  // A quote is not a debt, and a settled document has nothing left to age.
  const documents = kit.rows().filter((each) => each.type !== 'quote' && !isSettled(each, payments))
  const entries = (kit.ledger.entries ?? NO_ROWS).filter(({ party }) => party === 'customer')
  // Documents without a customer gather under the empty id, which is named and unlinked further
  // down.
  const documentsOf = groupBy(documents, ({ customerId = '' }) => customerId)
  const entriesOf = groupBy(entries, ({ partyId }) => partyId)
  // The name on the account comes first, then the first usable name written on a document, then
  // the general word for the nameless.
  const nameOf = (id: RecordId) => {
    if (!id) return 'زبائن بدون حساب'
    const written = documentsOf.get(id)?.find(({ customerName }) => cleanText(customerName))
    return kit.names().customer(id) ?? cleanText(written?.customerName) ?? NAMELESS
  }
  // The set joins both sources, so a customer with only ledger entries, or only documents, still
  // gets one row. The empty id turns into undefined here, which keeps a link from being built for
  // it.
  const parties = [...new Set([...documentsOf.keys(), ...entriesOf.keys()])].map((id) => ({
    id: id || undefined,
    name: nameOf(id),
    buckets: agingFor(documentsOf.get(id), kit.today, entriesOf.get(id)),
  }))
  const title = 'أعمار ديون الزبائن'
  if (customer) {
    // For one customer, both the rows and the totals shrink to that customer's own buckets.
    const own = parties.filter(({ id }) => id === customer.id)
    return agingReport(kit, own, own[0]?.buckets ?? NO_DEBTS, link.customer, {
      title,
      parties: 'عدد الزبائن',
    })
  }
  // For everyone, the totals are worked out from the same documents and entries that made the
  // rows.
  return agingReport(kit, parties, ageDebts(documents, entries, kit.today), link.customer, {
    title,
    parties: 'عدد الزبائن',
    total: `لك عند ${wordsFor(kit.settings).customers}`,
  })
}

export function buildPayablesAging(kit: ReportKit): Report | Refusal {
  const supplier = findParty(kit, 'supplier')
  if (isRefusal(supplier)) return supplier

  const { entries, expenses, purchases } = kit.ledger
  // A fallback for suppliers without a name in the records. If a supplier's name differs between
  // purchases, the last one in the list stays, and with no purchases the map is empty.
  const billedAs = new Map(purchases?.map(({ supplierId, supplierName }) => [supplierId, supplierName]))
  const bySupplier = payablesAgingBySupplier(entries, expenses, purchases, kit.today)
  const parties = Array.from(bySupplier, ([id, buckets]) => ({
    id,
    name: kit.names().supplier(id) ?? cleanText(billedAs.get(id)) ?? NAMELESS,
    buckets,
  }))
  const words = { title: 'مستحقات الموردين', parties: 'عدد الموردين' }
  // As with customers, a chosen supplier's totals are its own buckets, or zeros when it has none.
  if (supplier) {
    const own = parties.filter(({ id }) => id === supplier.id)
    return agingReport(kit, own, own[0]?.buckets ?? NO_DEBTS, link.supplier, words)
  }
  return agingReport(kit, parties, agePayables(entries, expenses, purchases, kit.today), link.supplier, words)
}
