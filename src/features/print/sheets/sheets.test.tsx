/*
 * Draws whole documents to markup, through the same lookup by kind for each, and checks what a
 * reader would find on them. Fixtures supply invoices and closings, and the real consolidation and
 * totals work out their sums, so sheets and arithmetic are tested together. Most checks read the
 * bare text, where neighbouring cells run into one another; those on stamp, logo, colour and
 * separate figures need the markup. Amounts are given in thousandths, so 92_000 is printed as 92.
 */
import { consolidate } from '@/core/parties/consolidation'
import { aClosing, anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { computeTotals } from '@/core/sales/totals'
import { mergeSettings } from '@/core/settings/settings'
import { sumOf } from '@/core/values/numbers'
import { kindOf, type PrintDoc } from '@/features/print/documents'
import { markupOf } from '@/features/print/page/markup'

const SHOP = { merchantName: 'محل النور', logo: 'data:image/png;base64,AA' }
const STAMP = { kind: 'stamp', src: 'data:image/png;base64,BB', placement: 'footer-end', scale: 1 } as const

/**
 * The design is merged over the shop, so a test can change the template or the decimals and keep
 * name and logo. Paper and scale are fixed at A4 and 1.
 */
function drawn(doc: PrintDoc, design: object = {}): string {
  const settings = mergeSettings({ ...SHOP, ...design })
  return markupOf(kindOf(doc).draw(doc, { settings, paper: 'a4', box: { paper: 'a4' }, k: 1 }))
}

/**
 * Tags go without leaving a space, so a name and the quantity in the next cell read as one run.
 * Runs of white space become one space, which lets the patterns ignore line breaks.
 */
const textOf = (html: string) => html.replace(/<[^>]+>/g, '').replace(/\s+/g, ' ')

/**
 * 10 × 10_000 makes the subtotal of 100_000, and the discount of 8_000 brings it to 92_000.
 */
const sale = anInvoice({
  items: [anInvoiceLine({ name: 'أرز', qty: 10, unitPrice: 10_000, unit: 'كيس' })],
  discount: { mode: 'amount', value: 8_000 },
  subtotal: 100_000,
  total: 92_000,
})
/**
 * 92_000 bought less 20_000 paid carries 72_000 forward. The account stands at 80_000, so 8_000 of
 * it lies outside this invoice.
 */
const closing: PrintDoc = {
  kind: 'closing',
  closing: aClosing({ totalSales: 92_000, totalPaid: 20_000, carried: 72_000, account: 80_000 }),
  consolidation: consolidate([sale]),
  rows: [],
  marks: [STAMP],
}

it('stamps a final invoice, and says how its goods come to its sum', () => {
  const html = drawn(closing)
  expect(html).toContain('data-mark="stamp"')
  expect(textOf(html)).toContain('أرز10 كيس')
  expect(textOf(html)).toMatch(/المجموع100 .*الخصم-8 .*الصافي92 .*المشتريات92 .*المدفوع-20 .*المرحَّل72 /)
  expect(textOf(html)).toMatch(/المرحَّل72 .*خارج هذه الفاتورة8 .*الحساب كله80 /)

  // From 72 carried to an account of -47 the rest is -47 - 72 = -119. The credit itself is printed
  // as 47, its direction told by the label.
  const inCredit = { ...closing, closing: { ...closing.closing, account: -47_000 } }
  expect(textOf(drawn(inCredit))).toMatch(/المرحَّل72 .*خارج هذه الفاتورة-119 .*رصيد له47 /)
})

it('says why the goods of a final invoice come to less than all that was bought', () => {
  // Of 10 sold 4 come back, so the goods show 6 and need the note on returns.
  const items = [anInvoiceLine({ name: 'أرز', qty: 4, unitPrice: 10_000, unit: 'كيس' })]
  const consolidation = consolidate([sale, anInvoice({ type: 'return', items, total: 40_000 })])
  expect(textOf(drawn({ ...closing, consolidation }))).toMatch(/أرز6 كيس.*الكميات بعد خصم الرواجع/)
})

it('says why less is left of a sale than was not paid', () => {
  // 92 less 20 paid would leave 72. Only 50 remain, so the sheet has to account for 22 taken off
  // by a return.
  const invoice = { ...sale, paid: 20_000, remaining: 50_000, status: 'unpaid', overdue: false } as const
  for (const template of ['classic', 'form']) {
    const text = textOf(drawn({ kind: 'invoice', invoice, payments: [] }, { template }))
    expect(text).toMatch(/الإجمالي92 .*المدفوع20 .*خُصم براجع− 22 .*المتبقي50 /)
  }
})

it.each([
  { written: 0, shown: 3 },
  { written: 3, shown: 0 },
  { written: 2, shown: 0 },
  { written: 3, shown: 2 },
])(
  'prints lines that add up to their total: written with $written decimals, $shown shown by now',
  (decimals) => {
    // Unrounded, the lines are 4.125, 0.6875, 0.6875 and 1.375, together 6.875. Each rounded alone
    // to two decimals they would make 6.89, which is the kind of gap this test rules out.
    const items = [3, 0.5, 0.5, 1].map((qty) => anInvoiceLine({ qty, unitPrice: 1_375 }))
    // The total is settled with the decimals in force when the invoice was written, while drawing
    // uses those shown by now.
    const { subtotal, total } = computeTotals(items, undefined, decimals.written)
    const invoice = {
      ...anInvoice({ items, subtotal, total }),
      paid: total,
      remaining: 0,
      status: 'paid',
      overdue: false,
    } as const
    for (const template of ['classic', 'form']) {
      const html = drawn({ kind: 'invoice', invoice, payments: [] }, { template, decimals: decimals.shown })
      // The unit price, in full or rounded to two decimals, marks the rows of goods and leaves out
      // the head and the sums.
      const rows = html.split('<tr').filter((row) => row.includes('1.375') || row.includes('1.38'))
      // The line total is the first number in the last cell of its row.
      const amounts = rows.map((row) =>
        Number(textOf(row.slice(row.lastIndexOf('<td'))).match(/[\d.]+/)?.[0]),
      )
      expect(amounts).toHaveLength(4)
      expect(sumOf(amounts, (amount) => amount * 1_000)).toBe(total)
    }
  },
)

it('names the documents of a receipt in the order in which they are read', () => {
  const receipt = { variant: 'receipt', amount: 1_000, date: '2026-03-10' } as const
  const html = drawn({
    kind: 'voucher',
    vouchers: [
      { ...receipt, forNumbers: ['12', '15'] },
      { ...receipt, forNumbers: ['5'] },
    ],
  })
  expect(textOf(html)).toMatch(/فواتير رقم 12، 15.*فاتورة رقم 5/)
  // Not known is not settled.
  expect(textOf(html)).not.toContain('المتبقي')
  // Within one run of figures the second would stand first.
  expect(html).not.toContain('12، 15')
  expect(html).toContain(SHOP.logo)
})

it('names the return for which money is given back', () => {
  // Drawn once without a note and once with one, as a note must not displace the number of the
  // return.
  const refund = { variant: 'payout', amount: 1_000, date: '2026-03-10', forNumber: 'R-6' } as const
  for (const template of ['classic', 'form']) {
    const html = drawn({ kind: 'voucher', vouchers: [refund, { ...refund, note: 'تالف' }] }, { template })
    expect(textOf(html)).toMatch(/وذلك عن:?راجع رقم R-6.*راجع رقم R-6 · تالف/)
  }
})

it.each([
  { label: 'تسوية', note: 'خصم عن بضاعة تالفة', told: 'تسوية · خصم عن بضاعة تالفة' },
  { label: 'فرق صرف', note: 'فرق صرف على الدفعة', told: 'فرق صرف على الدفعة' },
  { label: 'فاتورة مورّد', note: 'فاتورة شراء 12', href: '/purchase/p', told: 'فاتورة مورّد' },
])('explains what has no paper of its own on a statement: $told', ({ told, ...movement }) => {
  // With no debit, its cell is empty: credit 1 and balance -1 run together as "1-1" for both kinds
  // of party.
  const line = { key: 'a', date: '2026-03-10', ...movement, debit: 0, credit: 1_000, balance: -1_000 }
  const props = { name: 'سالم', lines: [line], to: '2026-03-10' }
  for (const party of ['customer', 'supplier'] as const) {
    expect(textOf(drawn({ kind: 'statement', party, props }))).toContain(`10/03/2026${told}1-1`)
  }
})

it('gives every document the head of the chosen layout', () => {
  const chips = ['classic', 'minimal', 'letterhead'].map((template) => {
    // Cut at the first table, so that colours further down do not count. Each pair tells whether
    // the logo stands before the name and whether the head has white text.
    const head = drawn(closing, { template }).split('<table')[0] ?? ''
    return [head.indexOf(SHOP.logo) < head.indexOf(SHOP.merchantName), head.includes('color:#ffffff')]
  })
  expect(chips).toEqual([
    [true, true],
    [true, false],
    [false, true],
  ])
})
