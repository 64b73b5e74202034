/*
 * Checks the statements, the ageing of debts and the overdue list through the same entry points
 * the reports use: reportOf where a report is expected, ask where a refusal may come back. Most
 * cases add a single record to the shared shop, so an expected figure is the shop's own balance
 * plus or minus that record. View and digest are often checked together, since one words the
 * direction of a debt and the other puts it into the name of the figure.
 */
import { anInvoice, anInvoiceLine, aPartyEntry } from '@/core/sales/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { capabilitiesOf } from '@/core/team/capabilities'
import { ask, headlineOf, reportOf, SHOP } from '@/features/reports/testing/shop'
import type { StoreSnapshot } from '@/store/state/snapshot'

/**
 * Adds one document to the shop's own. It belongs to Huda unless the fields say otherwise, because
 * they are spread last and win.
 */
const withSale = (fields: Parameters<typeof anInvoice>[0]): StoreSnapshot => ({
  ...SHOP,
  invoices: [
    ...(SHOP.invoices ?? []),
    anInvoice({ id: 'more', customerId: 'huda', customerName: 'هدى', ...fields }),
  ],
})

describe('the statement of one party', () => {
  // The 25 from before the period is a line of its own, and the payment of 10 brings it to 15. It
  // counts as opening in the digest, so debit stays 0.
  it('runs from what a customer owed before the period', () => {
    const { view, digest } = reportOf('customer_statement', { target: 'سالم', from: '2024-05-11' })
    expect(headlineOf(view)).toEqual({ 'الرصيد المستحق': '15' })
    expect(view.sections[0]?.rows.map(({ cells }) => cells)).toEqual([
      ['11/05/2024', 'رصيد ما قبل الفترة', '·', '·', '25'],
      ['12/05/2024', 'دفعة #3', '·', '10', '15'],
    ])
    expect(digest.figures).toEqual({ owes_shop: 15, opening: 25, debit: 0, credit: 10 })
  })

  // The entry is negative, yet no minus sign may appear: the label, the word after the amount and
  // the digest key tell the direction. The target is given by id here and by name above.
  it('words a credit as his', () => {
    const ledger = { ...SHOP, entries: [aPartyEntry({ partyId: 'huda', amount: -7_000 })] }
    const { view, digest } = reportOf('customer_statement', { target: 'huda', ledger })
    expect(headlineOf(view)).toEqual({ 'الرصيد لصالح الزبون': '7' })
    expect(view.sections[0]?.total?.cells.at(-1)).toBe('7 له')
    expect(digest.figures).toMatchObject({ credit_with_shop: 7 })
  })

  it('says what a supplier is still owed in his own currency', () => {
    // 10_000 at a rate of 5 is 50_000 in the shop's money, which raises the 140 already owed to
    // 190. The note repeats the open part in dollars.
    const imported = aPurchase({
      id: 'usd',
      supplierId: 'oasis',
      currency: 'USD',
      rate: 5,
      owedForeign: 10_000,
      goodsTotal: 50_000,
    })
    const ledger = { ...SHOP, purchases: [...(SHOP.purchases ?? []), imported] }
    // Without the right to manage expenses the supplier statement must lose its link, while the
    // report itself still opens.
    const can = { ...capabilitiesOf('owner'), manageExpenses: false }
    const { view } = reportOf('supplier_statement', { target: 'oasis', ledger, can })
    expect(headlineOf(view)).toEqual({ 'المتبقي علينا': '190' })
    expect(view.notes).toEqual(['منها بالعملة: $10.'])
    expect(view.href).toBeUndefined()
  })

  // A missing target and an unknown one are different refusals. Salem is a customer, so a search
  // among suppliers does not find him.
  it('must be told whose', () => {
    expect(ask('customer_statement')).toEqual({ error: 'target_required' })
    expect(ask('supplier_statement', { target: 'سالم' })).toEqual({ error: 'not_found', candidates: [] })
  })
})

describe('the age of debts', () => {
  // The sale from January is more than 90 days old and takes the debt tone, while 15 in the
  // youngest overdue bucket has none. The rows run from the largest total down, and 40 + 15 gives
  // the 55.
  it('puts each debt where it belongs, and the total is what everybody owes', () => {
    const { view, digest } = reportOf('receivables_aging', {
      ledger: withSale({ date: '2024-01-01', total: 40_000 }),
    })
    expect(view.sections[0]?.rows.map(({ cells, tone }) => [cells[0], cells.at(-1), tone])).toEqual([
      ['هدى', '40', 'debt'],
      ['سالم', '15', undefined],
    ])
    expect(digest.figures).toMatchObject({ total: 55, parties: 2, d1_30: 15, over_90: 40 })
    expect(digest.rows?.[0]).toEqual(['هدى', 40, '90+'])
  })

  // A known customer without debts is an answer, with zeros and no parties counted; an unknown
  // name is a refusal.
  it('shows one who owes nothing as zeros, and refuses a stranger', () => {
    expect(headlineOf(reportOf('receivables_aging', { target: 'huda' }).view)).toEqual({
      الإجمالي: '0',
      'عدد الزبائن': '0',
    })
    expect(ask('receivables_aging', { target: 'غريب' })).toMatchObject({ error: 'not_found' })
  })

  it('ages what the shop owes in the same way', () => {
    expect(reportOf('payables_aging').digest.figures).toMatchObject({ total: 140, parties: 1, d31_60: 140 })
  })
})

describe('what is late', () => {
  // The returned line points at the sale through sourceId, so its 5 comes off the 15 and leaves 10
  // late.
  it('asks only for what has not come back', () => {
    const items = [
      anInvoiceLine({ productId: 'sugar', name: 'سكر', qty: 1, unitPrice: 5_000, sourceId: 'credit' }),
    ]
    const ledger = withSale({ type: 'return', date: '2024-05-16', customerId: 'salem', items })
    const { view } = reportOf('overdue', { ledger })
    expect(headlineOf(view)).toEqual({ 'إجمالي المتأخر': '10', 'عدد الفواتير': '1', 'أقدم تأخير': '5 أيام' })
  })

  // With nothing late the table is gone altogether and the unpaid sale is told in the note alone.
  it('counts apart the sales that have no day to be late from', () => {
    const { view } = reportOf('overdue', { target: 'هدى', ledger: withSale({}) })
    expect(headlineOf(view)).toMatchObject({ 'إجمالي المتأخر': '0' })
    expect(view.sections).toEqual([])
    expect(view.notes).toEqual(['فاتورة واحدة غير مدفوعة بدون تاريخ استحقاق، ولا تدخل في المتأخرة.'])
  })
})
