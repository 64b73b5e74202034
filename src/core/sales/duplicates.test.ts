/*
 * Pins down when two sales count as one entered twice. Small builders make the carried-over totals
 * and the books, and tables of cases then go from reading a paper number, through matching one
 * sale, to listing a customer's pairs. Most cases change one field of a fixture invoice, so they
 * lean on its defaults: two untouched invoices share customer, day and total.
 */
import {
  cleanRef,
  customerDuplicates,
  invoiceDuplicates,
  paperRefOf,
  type saleDuplicates,
} from './duplicates'
import type { InvoiceRecord } from './invoice'
import type { PriorSale } from './priorSale'
import { anInvoice, anInvoiceLine } from './testing/fixtures'

/**
 * Has no `createdAt`, so the check on import time is skipped unless a case sets one. The amount
 * plays no part in matching.
 */
const aPriorSale = (fields: Partial<PriorSale>): PriorSale => ({
  id: 'd-2024-05-07',
  period: 'day',
  date: '2024-05-07',
  sales: 90_000,
  ...fields,
})

const books = (invoices: InvoiceRecord[], priorSales: PriorSale[] = [], startDate?: string) => ({
  invoices,
  priorSales,
  startDate,
})

/**
 * A carried-over total gives its bare id, an invoice its id and the reason, as in "stored ref".
 */
const idsOf = (matches: ReturnType<typeof saleDuplicates>) =>
  matches.map((match) => (match.kind === 'prior' ? match.row.id : `${match.invoice.id} ${match.why}`))

// Spaces go before the leading # does, and only one # is dropped: "##A-7" keeps its second.
it.each([
  ['# ١٢ ٣', '123'],
  ['##A-7', '#a-7'],
  [undefined, ''],
  ['9'.repeat(50), '9'.repeat(40)],
])('compares the paper number %s as %s', (text, ref) => expect(cleanRef(text)).toBe(ref))

// A `paperRef` of blanks still counts as given, so the notes are not consulted. The mark in the
// notes must open them, and the item's name is read only where it is the sole line.
it.each([
  { fields: { paperRef: ' INV 7 ' }, ref: 'inv7' },
  { fields: { paperRef: '  ', notes: '[استيراد #5] نقدًا' }, ref: undefined },
  { fields: { notes: '[استيراد #5] نقدًا' }, ref: '5' },
  { fields: { notes: 'نقدًا [استيراد #5] ' }, ref: undefined },
  { fields: { items: [anInvoiceLine({ name: 'مبيعات من المنظومة السابقة #8' })] }, ref: '8' },
  {
    fields: { items: [anInvoiceLine({ name: 'مبيعات من المنظومة السابقة #8' }), anInvoiceLine()] },
    ref: undefined,
  },
])('reads the paper number $ref from $fields', ({ fields, ref }) =>
  expect(paperRefOf(anInvoice(fields))).toBe(ref),
)

const stored = anInvoice({ id: 'stored', paperRef: '12' })
const alike = anInvoice({ id: 'alike' })

// Matches by paper come first, then those alike in the order of the books. Differing numbers keep
// two sales apart, but a missing one does not: paper 13 rules out `stored` and leaves `alike`.
it.each([
  { case: 'the same paper', probe: { paperRef: '#12' }, found: ['stored ref', 'alike same'] },
  { case: 'another paper', probe: { paperRef: '13' }, found: ['alike same'] },
  { case: 'no paper, but customer, day and total', probe: {}, found: ['alike same', 'stored same'] },
  { case: 'another customer with the same paper', probe: { paperRef: '12', customerId: 'other' }, found: [] },
  { case: 'nobody with the same paper', probe: { paperRef: '12', customerId: '' }, found: ['stored ref'] },
  { case: 'a sale of nothing', probe: { total: 0 }, found: [] },
  { case: 'a quote', probe: { type: 'quote' as const }, found: [] },
  { case: 'one that is known to be another', probe: { notDuplicateOf: ['alike'] }, found: ['stored same'] },
])('finds $found for $case', ({ probe, found }) => {
  // The probe is in the books too, so each case also shows that a sale never matches itself.
  const invoice = anInvoice({ id: 'probe', ...probe })
  expect(idsOf(invoiceDuplicates(invoice, books([alike, invoice, stored])))).toEqual(found)
})

it('takes a sale whose goods have come back for no double of the one written in its stead', () => {
  const voided = anInvoice({ id: 'voided' })
  // `sourceId` and the line's index tie each returned line to the one it came from.
  const items = voided.items.map((line, sourceLine) => ({ ...line, sourceId: 'voided', sourceLine }))
  const back = anInvoice({ id: 'back', type: 'return', items })
  const again = anInvoice({ id: 'again' })
  const matches = (documents: InvoiceRecord[]) =>
    [voided, again].map((sale) => invoiceDuplicates(sale, books(documents)).length)
  expect(matches([voided, again])).toEqual([1, 1])
  // The first zero comes from the early exit for a sale that is undone, the second from dropping
  // such a sale among the matches.
  expect(matches([voided, back, again])).toEqual([0, 0])
})

it.each([
  { other: 'another schedule', recurringId: 'fees', found: 0 },
  { other: 'the same schedule', recurringId: 'rent', found: 1 },
  { other: 'no schedule', recurringId: undefined, found: 1 },
])('takes a sale of $other for the double of a recurring one: $found', ({ recurringId, found }) => {
  const [run, other] = [
    anInvoice({ id: 'run', recurringId: 'rent' }),
    anInvoice({ id: 'other', recurringId }),
  ]
  // One suspect stands for the pair, since the second sale's match was already told under the
  // first.
  expect(customerDuplicates('customer-1', books([run, other]))).toHaveLength(found)
})

it.each([
  { case: 'its own day', row: {}, found: true },
  { case: 'another day', row: { date: '2024-05-08' }, found: false },
  { case: 'its month', row: { period: 'month' as const, date: '2024-05-01' }, found: true },
  {
    case: 'its month, after the books began',
    row: { period: 'month' as const },
    start: '2024-05-01',
    found: false,
  },
  { case: 'a total imported after it was written', row: { createdAt: '2024-06-01T00:00:00Z' }, found: false },
  { case: 'a total imported before', row: { createdAt: '2024-05-01T00:00:00Z' }, found: true },
])('a carried-over total of $case', ({ row, start, found }) => {
  // Import times are compared with this one: a row created at the same moment or later cannot
  // include the sale.
  const sale = anInvoice({ createdAt: '2024-05-07T10:00:00Z' })
  expect(invoiceDuplicates(sale, books([sale], [aPriorSale(row)], start))).toHaveLength(found ? 1 : 0)
})

it('lists a pair once on the customer, and not at all once either is marked', () => {
  const [a, b] = [anInvoice({ id: 'a' }), anInvoice({ id: 'b' })]
  expect(customerDuplicates('customer-1', books([a, b])).map(({ invoice }) => invoice.id)).toEqual(['a'])
  // The mark is on `b` alone, yet `a` must not report `b` either, so it is read from both sides.
  expect(customerDuplicates('customer-1', books([a, { ...b, notDuplicateOf: ['a'] }]))).toEqual([])
})
