/*
 * Plays returns through the whole screen and then checks the stored invoices, payments, stock and
 * account balance. One group is about money: how much goes back when a sale was part paid,
 * discounted, corrected or paid from credit. The others cover how goods are grouped, the units
 * they are counted in, and whether they reach the shelf. Most cases seed a business, press the
 * buttons by their Arabic labels and wait until the return is stored.
 */
import { fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'

import { deleteProducts } from '@/books/catalogue/deleteProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import type { InvoiceInput } from '@/books/sales/invoiceRecord'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { accountBalanceOf } from '@/core/parties/remaining'
import { aProject } from '@/core/projects/testing/fixtures'
import { aCustomer, anInvoice, anInvoiceLine, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { sumOf } from '@/core/values/numbers'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import * as leaving from '@/ui/page/useLeaveQuestion'
import { Return } from './Return'

/**
 * Prices are in thousandths, so this one reads as 1,200 on the screen.
 */
const phone = anInvoiceLine({ productId: 'phone', name: 'هاتف', qty: 1, unitPrice: 1_200_000 })
const charger = anInvoiceLine({ productId: 'charger', name: 'شاحن', qty: 1, unitPrice: 45_000 })

/**
 * A walk-in sale with no customer. Cases that need an account spread it and put a customerId over
 * it.
 */
const sale = anInvoice({
  customerId: undefined,
  customerName: '',
  items: [phone, charger],
  total: 1_245_000,
})

/** From the page of the sale, one piece of the goods with this place in the list. */
async function takeBack(at: number, customerId?: string, condition?: string): Promise<void> {
  // Without a customerId the screen is opened as for a walk-in customer.
  await renderAsync(<Return invoiceId={sale.id} customerId={customerId} />)
  // There is one such button for each row, so `at` counts rows in the order shown, not in the
  // order of the sale's items.
  const more = screen.getAllByRole('button', { name: 'زد' })[at]
  if (more) await fireEventAsync.press(more)
  if (condition) await fireEventAsync.press(screen.getByText(condition))
  // Counted before saving, so that the wait below can tell that one more invoice has been stored.
  const before = getData().invoices?.length ?? 0
  const save = screen.getByRole('button', { name: 'حفظ الراجع' })
  // This is the wording used when there is no separate share to choose, as when all that is left
  // of the sale comes back. Cases without a discount skip the block.
  const ofDiscount = screen.queryByRole('radio', { name: 'كانت خصمًا على هذه البضاعة' })
  if (ofDiscount) {
    // Saving before the question is answered must be refused with a message; after the answer the
    // same button goes through.
    await fireEventAsync.press(save)
    await screen.findByText(/^قل أولًا/)
    await fireEventAsync.press(ofDiscount)
  }
  await fireEventAsync.press(save)
  await waitFor(() => expect(getData().invoices).toHaveLength(before + 1))
  // Some cases call this several times, so the screen is taken down before the next one is drawn.
  await screen.unmountAsync()
}

// There is no navigation around a single screen.
jest.spyOn(leaving, 'useLeaveQuestion').mockReturnValue((leave) => leave())
jest.spyOn(router, 'replace').mockImplementation()

// With 1_000_000 paid, the phone comes back first and leaves a charger worth 45_000 in the sale.
// So 955_000 is handed back, and the last 45_000 follows with the charger. Together that is what
// was paid.
it.each([
  { when: 'that was paid', paid: 1_245_000, handedBack: [1_200_000, 45_000] },
  { when: 'with a rest to pay', paid: 1_000_000, handedBack: [955_000, 45_000] },
])(
  'gives a walk-in customer, who has no account, all that is his for part of a sale $when',
  async ({ paid, handedBack }) => {
    await openTestBusiness({ invoices: [sale], payments: [aPayment({ amount: paid })] })
    // By name: the charger, then the phone.
    await takeBack(1)
    // The phone is gone from the list by now, so the charger is the one row left.
    await takeBack(0)
    const returns = getData().invoices?.filter(({ type }) => type === 'return') ?? []
    // A refund is a payment on the return itself, so it is found by the return's id and not by
    // that of the sale.
    const refunds = returns.map(
      ({ id }) => getData().payments?.find(({ invoiceId }) => invoiceId === id)?.amount,
    )
    // Sorting without a comparator goes by text, which is enough here: both sides are sorted
    // alike, so the order of saving doesn't matter.
    expect(refunds.sort()).toEqual([...handedBack].sort())
    expect(returns.map(({ total }) => total).sort()).toEqual([1_200_000, 45_000].sort())
  },
)

it.each([
  { what: 'the rest was taken off her account', paid: 1_000_000, refunds: [{ amount: 1_000_000 }] },
  { what: 'the whole debt was waived', paid: 0, refunds: [] },
])('hands a customer back only what she paid, where $what', async ({ paid, refunds }) => {
  // Negative, because it lowers her debt: -200_000 where 1_000_000 was paid, and the full
  // -1_200_000 where nothing was.
  const amount = paid - phone.unitPrice
  await openTestBusiness({
    customers: [aCustomer()],
    invoices: [anInvoice({ ...sale, customerId: 'customer-1', items: [phone], total: phone.unitPrice })],
    payments: paid > 0 ? [aPayment({ amount: paid })] : [],
    entries: [aPartyEntry({ kind: 'adjustment', amount })],
  })
  await takeBack(0, 'customer-1')
  expect(getData().payments?.filter(({ invoiceId }) => invoiceId !== sale.id)).toMatchObject(refunds)
  // The adjustment has to end with the goods. Were it left standing, the account would show that
  // amount in her favour.
  expect(accountBalanceOf(getData(), 'customer-1')).toBe(0)
})

// Ten of the hundred bags are worth 280_000. A discount of 300_000 on the whole sale takes a
// tenth, 30_000, off that and leaves 250_000. Had it been on these bags alone, it swallows the
// full 280_000 and nothing is handed back.
it.each([
  { on: 'كانت خصمًا على الفاتورة كلها', refund: 250_000 },
  { on: 'كانت خصمًا على هذه البضاعة وحدها', refund: 0 },
])('hands back $refund for a tenth of the goods, where the discount $on', async ({ on, refund }) => {
  const bags = anInvoiceLine({ name: 'جمبري', qty: 100, unitPrice: 28_000 })
  await openTestBusiness({
    customers: [aCustomer()],
    invoices: [anInvoice({ ...sale, customerId: 'customer-1', items: [bags], total: 2_800_000 })],
    payments: [aPayment({ amount: 2_500_000 })],
    entries: [aPartyEntry({ kind: 'adjustment', amount: -300_000 })],
  })
  await renderAsync(<Return invoiceId={sale.id} customerId="customer-1" />)
  await fireEventAsync.changeText(screen.getByLabelText('الكمية: جمبري'), '10')
  expect(screen.getByText(/^نزل دينه 300/)).toBeVisible()
  // No sum to hand back is promised until the question of the discount is answered, since the
  // answer decides it.
  expect(screen.queryByText(/^يُعاد له/)).toBeNull()
  await fireEventAsync.press(screen.getByRole('radio', { name: on }))
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ الراجع' }))
  await waitFor(() => expect(getData().invoices).toHaveLength(2))
  const refunds = getData().payments?.filter(({ invoiceId }) => invoiceId !== sale.id)
  // Summed, so that the case with no refund payment at all gives 0 rather than undefined.
  expect(sumOf(refunds ?? [], ({ amount }) => amount)).toBe(refund)
  expect(accountBalanceOf(getData(), 'customer-1')).toBe(0)
})

it('hands back less for the rest, where the first of it came back at a price that was corrected since', async () => {
  await openTestBusiness({ customers: [aCustomer()] })
  // Both calls save under the same id, so the second corrects the sale instead of adding another.
  const sell = (unitPrice: number, paid: Partial<InvoiceInput>) =>
    saveInvoice(anInvoiceInput({ id: sale.id, items: [{ ...phone, qty: 2, unitPrice }], ...paid }))
  await sell(1_200, { initialPaid: 2_400 })
  const allocations = [{ invoiceId: sale.id, lineIndex: 0, qty: 1 }]
  await createCustomerReturn(anInvoiceInput(), { allocations, refundCash: 1_200 })
  // The price falls to 1_000 after one phone was already refunded at 1_200. Of the 2_000 now paid
  // in all, 800 is left for the second phone.
  await sell(1_000, { paidInAll: 2_000 })
  await takeBack(0, 'customer-1')
  const refunds = getData().payments?.filter(({ invoiceId }) => invoiceId !== sale.id)
  // Sorted as text, which puts 1_200 before 800.
  expect(refunds?.map(({ amount }) => amount).sort()).toEqual([1_200, 800])
  expect(accountBalanceOf(getData(), 'customer-1')).toBe(0)
})

it('brings goods of a project back apart from the same goods of her other sales', async () => {
  // The two sales differ in nothing but their id and their project, so the project alone can keep
  // the rows apart.
  const bought = { ...sale, customerId: 'customer-1', items: [phone], total: phone.unitPrice }
  await openTestBusiness({
    customers: [aCustomer()],
    projects: [aProject({ id: 'villa', name: 'فيلا الهادي' })],
    invoices: [anInvoice({ ...bought, projectId: 'villa' }), anInvoice({ ...bought, id: 'other' })],
  })
  // Opened with no invoiceId, the screen offers goods from all of her sales.
  await renderAsync(<Return customerId="customer-1" />)
  screen.getByText('فيلا الهادي')
  const [ofProject] = screen.getAllByRole('button', { name: 'زد' })
  if (ofProject) await fireEventAsync.press(ofProject)
  // Picking from the project blocks exactly one row, the same phone from the other sale.
  expect(screen.getAllByText('ليس من المشروع نفسه، سجّل له راجعًا منفصلًا.')).toHaveLength(1)
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ الراجع' }))
  await waitFor(() => expect(getData().invoices).toHaveLength(3))
  expect(getData().invoices).toContainEqual(expect.objectContaining({ type: 'return', projectId: 'villa' }))
})

it('tells goods of changing prices apart by the days on which they were sold, the newest first', async () => {
  // The price of 30_000 comes twice, on the first and the third day. Four sales therefore make
  // three rows, and that row names both days.
  const sold = [
    { date: '2026-03-01', unitPrice: 30_000 },
    { date: '2026-03-02', unitPrice: 28_500 },
    { date: '2026-03-03', unitPrice: 30_000 },
    { date: '2026-03-04', unitPrice: 31_000 },
  ]
  const invoices = sold.map(({ date, unitPrice }) =>
    anInvoice({ id: date, date, items: [anInvoiceLine({ name: 'طماطم', unitPrice }), charger] }),
  )
  await openTestBusiness({ customers: [aCustomer()], invoices })
  await renderAsync(<Return customerId="customer-1" />)
  const rows = screen.getAllByLabelText('طماطم')
  // The `\D` ends the price, so that 30 can't match the start of a longer number. Where a row has
  // two days, the pattern also fixes the later one first.
  const told = [/31\D.*04\/03\/2026/, /30\D.*03\/03\/2026.*01\/03\/2026/, /28\.5\D.*02\/03\/2026/]
  expect(rows).toHaveLength(told.length)
  told.forEach((text, at) => {
    expect(rows[at]).toHaveTextContent(text)
  })
  // The charger had one price throughout, so its row needs no dates to tell it apart.
  expect(screen.getByLabelText('شاحن')).not.toHaveTextContent(/2026/)
})

it('takes back a whole box that was sold before its unit had a name', async () => {
  // The stock of 5 and the price of 20_000 are for whole boxes, as the product has no unit yet.
  const boxes = { id: 'pills', name: 'أقراص', unit: undefined, stock: 5, costPrice: 9_000, salePrice: 20_000 }
  await openTestBusiness({ catalog: [aProduct(boxes)] })
  const items = [anInvoiceLine({ productId: 'pills', name: 'أقراص', qty: 2, unitPrice: 20_000 })]
  await saveInvoice(
    anInvoiceInput({ id: 'early', customerId: undefined, customerName: '', items, initialPaid: 40_000 }),
  )
  const packs = [{ unit: 'علبة', per: 10 }]
  // From here on the product is counted in pills. `countedBy` says that what was counted before
  // was boxes of 10, and the old sale has to be read in that light.
  await saveProduct({ id: 'pills', name: 'أقراص', unit: 'حبة', packs }, '', {
    countedBy: { unit: 'علبة', per: 10 },
  })
  await renderAsync(<Return invoiceId="early" />)
  await fireEventAsync.press(screen.getByRole('button', { name: 'زد' }))
  expect(screen.getByText(/علبة \(10 حبة\)/)).toBeVisible()
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ الراجع' }))
  await waitFor(() => expect(getData().invoices).toHaveLength(2))
  // One press takes back a box at the 20_000 it was sold for, not a single pill.
  expect(getData().invoices).toContainEqual(expect.objectContaining({ type: 'return', total: 20_000 }))
})

it('puts what was paid out of her credit back there, and says so', async () => {
  const total = phone.unitPrice
  await openTestBusiness({
    customers: [aCustomer()],
    invoices: [anInvoice({ ...sale, customerId: 'customer-1', items: [phone], total })],
    payments: [aPayment({ amount: total, fromBalance: true, batchId: 'spent' })],
    entries: [
      aPartyEntry({ id: 'advance', kind: 'credit', amount: -total }),
      aPartyEntry({ id: 'spent', kind: 'credit', amount: total, batchId: 'spent' }),
    ],
  })
  await renderAsync(<Return invoiceId={sale.id} customerId="customer-1" />)
  await fireEventAsync.press(screen.getByRole('button', { name: 'زد' }))
  expect(screen.getByText(/^يُضاف 1,200.* إلى رصيده، ولا يُعاد له مال الآن/)).toBeVisible()
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ الراجع' }))
  await waitFor(() => expect(getData().invoices).toHaveLength(2))
  // The one payment is still that of the sale, so no money went out. Her balance returns to
  // -1_200_000, the credit she had before she bought.
  expect(getData().payments).toHaveLength(1)
  expect(accountBalanceOf(getData(), 'customer-1')).toBe(-total)
})

it('takes goods back in the crate in which they were sold, or by the kilo', async () => {
  // Eight crates hold 200 kilos, so a crate is 25 kilos and comes to 50_000 at 2_000 a kilo.
  const crates = { name: 'طماطم', unit: 'كغ', qty: 200, unitPrice: 2_000, packUnit: 'صندوق', packQty: 8 }
  await openTestBusiness({
    invoices: [anInvoice({ ...sale, items: [anInvoiceLine(crates)], total: 400_000 })],
  })
  await takeBack(0)
  const back = () => getData().invoices?.find(({ type }) => type === 'return')
  expect(back()).toMatchObject({ total: 50_000, items: [{ qty: 25, packUnit: 'صندوق', packQty: 1 }] })

  await renderAsync(<Return invoiceId={sale.id} />)
  // One crate is back already, so 175 kilos are left, shown as 7 crates until the unit is changed.
  expect(screen.getByText(/متاح للإرجاع 7 صندوق/)).toBeVisible()
  await fireEventAsync.press(screen.getByRole('button', { name: 'زد' }))
  await fireEventAsync.press(screen.getByRole('button', { name: /^الوحدة/ }))
  await fireEventAsync.press(screen.getByText('كغ'))
  expect(screen.getByText(/متاح للإرجاع/)).toHaveTextContent(/175/)
  // The typed number survives the change of unit: 1 crate turns into 1 kilo, not into 25.
  expect(screen.getByLabelText('الكمية: طماطم').props.value).toBe('1')
})

it('takes tiles that were sold by the metre back in cartons', async () => {
  // Of the 10 metres sold, 6 cartons make 8.64 and leave 1.36 over, while a pallet of 72 is more
  // than the sale held.
  const packs = [
    { unit: 'كرتونة', per: 1.44 },
    { unit: 'طبلية', per: 72 },
  ]
  const metres = { productId: 'tiles', name: 'رخام', unit: 'متر مربع', qty: 10, unitPrice: 45_000 }
  // The line was sold by the metre and names no pack, so the cartons can come from the catalogue
  // alone, which is read while the packs module is on.
  await openTestBusiness({
    settings: { modules: ['packs'] },
    catalog: [aProduct({ id: 'tiles', unit: 'متر مربع', packs, stock: 5 })],
    invoices: [anInvoice({ ...sale, items: [anInvoiceLine(metres)], total: 450_000 })],
  })
  await renderAsync(<Return invoiceId={sale.id} />)
  await fireEventAsync.press(screen.getByRole('button', { name: /^الوحدة/ }))
  // Not that much was sold.
  expect(screen.queryByText(/^طبلية/)).toBeNull()
  await fireEventAsync.press(screen.getByText('كرتونة (1.44 متر مربع)'))
  // The price follows the unit too: 45 a metre times 1.44 is 64.8 a carton.
  expect(screen.getByText(/متاح للإرجاع/)).toHaveTextContent(/64\.8\D.* 6 كرتونة و1\.36 متر مربع/)
  for (const _ of [1, 2]) await fireEventAsync.press(screen.getByRole('button', { name: 'زد' }))
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ الراجع' }))
  await waitFor(() => expect(getData().invoices).toHaveLength(2))
  // Two cartons are 2.88 metres, worth 129_600, and they raise the stock from 5 to 7.88.
  expect(getData().invoices).toContainEqual(expect.objectContaining({ type: 'return', total: 129_600 }))
  expect(storedRow('catalog', 'tiles')?.stock).toBe(7.88)
})

it('refuses a number above what can come back, until its unit is chosen or it is corrected', async () => {
  // Two rolls of 100 metres each. The number is first read in rolls, so 37 is far too many, though
  // 37 metres would be fine.
  const cable = { name: 'كابل', unit: 'متر', qty: 200, unitPrice: 3_800, packUnit: 'لفة', packQty: 2 }
  const older = { name: 'خرطوم', unit: 'لفة', qty: 2, unitPrice: 400_000 }
  const items = [anInvoiceLine(cable), anInvoiceLine(older)]
  await openTestBusiness({ invoices: [anInvoice({ ...sale, items, total: 1_560_000 })] })
  await renderAsync(<Return invoiceId={sale.id} />)
  const type = (name: string, text: string) =>
    fireEventAsync.changeText(screen.getByLabelText(`الكمية: ${name}`), text)
  const save = () => fireEventAsync.press(screen.getByRole('button', { name: 'حفظ الراجع' }))
  // Finding a single picker also shows that the hose has none, since a second match would make the
  // query throw.
  expect(screen.getByRole('button', { name: /^الوحدة/ })).toBeVisible()

  await type('كابل', '37')
  // What was typed stays as it is and is not cut down to 2, so that he can correct the unit
  // instead of the number.
  expect(screen.getByLabelText('الكمية: كابل').props.value).toBe('37')
  expect(screen.getByText('كتبت 37 لفة، ولا يمكن أن يرجع أكثر من 2 لفة.')).toBeVisible()
  await type('خرطوم', '1')
  await save()
  expect(await screen.findByText('صحّح أولًا كمية «كابل».')).toBeVisible()
  // One row with too many stops the whole return, even though the hose beside it was valid.
  expect(getData().invoices).toHaveLength(1)

  await fireEventAsync.press(screen.getByRole('button', { name: /^الوحدة/ }))
  await fireEventAsync.press(screen.getByText('متر'))
  await type('خرطوم', '30')
  expect(screen.getByText('كتبت 30 لفة، ولا يمكن أن يرجع أكثر من 2 لفة.')).toBeVisible()
  // Emptying the field takes the hose out of the return, and with it the row that stood in the
  // way.
  await type('خرطوم', '')
  await save()
  await waitFor(() => expect(getData().invoices).toHaveLength(2))
  const back = getData().invoices?.find(({ type }) => type === 'return')
  // Now 37 counts as metres: at 3_800 each that is 140_600.
  expect(back).toMatchObject({ total: 140_600, items: [{ name: 'كابل', qty: 37 }] })
})

// Nothing but the type of business is set. The advice hangs on the purchaseReturns module, so the
// case rests on which types have it by default.
it.each([
  { businessType: 'retail', isTold: true },
  { businessType: 'cafe', isTold: false },
] as const)('tells a $businessType how damaged goods get to the supplier: $isTold', async (row) => {
  const { businessType, isTold } = row
  await openTestBusiness({ settings: { businessType }, invoices: [sale] })
  await renderAsync(<Return invoiceId={sale.id} />)
  const [more] = screen.getAllByRole('button', { name: 'زد' })
  if (more) await fireEventAsync.press(more)
  // While the goods still count as sound there is no advice, whatever the business. Pressing the
  // condition marks them as damaged.
  expect(screen.queryByText(/للمورّد/)).toBeNull()
  await fireEventAsync.press(screen.getByText('سليم، يعود للمخزون'))
  expect(screen.queryByText(/^ستُرجعه للمورّد؟/) !== null).toBe(isTold)
})

it('tells of what was made for the customer that its paper would come back, not the cards', async () => {
  // The recipe sits on the line of the sale, and that is what makes the cards count as made to
  // order. The charger has none.
  const recipe = { uses: [{ productId: 'paper', qty: 4, cost: 250 }], absorbed: 0 }
  const cards = anInvoiceLine({ productId: 'cards', name: 'بطاقات عمل', recipe })
  await openTestBusiness({ invoices: [anInvoice({ ...sale, items: [cards, charger] })] })
  await renderAsync(<Return invoiceId={sale.id} />)
  const told = () => screen.queryAllByText(/ما صُنع منه/).length
  for (const more of screen.getAllByRole('button', { name: 'زد' })) await fireEventAsync.press(more)
  // Both rows are picked and sound, yet just the cards carry the note. Marked as damaged, they
  // lose it, for then no material goes back either.
  expect(told()).toBe(1)
  for (const sound of screen.getAllByText('سليم، يعود للمخزون')) await fireEventAsync.press(sound)
  expect(told()).toBe(0)
})

it('says that goods of a deleted product go to no shelf, and brings the product back if wished', async () => {
  const goods = { catalog: [aProduct({ id: 'phone', stock: 1 }), aProduct({ id: 'charger', stock: 5 })] }
  await openTestBusiness(goods)
  const { id, customerId, customerName, items } = sale
  // Sold through saveInvoice rather than seeded, so that the stock really falls: the phone to 0
  // and the charger to 4. The deletion that follows treats the two differently for it.
  await saveInvoice(anInvoiceInput({ id, customerId, customerName, items }))
  await deleteProducts(['phone', 'charger'])
  await renderAsync(<Return invoiceId={sale.id} />)
  for (const more of screen.getAllByRole('button', { name: 'زد' })) await fireEventAsync.press(more)
  expect(screen.queryByText('سليم، يعود للمخزون')).toBeNull()
  // Of the chargers, some were given up with their product.
  expect(screen.getAllByText(/^هذا الصنف محذوف، فلا يعود إلى المخزون/)).toHaveLength(2)
  // The query wants a single match, so it also shows that the charger, deleted with pieces in
  // stock, offers no way back.
  await fireEventAsync.press(screen.getByRole('button', { name: 'أعده إلى الأصناف' }))
  expect(await screen.findByText('سليم، يعود للمخزون')).toBeVisible()
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ الراجع' }))
  await waitFor(() => expect(getData().invoices).toHaveLength(2))
  // The phone is back in the catalogue and rose from 0 to 1 with the return. The charger was
  // returned as well, but its product stays deleted.
  expect(getData().catalog).toMatchObject([{ id: 'phone', stock: 1 }])
})

it('says that ready-made goods go to no shelf once their product takes its ingredients', async () => {
  await openTestBusiness({ catalog: [aProduct({ id: 'phone' }), aProduct({ id: 'charger' })] })
  const { id, customerId, customerName, items } = sale
  await saveInvoice(anInvoiceInput({ id, customerId, customerName, items }))
  // After the sale the charger stops being counted and is made from a phone instead. Its sold
  // piece was ready-made, so there is no stock of its own to go to.
  await saveProduct({ id: 'charger', name: 'شاحن', trackStock: false, recipe: aRecipe({ phone: 1 }) })
  await renderAsync(<Return invoiceId={sale.id} />)
  for (const more of screen.getAllByRole('button', { name: 'زد' })) await fireEventAsync.press(more)
  // Just the phone is still asked about its condition; the charger shows the note instead.
  expect(screen.getAllByText('سليم، يعود للمخزون')).toHaveLength(1)
  expect(screen.getByText(/فلا يعود الجاهز إلى المخزون/)).toBeVisible()
})

it('takes a meal for used up, unless told otherwise, but not a drink off the shelf', async () => {
  // One pizza takes one cheese, so the stock of cheese tells whether a returned pizza was treated
  // as used up.
  const recipe = { uses: [{ productId: 'cheese', qty: 1, cost: 2_000 }], absorbed: 0 }
  const pizza = anInvoiceLine({ productId: 'pizza', name: 'بيتزا', qty: 2, recipe })
  const tea = anInvoiceLine({ productId: 'tea', name: 'شاي' })
  const cola = anInvoiceLine({ productId: 'cola', name: 'كولا', qty: 2 })
  await openTestBusiness({
    invoices: [anInvoice({ ...sale, orderId: 'order-1', items: [pizza, tea, cola] })],
    catalog: [
      aProduct({ id: 'cheese', stock: 8 }),
      aProduct({ id: 'cola', stock: 8 }),
      aProduct({ id: 'tea', trackStock: false }),
    ],
  })
  const stock = () => ['cheese', 'cola'].map((id) => storedRow('catalog', id)?.stock)
  await takeBack(0)
  await takeBack(2)
  // The pizza came back with nothing pressed and left the cheese at 8, while the cola went to the
  // shelf and made 9.
  expect(stock()).toEqual([8, 9])
  // Nobody counts the tea, but its cost is lost.
  await takeBack(1)
  expect(getData().invoices?.flatMap(({ items }) => items)).toContainEqual(
    expect.objectContaining({ name: 'شاي', restock: false }),
  )

  // The label shows the present state, so pressing it switches the pizza to sound. Its cheese then
  // goes back and makes 9.
  await takeBack(0, undefined, 'تالف، لا يعود للمخزون')
  expect(stock()).toEqual([9, 9])
})
