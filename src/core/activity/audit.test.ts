/*
 * Checks what the audit trail keeps of a record, which changes of the settings it notes, and how
 * an event reads to people. Snapshots and settings changes are compared with toStrictEqual, so a
 * key left behind with the value undefined fails as well.
 */
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { approvalText } from './auditEvent'
import { auditLines } from './auditLines'
import { settingsChange } from './changes'
import { invoiceMoved, invoiceSnapshot, memberSnapshot } from './snapshots'

const money = (amount: number) => `${amount / 1000} د.ل`

describe('snapshots', () => {
  it('keep forty lines of an invoice, and nothing blank or zero but its total', () => {
    const line = { name: 'سكر', qty: 2, unitPrice: 0 }
    // Forty-five lines go in and forty come out, each without costAtSale. A price of zero within a
    // line stays; the zero discount and tax rate go.
    const invoice = anInvoice({
      customerName: '',
      total: 0,
      discount: { mode: 'percent', value: 0 },
      taxRate: 0,
      items: Array(45).fill(anInvoiceLine({ ...line, costAtSale: 900 })),
    })
    const { number, type, date } = invoice
    expect(invoiceSnapshot(invoice)).toStrictEqual({
      number,
      type,
      date,
      total: 0,
      items: Array(40).fill(line),
    })
  })

  it('show an edit of the money, not one of the notes', () => {
    const invoice = anInvoice({ total: 5_000 })
    expect(invoiceMoved(invoice, { ...invoice, total: 4_000 })).toBe(true)
    expect(invoiceMoved(invoice, { ...invoice, notes: 'عاجل' })).toBe(false)
  })

  it('leave out grants that grant nothing', () => {
    expect(memberSnapshot({ role: 'cashier', grants: {} })).toStrictEqual({ role: 'cashier' })
  })
})

describe('settingsChange', () => {
  const current = { decimals: 3, numberPrefix: 'A', pos: { a: 1, b: 2 } }

  // Equal values, `theme`, which is not audited, and a map whose keys merely stand in another
  // order are no change. In the third row numberPrefix is named without a value, so it goes from A
  // to null.
  it.each([
    { patch: { decimals: 3, theme: {} }, change: undefined },
    { patch: { pos: { b: 2, a: 1 } }, change: undefined },
    {
      patch: { booksClosedThrough: '2026-01-31', numberPrefix: undefined },
      change: {
        before: { numberPrefix: 'A', booksClosedThrough: null },
        after: { numberPrefix: null, booksClosedThrough: '2026-01-31' },
      },
    },
  ])('for $patch', ({ patch, change }) => {
    expect(settingsChange(current, patch)).toStrictEqual(change)
  })
})

describe('auditLines', () => {
  it('lists what differs, and hides the cost from those who may not see it', () => {
    // A note of null equals a missing one, so it makes no line.
    const event = {
      before: { name: 'سكر', salePrice: 2_000, costPrice: 1_000, note: null },
      after: { name: 'سكر', salePrice: 2_500, costPrice: 1_500 },
    }
    const price = { label: 'سعر البيع', before: '2 د.ل', after: '2.5 د.ل' }
    expect(auditLines(event, money)).toEqual([
      price,
      { label: 'سعر الشراء', before: '1 د.ل', after: '1.5 د.ل' },
    ])
    expect(auditLines(event, money, { seeCost: false })).toEqual([price])
    expect(auditLines({ before: { keepCost: 1, dropCost: 2 } }, money, { seeCost: false })).toEqual([])
  })

  // A null entry keeps its place, with blanks and a price of zero. Refused grants are counted too,
  // and the JSON of `pos` is cut at 120 characters: two that open it and 118 of the text.
  it.each([
    ['items', [{ name: 'سكر', qty: 2, unitPrice: 1_500 }, null], '2 × سكر @ 1.5 د.ل،  ×  @ 0 د.ل'],
    ['items', [{ name: 'كولا', qty: 0.208333333333, unitPrice: 30_000 }], '0.208333 × كولا @ 30 د.ل'],
    ['prices', [{ name: 'سكر', from: 2_000, to: 1_000 }], 'سكر: 2 د.ل ← 1 د.ل'],
    ['discount', { mode: 'percent', value: 10 }, '10%'],
    ['discount', { mode: 'amount', value: 3_000 }, '3 د.ل'],
    ['grants', { a: true, b: false, c: true }, '3 مخصّصة'],
    ['docs', ['7', 'R-8'], '7، R-8'],
    ['count', 3_000, '3000'],
    ['pos', ['x'.repeat(200)], `["${'x'.repeat(118)}`],
  ])('shows %s', (key, value, before) => {
    expect(auditLines({ before: { [key]: value } }, money)).toEqual([{ label: expect.any(String), before }])
  })
})

// `offline` wins over a name, and an approver known only by id is called a manager.
it.each([
  [undefined, undefined],
  [{ offline: true, byName: 'علي' }, 'بلا موافقة، دون اتصال'],
  [{ byName: 'علي' }, 'بموافقة علي'],
  [{ by: 'u1' }, 'بموافقة مدير'],
])('tells the approval %j', (approval, text) => {
  expect(approvalText({ approval })).toBe(text)
})
