/*
 * Drives the purchase screen as a user does: cases fill a test business, draw the bill, press and
 * type by accessible name, then check the words shown, the rows stored or the accounts worked out
 * from them. Each one starts from the business of the outer beforeEach, which some replace with
 * their own. Changes from elsewhere are made through the books' own functions while the screen is
 * open, and stored results are read once the writes are answered. Money is stored in thousandths,
 * so a typed 48 is 48_000.
 */
import { act, fireEventAsync, renderAsync, screen } from '@testing-library/react-native'
import { router } from 'expo-router'

import { deleteProducts } from '@/books/catalogue/deleteProducts'
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { undoMergeOf } from '@/books/catalogue/merge/unmergeProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { saveExpense } from '@/books/expenses/saveExpense'
import { deleteEntry } from '@/books/parties/deleteEntry'
import { addCredit, addSupplierBill } from '@/books/parties/entries'
import { deleteProject } from '@/books/projects/projects'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { saveCount } from '@/books/stock/adjustments'
import { saveBatch } from '@/books/stock/batches'
import { receiveUnits } from '@/books/stock/serialUnits'
import { writeOffStock } from '@/books/stock/writeOffs'
import { nextMoment } from '@/books/testing/nextMoment'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { anExpense, aShift } from '@/core/money/testing/fixtures'
import { openBillsOf, openDebtsOf } from '@/core/parties/openBills'
import { aProject } from '@/core/projects/testing/fixtures'
import { NO_ROWS } from '@/core/records/lists'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aRecipe, aSerialUnit } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import * as alerts from '@/platform/device/alerts'
import { createCell } from '@/store/base/cell'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import { settingsNow } from '@/store/views/settings'
import { keepDraft } from '@/store/writes/drafts'
import { requireUid } from '@/store/writes/paths'
import { PartingWord } from '@/ui/notices/PartingWord'
import * as leaving from '@/ui/page/useLeaveQuestion'
import { beginBill } from './begunBill'
import { PURCHASE_DRAFT } from './formDraft'
import { NewPurchase } from './NewPurchase'
import { formOf } from './purchaseForm'
import { blankLine } from './purchaseLine'
import { saveForm } from './saveForm'
import { aForm } from './testing/fixtures'

// It asks the navigation, and there is none around a single screen.
jest.spyOn(leaving, 'useLeaveQuestion').mockImplementation()

/**
 * The bill that beforeEach stores. Cases spread it to change a field under the same id, and their
 * figures rest on its 5 pieces at 2, so 10 in all, from the supplier stored beside it.
 */
const bill = aPurchase()

/**
 * Three presses: open the picker, take the product, confirm. The first line has its own opener,
 * while later ones are added by the button whose name is passed in. The product is matched by the
 * start of its name only, since the row's spoken name goes on after it.
 */
async function choose(name: string, button = 'اختر الصنف') {
  for (const pressed of [button, new RegExp(`^${name}`), 'أضف إلى الفاتورة'])
    await fireEventAsync.press(await screen.findByRole('button', { name: pressed }))
}

/** `rest` is what the foot says is left for the supplier. */
async function savePromising(rest: string | undefined) {
  // Looks before the press, at what the user is promised while the form still stands. The pattern
  // wants the figure as the last number of the text and a non-digit before it, so 160 does not
  // pass for 60. Without a rest there must be no such line at all.
  const [promised] = screen.queryAllByText(/الباقي للمورّد/)
  if (rest) expect(promised).toHaveTextContent(new RegExp(`\\D${rest}\\D*$`))
  else expect(promised).toBeUndefined()
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  // The press alone does not end a save; callers read stored rows right after this.
  await writesAnswered()
}

// There is no navigation around the screen here, so going back is stubbed, and cases can check
// that it was asked for.
beforeEach(async () => {
  jest.spyOn(router, 'canGoBack').mockReturnValue(true)
  jest.spyOn(router, 'back').mockImplementation()
  // Opens a fresh business, whereas seed adds to the one that is open or replaces rows of the same
  // id. A case that needs empty books therefore opens its own.
  await openTestBusiness({
    catalog: [aProduct()],
    suppliers: [aSupplier({ id: 'supplier', name: 'شركة إزمير' })],
    purchases: [bill],
  })
})

// Two boxes are typed at 48 each while a box holds 12, and the box then grows to 24. The save must
// go by the new size: 2 x 24 = 48 pieces at 48_000 / 24 = 2_000. By the old one it would be 24
// pieces at 4_000.
it('brings whole boxes with the first bill, though they turn out to hold more while it is open', async () => {
  const cups = aProduct({ name: 'أكواب', stock: 0, costPrice: 0, packs: [{ unit: 'علبة', per: 12 }] })
  await openTestBusiness({ settings: { modules: ['packs'] }, catalog: [cups] })
  await renderAsync(<NewPurchase />)
  await choose('أكواب')
  for (const name of [/^وحدة الشراء/, /^علبة/])
    await fireEventAsync.press(await screen.findByRole('button', { name }))
  await fireEventAsync.changeText(screen.getByLabelText('الكمية، أكواب'), '2')
  await fireEventAsync.changeText(screen.getByLabelText('سعر الشراء، أكواب'), '48')
  // Changes the product from outside, after quantity and price are typed, so only the save can
  // take the new size into account.
  await act(async () => void (await saveProduct({ ...cups, packs: [{ unit: 'علبة', per: 24 }] })))
  await savePromising(undefined)
  expect(storedRow('catalog', cups.id)).toMatchObject({ stock: 48, costPrice: 2_000 })
})

// A product made to order takes its ingredients from stock when it is sold. The hint about this
// must vanish as soon as the product is counted itself, with the bill still open.
it('says how to sell ready-made ones of what is made to order, and not their ingredients once more', async () => {
  const oil = aProduct({ id: 'oil', name: 'زيت', stock: 100, costPrice: 700 })
  const roll = aProduct({ name: 'رول', trackStock: false, stock: 0, recipe: aRecipe({ oil: 10 }) })
  await openTestBusiness({ catalog: [{ ...oil, costAnchor: { qty: 100, cost: 700 } }, roll] })
  await renderAsync(<NewPurchase />)
  await choose('رول')
  await fireEventAsync.changeText(screen.getByLabelText('الكمية، رول'), '10')
  await fireEventAsync.changeText(screen.getByLabelText('سعر الشراء، رول'), '5')
  expect(screen.getByText(/^يُخصم بيعه من مكوناته/)).toBeOnTheScreen()
  await act(async () => void (await saveProduct({ id: roll.id, name: 'رول', trackStock: true })))
  expect(screen.queryByText(/^يُخصم بيعه من مكوناته/)).toBeNull()
  await savePromising(undefined)
  // Sells 4 of the 10 that were bought, at the cost they came in for.
  const items = [anInvoiceLine({ productId: roll.id, qty: 4, costAtSale: 5_000 })]
  await act(async () => void (await saveInvoice(anInvoiceInput({ items }))))
  expect(storedRow('catalog', roll.id)).toMatchObject({ stock: 6, costPrice: 5_000 })
  const inTheBooks = balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)
  // Six rolls at 5 and all 100 of the oil are left. Had the sale used the recipe as well, 4 x 10
  // of oil at 700, another 28_000, would be gone.
  expect(inTheBooks).toBe(6 * 5_000 + 100 * 700)
})

// An undefined id opens a new bill, and the two rows differ in what the parting word says.
it.each([
  { what: 'a new bill', id: undefined, says: 'حُفظت فاتورة شراء 1' },
  { what: 'a changed one', id: bill.id, says: 'حُفظت التعديلات على فاتورة شراء 1' },
])('leaves word over the next page that $what is saved', async ({ id, says }) => {
  // The parting word is drawn beside the page and not by it, for it has to outlive the page that
  // is left.
  await renderAsync(
    <>
      <NewPurchase id={id} />
      <PartingWord />
    </>,
  )
  // The stored bill is saved as it stands; a new one needs goods first.
  if (!id) await choose('أرز')
  await fireEventAsync.press(await screen.findByRole('button', { name: 'حفظ' }))
  await writesAnswered()
  expect(router.back).toHaveBeenCalled()
  expect(screen.getByText(says)).toBeOnTheScreen()
})

// The form was opened on one state of the bill and another is stored by the time it is saved.
// Saving over it would lose the other phone's change, so the user is told and offered the stored
// bill.
it('offers to open anew what another phone has changed meanwhile', async () => {
  await renderAsync(<NewPurchase id={bill.id} />)
  const save = await screen.findByRole('button', { name: 'حفظ' })
  expect(screen.getByText('شركة إزمير')).toBeTruthy()
  // Saves the same bill past the open form, with a quantity that occurs nowhere else on the page.
  await act(async () => void (await savePurchase({ ...bill, items: [aPurchaseItem({ qty: 77 })] })))

  await fireEventAsync.press(save)
  expect(await screen.findByText(/^تغيّر هذا المستند في مكان آخر/)).toBeTruthy()
  await fireEventAsync.press(screen.getByRole('button', { name: 'اترك تعديلي وافتحه من جديد' }))
  // Opening anew drops what the form held and reads the stored row, so its 77 shows.
  expect(await screen.findByDisplayValue('77')).toBeTruthy()
})

// Once two products are one, a bill of the dropped one cannot be changed until the merge is
// undone. The form must survive the refusal: the price typed before it is saved afterwards without
// being typed again.
it('leads to the trash for a bill from before a merge, and saves what was typed once that is taken back', async () => {
  const none = { stock: 0, costPrice: 0 }
  await openTestBusiness({
    catalog: [aProduct({ id: 'kept', ...none }), aProduct({ id: 'dropped', ...none })],
  })
  // The bill takes the id of its product, so "dropped" below names both.
  const goods = (productId: string, unitCost: number) => {
    const items = [aPurchaseItem({ productId, qty: 10, unitCost })]
    return savePurchase(aPurchase({ id: productId, date: isoDay(), items, goodsTotal: 10 * unitCost }))
  }
  // The order matters: both products are bought, and 4 of one are written off, before they become
  // one.
  await act(async () => {
    await goods('kept', 2_500)
    await goods('dropped', 35_000)
    await writeOffStock({ productId: 'dropped', qty: 4, kind: 'damaged' })
    await mergeProducts('kept', 'dropped')
  })
  // The way to the trash is only recorded and not taken, so the form stays on the screen.
  const push = jest.spyOn(router, 'push').mockImplementation()
  await renderAsync(<NewPurchase id="dropped" />)
  await fireEventAsync.changeText(await screen.findByLabelText(/^سعر الشراء/), '3.5')
  const save = () => fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  await save()
  await fireEventAsync.press(await screen.findByRole('button', { name: 'افتح سلة المحذوفات' }))
  expect(push).toHaveBeenCalledWith('/trash')

  // Undoes the merge while the form is open; the second save goes through and stores the 3.5 that
  // was typed before.
  await act(async () => void (await undoMergeOf('dropped')))
  await save()
  await writesAnswered()
  expect(storedRow('purchases', 'dropped')?.items).toMatchObject([{ productId: 'dropped', unitCost: 3_500 }])
})

// The last bill had 20 bundles at 15.5 in 2 cartons, so a carton cost 155. The line starts in
// cartons again, and 15.8 is far closer to one bundle, while 158 fits the carton.
it('doubts the price of a piece that is typed for a carton, once nothing more is typed', async () => {
  const packs = [{ unit: 'كرتونة', per: 10 }]
  const bought = { qty: 20, unitCost: 15_500, packUnit: 'كرتونة', packQty: 2 }
  await openTestBusiness({
    catalog: [aProduct({ name: 'ورق', unit: 'ربطة', packs, salePrice: 20_000 })],
    purchases: [aPurchase({ items: [aPurchaseItem(bought)] })],
  })
  await renderAsync(<NewPurchase />)
  await choose('ورق')
  const typePrice = (price: string) =>
    fireEventAsync.changeText(screen.getByLabelText('سعر الشراء، ورق'), price)
  const doubt = /أقرب إلى سعر «ربطة» منه إلى سعر «كرتونة \(10 ربطة\)»/
  await typePrice('15.8')
  // Queried at once the doubt must be absent, and found with waiting it must come: it appears only
  // when typing has paused.
  expect(screen.queryByText(doubt)).toBeNull()
  expect(await screen.findByText(doubt)).toBeOnTheScreen()
  await typePrice('158')
  expect(screen.queryByText(doubt)).toBeNull()
})

// Sugar has no pack that the price could belong to, so only the sale price of 5 a kilo can raise
// the doubt. A typed 220 is far above it and 4.4 is not.
it('doubts the price of a sack for goods of which nobody has said what one holds', async () => {
  await openTestBusiness({ catalog: [aProduct({ name: 'سكر', unit: 'كغ', salePrice: 5_000 })] })
  await renderAsync(<NewPurchase />)
  await choose('سكر')
  const typePrice = (price: string) =>
    fireEventAsync.changeText(screen.getByLabelText('سعر الشراء، سكر'), price)
  const doubt = /^السعر أعلى بكثير من سعر بيع «كغ»/
  await typePrice('220')
  expect(await screen.findByText(doubt)).toBeOnTheScreen()
  await typePrice('4.4')
  expect(screen.queryByText(doubt)).toBeNull()
})

// With a sale price of 0 there is nothing to measure by but the last cost of 2. The two rows must
// end in the same doubt, whether or not the goods also come in a larger unit.
it.each([
  { goods: 'by the kilo', unit: 'كغ', packs: undefined },
  { goods: 'that also come by the sack', unit: 'كغ', packs: [{ unit: 'شوال', per: 50 }] },
])('doubts a digit too many in the price of goods $goods that are for no sale', async ({ unit, packs }) => {
  const flour = aProduct({ name: 'دقيق', unit, packs, salePrice: 0, costPrice: 2_000 })
  await openTestBusiness({ catalog: [flour] })
  await renderAsync(<NewPurchase />)
  await choose('دقيق')
  const typePrice = (price: string) =>
    fireEventAsync.changeText(screen.getByLabelText('سعر الشراء، دقيق'), price)
  // The blank after the 2 in the pattern keeps a quoted 20 or 200 from passing as the last cost.
  const doubt = /^السعر أضعاف ما كان آخر مرة \(2 /
  await typePrice('20')
  expect(await screen.findByText(doubt)).toBeOnTheScreen()
  await typePrice('2.2')
  expect(screen.queryByText(doubt)).toBeNull()
})

// The product does not exist yet, so the sale price comes from the line itself. A cost of 160 is
// far above 15 and close enough to 150. The hint names the general word for a piece, as no unit
// has been given.
it('doubts it for a new product too, by the sale price that is typed beside it', async () => {
  await renderAsync(<NewPurchase />)
  await fireEventAsync.press(await screen.findByRole('button', { name: 'اختر الصنف' }))
  await fireEventAsync.changeText(screen.getByLabelText(/^ابحث/), 'كابل')
  await fireEventAsync.press(await screen.findByRole('button', { name: /^كابل/ }))
  const type = (label: string, text: string) => fireEventAsync.changeText(screen.getByLabelText(label), text)
  await type('سعر الشراء، كابل', '160')
  // Only goods that are to enter the catalogue have a sale price field on the line, so this press
  // must come before the price is typed.
  await fireEventAsync.press(screen.getByRole('button', { name: 'احفظه صنفًا جديدًا، كابل' }))
  await type('سعر البيع، كابل', '15')
  const doubt = /^السعر أعلى بكثير من سعر بيع «حبة»/
  // Right after typing there is no doubt yet, since 15 may be the beginning of 150.
  expect(screen.queryByText(doubt)).toBeNull()
  expect(await screen.findByText(doubt)).toBeOnTheScreen()
  await type('سعر البيع، كابل', '150')
  expect(screen.queryByText(doubt)).toBeNull()
})

// The old bill's carton held 20 / 2 = 10 pieces at 1 each, so it cost 10, while the catalogue's
// carton now holds 100. A typed 98 fits the larger one. Both cartons bear the same name, so the
// hint has to give the size of each.
it("tells an old bill's carton from the larger one that its price is typed for", async () => {
  const old = { qty: 20, unitCost: 1_000, packUnit: 'كرتونة', packQty: 2 }
  await openTestBusiness({
    catalog: [aProduct({ costPrice: 1_000, packs: [{ unit: 'كرتونة', per: 100 }] })],
    purchases: [aPurchase({ items: [aPurchaseItem(old)] })],
  })
  await renderAsync(<NewPurchase id={bill.id} />)
  await fireEventAsync.changeText(await screen.findByLabelText(/^سعر الشراء/), '98')
  const doubt = /أقرب إلى سعر «كرتونة \(100 حبة\)» منه إلى سعر «كرتونة \(10 حبة\)»/
  expect(await screen.findByText(doubt)).toBeOnTheScreen()
})

// The currency is carried over from the supplier's last bill but its rate is not: the field starts
// empty and the old 0.17 is only mentioned below it. The comma typed in 1,185 is taken as the
// decimal sign.
it('opens for a supplier in the currency of his last bill', async () => {
  await seed({ purchases: [aPurchase({ supplierId: 'supplier', currency: 'TRY', rate: 0.17 })] })
  await renderAsync(<NewPurchase supplierId="supplier" supplierRef="417" />)
  expect(await screen.findByText('شركة إزمير')).toBeOnTheScreen()
  expect(screen.getByDisplayValue('417')).toBeOnTheScreen()
  const rate = screen.getByLabelText('كم دينارًا لكل 1 ₺')
  expect(rate).toHaveDisplayValue('')
  await fireEventAsync.changeText(rate, '1,185')
  expect(rate).toHaveDisplayValue('1.185')
  expect(await screen.findByText('كان السعر 0.17 في آخر فاتورة بهذه العملة.')).toBeOnTheScreen()
})

// Choosing the dozen must tell whether the typed price was already for one. At a piece cost of 22
// a dozen comes to 264, so 270 stays. In lira at 0.2, 110 is those 22 dinars, so the dozen is 12 x
// 110 = 1320. Without a known cost the sale price of 30 decides: 270 is above it and stays, 20 is
// below it and becomes 240.
it.each([
  { typed: '270', of: 'a dozen', dozen: '270' },
  { typed: '110', of: 'a piece in lira', supplierId: 'supplier', rate: '0.2', dozen: '1320' },
  { typed: '270', of: 'a dozen without a known cost', costPrice: 0, dozen: '270' },
  { typed: '20', of: 'a piece without a known cost', costPrice: 0, dozen: '240' },
])('buys by the dozen for what was typed of $of before', async (bought) => {
  const { typed, supplierId, rate, costPrice = 22_000, dozen } = bought
  const packs = [{ unit: 'دزينة', per: 12, price: 330_000 }]
  const cups = aProduct({ id: 'cups', name: 'أكواب', costPrice, salePrice: 30_000, packs })
  // The lira bill matters only to the row that names the supplier, whose new bill then opens in
  // lira.
  await seed({
    settings: { modules: ['packs'] },
    catalog: [cups],
    purchases: [aPurchase({ supplierId: 'supplier', currency: 'TRY', rate: 0.17 })],
  })
  const press = async (name: string | RegExp) =>
    fireEventAsync.press(await screen.findByRole('button', { name }))
  await renderAsync(<NewPurchase supplierId={supplierId} />)
  // A lira bill opens with no rate, and without one its price could not be compared with costs in
  // dinars.
  if (rate) await fireEventAsync.changeText(await screen.findByPlaceholderText('سعر الصرف'), rate)
  await choose('أكواب')
  await fireEventAsync.changeText(screen.getByLabelText('سعر الشراء، أكواب'), typed)
  await press(/^وحدة الشراء/)
  await press(/^دزينة/)
  expect(screen.getByLabelText('سعر الشراء، أكواب')).toHaveDisplayValue(dozen)
})

// The same question for a stored bill, whose own wrong price must not count as what the goods
// usually cost. In the last row the pack holds 2.13 and one metre sells for 30: the 42 is above
// that, so it is taken for the whole pack.
it.each([
  { typed: 270_000, of: 'a dozen', dozen: '270' },
  { typed: 20_000, of: 'a piece', dozen: '240' },
  { typed: 270_000, of: 'a dozen that has no other cost', costPrice: 0, dozen: '270' },
  { typed: 42_000, of: 'two metres, above that of one', costPrice: 0, per: 2.13, dozen: '42' },
])('puts a saved bill right that was typed in pieces, at the price of $of', async (bought) => {
  const { typed, costPrice = 22_000, per = 12, dozen } = bought
  const packs = [{ unit: 'دزينة', per }]
  const cups = aProduct({ id: 'cups', name: 'أكواب', stock: 0, costPrice, salePrice: 30_000, packs })
  await openTestBusiness({ settings: { modules: ['packs'] }, catalog: [cups] })
  const items = [aPurchaseItem({ productId: 'cups', name: 'أكواب', qty: 2, unitCost: typed })]
  // Saved through the books and not seeded, so that stock and cost carry the mistake as they would
  // in use.
  await act(async () => void (await savePurchase(aPurchase({ items, goodsTotal: 2 * typed }))))
  await renderAsync(<NewPurchase id={bill.id} />)
  for (const name of [/^وحدة الشراء/, /^دزينة/])
    await fireEventAsync.press(await screen.findByRole('button', { name }))
  expect(screen.getByLabelText('سعر الشراء، أكواب')).toHaveDisplayValue(dozen)
})

// The later bill asked 33.333 and the older one, of another supplier, 27. The carriage of 2.357 on
// each piece is part of the landed cost only and must not show up in the proposal.
it('proposes what the last bill asked, without its carriage, or the cost that was typed since', async () => {
  const unpaid = { stock: 0, costPrice: 0, salePrice: 50_000 }
  const serum = aProduct({ ...{ name: 'سيروم', packs: [{ unit: 'علبة', per: 3 }] }, ...unpaid })
  const twin = aProduct({ id: 'twin', name: 'مصل', ...unpaid, stock: 5 })
  const suppliers = ['قديم', 'جديد'].map((name) => aSupplier({ id: name, name }))
  await openTestBusiness({ settings: { modules: ['packs'] }, catalog: [serum, twin], suppliers })
  const buy = (supplierId: string, date: string, unitCost: number) => {
    const items = [aPurchaseItem({ qty: 10, unitCost, landedUnitCost: unitCost + 2_357 })]
    // Each bill takes the id of its supplier, so the two stay apart.
    return savePurchase(aPurchase({ id: supplierId, supplierId, date, items, goodsTotal: 10 * unitCost }))
  }
  await act(async () => {
    await buy('قديم', addDays(isoDay(), -2), 27_000)
    await buy('جديد', addDays(isoDay(), -1), 100_000 / 3)
    // The merge comes after the bills, so the proposal must still find them for the product that
    // is kept.
    await mergeProducts(serum.id, twin.id)
  })
  const price = () => screen.getByLabelText('سعر الشراء، سيروم')
  await renderAsync(<NewPurchase />)
  await choose('سيروم')
  expect(price()).toHaveDisplayValue('33.333')
  for (const name of [/^وحدة الشراء/, /^علبة/])
    await fireEventAsync.press(await screen.findByRole('button', { name }))
  // A box of 3 is proposed at 100 and not at 99.999: the price is worked out from the exact third
  // and not from the rounded 33.333 on the screen.
  expect(price()).toHaveDisplayValue('100')
  await fireEventAsync.press(screen.getByRole('button', { name: /^المورّد/ }))
  await fireEventAsync.press(await screen.findByRole('button', { name: /قديم/ }))
  // The line is still the proposed one, so it follows the supplier: 3 x 27 from his own bill,
  // though the other is newer.
  expect(price()).toHaveDisplayValue('81')

  await act(async () => void (await saveProduct({ id: serum.id, name: serum.name, costPrice: 40_000 })))
  await fireEventAsync.press(screen.getByRole('button', { name: 'امسح المورّد' }))
  // A cost typed into the product after the last bill takes over once no supplier is chosen: 3 x
  // 40 = 120.
  expect(price()).toHaveDisplayValue('120')
})

// The first purchase is made while the carton is the product's own unit, the later two when it is
// a pack of 24 pieces. The user types the same 2 and 75 each time and must get cartons each time.
it('buys by the carton again what was last bought so, also where it was the unit itself then', async () => {
  const tuna = aProduct({ name: 'تونة', unit: 'كرتونة', stock: 1, costPrice: 75_000 })
  await openTestBusiness({ settings: { modules: ['packs'] }, catalog: [tuna] })
  // Draws the screen anew for each purchase and takes it down again, so that no form is carried
  // over.
  const buyTwo = async () => {
    const shown = await renderAsync(<NewPurchase />)
    await choose('تونة')
    expect(screen.getByText('الكمية (كرتونة)')).toBeOnTheScreen()
    await fireEventAsync.changeText(screen.getByLabelText('الكمية، تونة'), '2')
    await fireEventAsync.changeText(screen.getByLabelText('سعر الشراء، تونة'), '75')
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    await writesAnswered()
    await shown.unmountAsync()
  }
  await buyTwo()
  // Keeps the first bill and the change of unit apart in time, as they are told apart by which
  // came first.
  await nextMoment()
  // The 1 in stock and the 2 bought make 3 cartons, which is 72 pieces at 75_000 / 24 = 3_125.
  const inPieces = { ...tuna, unit: 'حبة', packs: [{ unit: 'كرتونة', per: 24 }], stock: 72, costPrice: 3_125 }
  await act(async () => void (await saveProduct(inPieces, undefined, { unitsInOne: 24 })))
  // Each purchase of 2 cartons adds 48 pieces, and the cost of one does not move.
  for (const stock of [120, 168]) {
    await buyTwo()
    expect(storedRow('catalog', tuna.id)).toMatchObject({ stock, costPrice: 3_125 })
  }
})

// The last bill had 48 cans as 2 cartons, so the picker offers cartons by itself. The row is
// matched by that word in its spoken name, and after the tap the unit must also stand beside the
// chosen count.
it('names the carton beside how many of them are chosen', async () => {
  const cola = aProduct({ name: 'كولا', unit: 'علبة', packs: [{ unit: 'كرتونة', per: 24 }], stock: 240 })
  const items = [aPurchaseItem({ qty: 48, packUnit: 'كرتونة', packQty: 2 })]
  await openTestBusiness({ catalog: [cola], purchases: [aPurchase({ items })] })
  await renderAsync(<NewPurchase />)
  await fireEventAsync.press(await screen.findByRole('button', { name: 'اختر الصنف' }))
  await fireEventAsync.press(await screen.findByRole('button', { name: /^كولا.* كرتونة، / }))
  expect(screen.getByText('كرتونة')).toBeOnTheScreen()
})

// Taking the supplier off is an answer, not an empty field: sugar has the same usual supplier as
// tea, and must not bring him back.
it('proposes the usual supplier of what is bought, until he is taken off the bill', async () => {
  const tea = aProduct({ id: 'tea', name: 'شاي', supplierId: 'supplier' })
  await seed({ catalog: [aProduct(), tea, { ...tea, id: 'sugar', name: 'سكر' }] })
  await renderAsync(<NewPurchase />)
  await choose('أرز')
  // Rice names no usual supplier, so nothing is proposed until tea is added.
  expect(screen.queryByText('شركة إزمير')).toBeNull()
  await choose('شاي', 'صنف آخر')
  expect(screen.getByText('شركة إزمير')).toBeOnTheScreen()
  await fireEventAsync.press(screen.getByRole('button', { name: 'امسح المورّد' }))
  await choose('سكر', 'صنف آخر')
  // Makes sure that the sugar has reached the bill, or the missing supplier below would prove
  // nothing.
  expect(screen.getByLabelText('سعر الشراء، سكر')).toBeOnTheScreen()
  expect(screen.queryByText('شركة إزمير')).toBeNull()
})

// The closing day itself is closed: books closed through the day of the bill lock it, and through
// the day before they do not. The page has to follow the setting while it is open.
it('says before anything is typed that a bill of a closed month may not change', async () => {
  await seed({ settings: { booksClosedThrough: bill.date } })
  await renderAsync(<NewPurchase id={bill.id} />)
  expect(await screen.findByText(/^الدفاتر مقفلة حتى/)).toBeOnTheScreen()
  expect(screen.getByText(/^للتعديل افتح الفترة/)).toBeOnTheScreen()
  await act(async () => void (await seed({ settings: { booksClosedThrough: addDays(bill.date, -1) } })))
  expect(screen.queryByText(/^الدفاتر مقفلة حتى/)).toBeNull()
})

// Ten pieces at 1 are billed and their product is then deleted, which writes off what is left as a
// loss of 10. When the bill is put right to 8, that loss must follow.
it('says of a saved line that its product was deleted since, and what is changed there', async () => {
  await openTestBusiness({ catalog: [aProduct({ stock: 0, costPrice: 0 })] })
  const line = { ...blankLine(), productId: 'product', name: 'أرز', qty: '10', cost: '1' }
  // Saved through the form, so the purchase has moved the stock that the deletion writes off.
  await act(async () => void (await saveForm(aForm({ id: 'old', lines: [line] }))))
  await renderAsync(<NewPurchase id="old" />)
  const note = () => screen.queryByText(/^هذا الصنف محذوف، وما بقي منه سُجّل عجزًا/)
  expect(note()).toBeNull()
  await act(async () => void (await deleteProducts(['product'])))
  expect(note()).toBeTruthy()

  await fireEventAsync.changeText(screen.getByLabelText('الكمية، أرز'), '8')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  await act(writesAnswered)
  // Eight pieces at 1 came in and are lost; a loss left at 10_000 would write off two that were
  // never bought.
  expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventoryLoss)).toBe(8_000)
})

// The product goes while its price and a serial number are typed. The first save must refuse and
// store nothing, and afterwards the same line can become a new product without being typed again.
it('keeps all that was typed for a product that is deleted meanwhile, and writes nothing before he knows', async () => {
  const phone = aProduct({ id: 'phone', name: 'هاتف', serialized: true, stock: 0 })
  await seed({ settings: { modules: ['serials'] }, catalog: [phone] })
  const press = async (name: string) => fireEventAsync.press(await screen.findByRole('button', { name }))
  const type = (label: string, text: string) => fireEventAsync.changeText(screen.getByLabelText(label), text)
  await renderAsync(<NewPurchase />)
  await choose('هاتف')
  await type('سعر الشراء، هاتف', '400')
  await press('اكتب رقمًا')
  await type('IMEI 1 أو الرقم التسلسلي، جهاز 1', '490154203237518')
  await act(async () => void (await deleteProducts(['phone'])))

  await press('حفظ')
  expect(screen.getByText(/^حُذف «هاتف» من أصنافك/)).toBeTruthy()
  // The one bill is that of beforeEach, so the refused save added none.
  expect(getData().purchases).toHaveLength(1)
  await press('احفظه صنفًا جديدًا، هاتف')
  await type('سعر البيع، هاتف', '500')
  await press('حفظ')
  // Looked up by name, since the new product has an id of its own.
  const product = getData().catalog?.find(({ name }) => name === 'هاتف')
  expect(product).toMatchObject({ stock: 1, costPrice: 400_000, salePrice: 500_000 })
  // The number typed for the deleted product is registered under the new one.
  expect(getData().serialUnits).toMatchObject([{ productId: product?.id, serial: '490154203237518' }])
})

// The project is gone by the time of the save, which must say so and not guess where the goods
// should go. Only once the user chooses to have no project are they taken in.
it('lets go of the only project once that is deleted meanwhile, and takes its goods into the store', async () => {
  await seed({ settings: { modules: ['projects'] }, projects: [aProject({ name: 'الفيلا' })] })
  const press = async (name: string | RegExp) =>
    fireEventAsync.press(await screen.findByRole('button', { name }))
  await renderAsync(<NewPurchase />)
  await choose('أرز')
  await fireEventAsync.changeText(screen.getByLabelText('سعر الشراء، أرز'), '4')
  await press(/^المشروع/)
  await press(/^الفيلا/)
  await act(async () => void (await deleteProject(aProject().id)))
  await press('حفظ')
  expect(screen.getByText(/^حُذف المشروع بعد فتح الفاتورة/)).toBeOnTheScreen()
  await press(/^المشروع/)
  await press('بدون مشروع')
  await press('حفظ')
  await writesAnswered()
  // The new bill stands first and the old one is as it was. No issue to a site and one stock move
  // of 1 show that the goods went to the shelf.
  expect(getData()).toMatchObject({ purchases: [{}, bill], siteIssues: [], stockMoves: [{ qty: 1 }] })
})

// Two lines of one phone, of which only the first has a registered device. The case follows that
// device through a correction, the removal of its line and its deletion, while a number typed on
// the other line must last through all of it.
it('leads from a registered number to its correction, and counts it on the line that takes it over', async () => {
  const phone = aProduct({ id: 'phone', name: 'هاتف', serialized: true, stock: 2 })
  const item = aPurchaseItem({ productId: 'phone', name: 'هاتف', qty: 1 })
  await openTestBusiness({
    settings: { modules: ['serials'] },
    catalog: [phone],
    purchases: [aPurchase({ items: [{ ...item, unitIds: ['unit'] }, item] })],
    serialUnits: [aSerialUnit({ id: 'unit', productId: 'phone', purchaseId: bill.id, serial: 'SN1001' })],
  })
  // Both lines have buttons of the same name, so which picks one by its place on the page.
  const press = async (name: string, which = 0) => {
    const found = (await screen.findAllByRole('button', { name })).at(which)
    if (found) await fireEventAsync.press(found)
  }
  await renderAsync(<NewPurchase id={bill.id} />)
  await press('اكتب رقمًا', 1)
  // Typed on the second line and not saved, so it lives in the form alone while the register is
  // changed.
  await fireEventAsync.changeText(screen.getByLabelText(/^IMEI 1/), 'SN3003')
  await press('عدّل الجهاز SN1001')
  await fireEventAsync.changeText(screen.getByDisplayValue('SN1001'), 'SN2002')
  await press('احفظ')
  expect(await screen.findByRole('button', { name: 'عدّل الجهاز SN2002' })).toBeOnTheScreen()
  expect(screen.getByDisplayValue('SN3003')).toBeOnTheScreen()

  await press('أزل هاتف')
  // The first line is gone but its device is still registered on this bill, so the line that is
  // left takes it over: SN2002 and SN3003 are 2 of 2.
  expect(screen.getByText('(2 من 2)')).toBeOnTheScreen()
  // The question before deleting is a device alert that cannot be pressed here, so its button is
  // taken from the call and run by hand.
  const showAlert = jest.spyOn(alerts, 'showAlert').mockImplementation()
  await press('عدّل الجهاز SN2002')
  await press('احذف هذا الجهاز')
  const yes = showAlert.mock.lastCall?.[0].buttons?.find(({ text }) => text === 'احذف')
  await act(async () => yes?.onPress?.())
  // With the device out of the register the line is counted again, and only the typed number is
  // left.
  expect(await screen.findByText('(1 من 1)')).toBeOnTheScreen()
  await press('حفظ')
  await writesAnswered()
  expect(storedRow('purchases', bill.id)?.items).toMatchObject([{ qty: 1 }])
  expect(getData().serialUnits).toMatchObject([{ serial: 'SN3003', purchaseId: bill.id }])
})

// A bill may name goods that are no product. Their price is then in the stock account while the
// shelf holds nothing, and making them a product must close that gap without adding their price a
// second time.
it('puts goods that a saved bill only named on the shelf, where the stock account has had them all along', async () => {
  await openTestBusiness()
  // The fixture's product id is taken off, which leaves only a name on the line.
  const bags = { ...aPurchaseItem({ name: 'أكياس ورق', qty: 10, unitCost: 5_000 }), productId: undefined }
  const typed = aPurchase({ id: 'typed', goodsTotal: 50_000, items: [bags] })
  await act(async () => void (await savePurchase(typed)))
  // Two views of the same goods: what the catalogue's stock is worth, and the balance of the stock
  // account.
  const standing = () => {
    const journal = journalOfLedger({ ...getData(), settings: getData().settings ?? {} })
    return { shelf: stockValue(getData().catalog), account: balancesOf(journal).get(ACCOUNT.inventory) }
  }
  expect(standing()).toEqual({ shelf: 0, account: 50_000 })

  await renderAsync(<NewPurchase id="typed" />)
  expect(await screen.findByText(/ويبقى ثمنه في المخزون حتى بعد بيعه/)).toBeTruthy()
  await fireEventAsync.press(screen.getByRole('button', { name: 'احفظه صنفًا جديدًا، أكياس ورق' }))
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  await writesAnswered()
  // The shelf rises to 10 x 5_000 while the account stays where it was; posting the goods anew
  // would make it 100_000.
  expect(standing()).toEqual({ shelf: 50_000, account: 50_000 })
})

// One question about the way of payment, whose title tells what it covers. With 4 paid and customs
// on the bill it covers both, with nothing paid only the customs, and after settling in full the
// amount that is added.
it('asks how the customs are paid, also where the goods are owed', async () => {
  const extras = [{ label: 'جمارك', amount: 300_000, rate: 1 }]
  await seed({ purchases: [{ ...bill, paid: 4_000, extras, extrasTotal: 300_000 }] })
  await renderAsync(<NewPurchase id={bill.id} />)
  expect(await screen.findByText('طريقة دفع الفاتورة ومصاريف الوصول')).toBeTruthy()
  // Empties the amount paid for the goods; the customs are left, so a way of payment is still
  // asked.
  await fireEventAsync.changeText(screen.getByDisplayValue('4'), '')
  expect(screen.getByText('طريقة دفع مصاريف الوصول')).toBeTruthy()
  await fireEventAsync.press(screen.getByRole('button', { name: 'مدفوعة كاملة' }))
  expect(screen.getByText('طريقة دفع المبلغ المضاف')).toBeTruthy()
  // What is added for the goods goes its own way, though the customs were never paid.
  await fireEventAsync.press(screen.getByRole('button', { name: 'أزل جمارك' }))
  expect(screen.getByText('طريقة دفع المبلغ المضاف')).toBeTruthy()
})

// The 4 were paid by bank. Cash chosen while 9 is typed belongs to the extra 5, so it lapses when
// the user goes back to 4. Cash chosen while the field says 4 corrects the payment itself.
it.each([
  { what: 'for more, which he takes back', typed: '9', method: 'bank' },
  { what: 'for that', typed: '4', method: 'cash' },
])('leaves what was paid by bank there, unless cash is chosen for it: $what', async ({ typed, method }) => {
  await seed({ purchases: [{ ...bill, paid: 4_000, method: 'bank' }] })
  await renderAsync(<NewPurchase id={bill.id} />)
  const type = (text: string) => fireEventAsync.changeText(screen.getByLabelText(/^المدفوع حتى الآن/), text)
  await screen.findByText('طريقة الدفع')
  await type(typed)
  await fireEventAsync.press(screen.getByRole('button', { name: /^طريقة/ }))
  await fireEventAsync.press(await screen.findByText('نقدًا'))
  // Both rows take the same way through 9 and back to 4, so they differ only in the amount that
  // stood there when cash was chosen.
  for (const text of ['9', '4']) await type(text)
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  await writesAnswered()
  expect(storedRow('purchases', bill.id)).toMatchObject({ paid: 4_000, method })
})

// The supplier's own number gives a repeated bill away. It is typed here in small letters with a
// blank at the end, and must still match.
it('warns above Save of a bill that is in the books already, but not of itself', async () => {
  await seed({ purchases: [{ ...bill, supplierRef: 'IST-77' }] })
  const warning = () => screen.queryByText(/مسجّلة من قبل: شراء 1 بتاريخ .* بقيمة .*، برقم فاتورة المورّد نفسه/)
  const page = await renderAsync(<NewPurchase />)
  await fireEventAsync.changeText(await screen.findByLabelText('رقم فاتورته'), 'ist-77 ')
  expect(warning()).toBeTruthy()
  // Matches come in the order of the page, so the first of them being the warning puts it above
  // Save.
  expect(screen.getAllByText(/مسجّلة من قبل|^حفظ$/)[0]).toHaveTextContent(/مسجّلة من قبل/)
  await page.unmountAsync()
  await renderAsync(<NewPurchase id={bill.id} />)
  expect(await screen.findByDisplayValue('IST-77')).toBeTruthy()
  // The stored bill has the same number as itself and must not be warned of.
  expect(warning()).toBeNull()
})

// The supplier's account already has a bill of 50 that was entered as an amount for goods. Typing
// those goods as a purchase of 50 would owe them twice. At 49 the amounts differ and nothing is
// said.
it('warns that the goods are owed already by a bill of his that had only their amount, until that is deleted', async () => {
  // Here bill is what adding the entry returns, used below to delete it, and hides the stored bill
  // of the same name.
  const bill = await addSupplierBill('supplier', 50_000, addDays(isoDay(), -2), '', { stockPurchase: true })
  const push = jest.spyOn(router, 'push').mockImplementation()
  const warning = () => screen.queryByText(/على حساب المورّد فاتورة بمبلغ 50 .*مرتين/)
  await renderAsync(<NewPurchase supplierId="supplier" />)
  await choose('أرز')
  await fireEventAsync.changeText(screen.getByLabelText('سعر الشراء، أرز'), '49')
  expect(warning()).toBeNull()
  await fireEventAsync.changeText(screen.getByLabelText('سعر الشراء، أرز'), '50')
  expect(warning()).toBeTruthy()

  await fireEventAsync.press(screen.getByRole('button', { name: 'افتح حسابه' }))
  expect(push).toHaveBeenCalledWith({ pathname: '/supplier/[id]', params: { id: 'supplier' } })
  // Deleted while the page is open, which must take the warning away by itself.
  await act(async () => void (await deleteEntry(bill ?? '')))
  expect(warning()).toBeNull()
})

// Another member's shift covers the day of the bill. These cases settle when the page asks whether
// his drawer paid, and where the answer is stored.
describe('of a saved bill, on whose day a cashier had a drawer open', () => {
  const at = (hour: string) => `${bill.date}T${hour}:00:00.000Z`
  const khaled = aShift({ openedBy: 'khaled', openedByName: 'خالد', openedAt: at('00'), closedAt: at('23') })
  const shifts = [{ ...khaled, followsBooks: true }]
  // Null where the question is not asked, so one helper serves for presence, absence and state.
  const drawer = () => screen.queryByRole('switch', { name: 'من درج خالد' })
  const save = () => fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))

  it('says whether that drawer paid it, and takes it back', async () => {
    await seed({ shifts, purchases: [{ ...bill, paid: 4_000 }] })
    // Opens the stored bill, taps the switch once and saves. Run twice, it must first set the
    // drawer and then take it back.
    const tapsDrawer = async () => {
      const page = await renderAsync(<NewPurchase id={bill.id} />)
      await fireEventAsync.press(await screen.findByRole('switch', { name: 'من درج خالد' }))
      await save()
      await page.unmountAsync()
      return storedRow('purchases', bill.id)?.drawerOf
    }
    expect(await tapsDrawer()).toBe('khaled')
    expect(await tapsDrawer()).toBeUndefined()
  })

  // The bill was owed until this edit. A closed drawer can no longer have paid, so it is offered
  // only while the shift is open.
  it.each([
    { is: 'closed', isAsked: false },
    { is: 'open still', isAsked: true },
  ])('asks where only the edit pays it, and the drawer is $is: $isAsked', async ({ isAsked }) => {
    await seed({ shifts: isAsked ? [{ ...khaled, closedAt: undefined }] : shifts })
    await renderAsync(<NewPurchase id={bill.id} />)
    await fireEventAsync.press(await screen.findByRole('button', { name: 'مدفوعة كاملة' }))
    expect(screen.getByText('طريقة الدفع')).toBeTruthy()
    expect(drawer() !== null).toBe(isAsked)
    expect(screen.getByText(/تُسجَّل بتاريخ الفاتورة/)).toBeTruthy()
    if (isAsked) await fireEventAsync.press(screen.getByRole('switch', { name: 'من درج خالد' }))
    await save()
    // The payment is stored beside the bill under whoever's drawer it left: the cashier's where
    // the switch was tapped, otherwise the user's own.
    const by = isAsked ? 'khaled' : requireUid()
    expect(storedRow('purchases', bill.id)?.paidLater).toMatchObject([{ by }])
  })

  // The 4 paid at first came from the cashier's drawer. Paying the rest asks anew, and that answer
  // must not touch the first.
  it('asks of what is added anew how it is paid, and from whose drawer', async () => {
    const isOpen = { ...khaled, closedAt: undefined }
    await seed({ shifts: [isOpen], purchases: [{ ...bill, paid: 4_000, drawerOf: 'khaled' }] })
    await renderAsync(<NewPurchase id={bill.id} />)
    expect(await screen.findByText('طريقة الدفع')).toBeTruthy()
    expect(drawer()).toBeChecked()
    await fireEventAsync.press(screen.getByRole('button', { name: 'مدفوعة كاملة' }))
    expect(screen.getByText('طريقة دفع المبلغ المضاف')).toBeTruthy()
    // Starts unchecked although the first payment came from there: the switch now stands for the
    // added amount.
    expect(drawer()).not.toBeChecked()
    await save()
    const paidLater = [{ by: requireUid() }]
    // Both are stored side by side: the first payment still from his drawer, the later one by the
    // user.
    expect(storedRow('purchases', bill.id)).toMatchObject({ drawerOf: 'khaled', paidLater })
  })

  // A cashier who may see costs can edit the bill but is not asked about drawers. Saving must then
  // keep the stored answer, not clear it.
  it('lets a cashier correct it, but not say anything else of the drawer', async () => {
    await seed({ shifts, purchases: [{ ...bill, paid: 4_000, drawerOf: 'khaled' }] })
    await continueAs('cashier', { grants: { seeCost: true } })
    await renderAsync(<NewPurchase id={bill.id} />)
    await fireEventAsync.changeText(await screen.findByLabelText('رقم فاتورته'), '77')
    expect(drawer()).toBeNull()
    await save()
    await writesAnswered()
    expect(storedRow('purchases', bill.id)).toMatchObject({ supplierRef: '77', drawerOf: 'khaled' })
  })
})

// A count found 160 where the books had 60. The 100 billed later, but dated before the count,
// explain the difference, so by default they add no stock and the surplus of 100 x 2 goes away.
// When the user says they were not among the counted ones, the stock becomes 260 and the surplus
// is back.
it('asks of a late bill whether its goods were counted before, and leaves the shelf as it was found', async () => {
  await openTestBusiness({ catalog: [aProduct({ stock: 60 })] })
  await act(async () => void (await saveCount([{ productId: 'product', counted: 160 }])))
  const line = { ...blankLine(), productId: 'product', name: 'أرز', qty: '100', cost: '2' }
  const bill = { id: 'late', date: addDays(isoDay(), -2), lines: [line] }
  const standing = () => {
    const journal = balancesOf(journalOfLedger(getData()))
    // A surplus stands in the loss account with a minus, so the sign is turned. Subtracting from 0
    // and not just negating matters: the negative of 0 is -0, which toEqual does not take for 0.
    return {
      stock: storedRow('catalog', 'product')?.stock,
      surplus: 0 - (journal.get(ACCOUNT.inventoryLoss) ?? 0),
    }
  }
  expect(standing()).toEqual({ stock: 160, surplus: 200_000 })
  // Saved without any answer, so what follows is the default.
  await act(async () => void (await saveForm(aForm(bill))))
  expect(standing()).toEqual({ stock: 160, surplus: 0 })

  await renderAsync(<NewPurchase id="late" />)
  const question = await screen.findByRole('switch', { name: 'عددتها من قبل' })
  expect(question).toBeChecked()
  await fireEventAsync.press(question)
  expect(screen.getByText(/^لم تكن بين ما عددته على الرف \(اليوم\)/)).toBeTruthy()
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  await writesAnswered()
  expect(standing()).toEqual({ stock: 260, surplus: 200_000 })
})

// The count found 66 where the books had 60, so 6 too many. A bill of 6 fits exactly and gets a
// switch with a likely answer. A bill of 5 may or may not be among them, so the user must choose:
// yes leaves 66, no makes 66 + 5 = 71.
it.each([
  { answer: /^نعم/, stock: 66 },
  { answer: /^لا/, stock: 71 },
])('waits until he says whether 5 are among the 6 more that a count had found: $answer', async (given) => {
  const { answer, stock } = given
  await openTestBusiness({ catalog: [aProduct({ stock: 60 })] })
  await act(
    async () => void (await saveCount([{ productId: 'product', counted: 66 }], addDays(isoDay(), -1))),
  )
  const press = async (name: string) => fireEventAsync.press(await screen.findByRole('button', { name }))
  const isSwitch = () => screen.queryByRole('switch', { name: 'عددتها من قبل' }) !== null
  const first = await renderAsync(<NewPurchase />)
  await choose('أرز')
  const quantity = screen.getByLabelText('الكمية، أرز')
  await fireEventAsync.changeText(screen.getByLabelText('سعر الشراء، أرز'), '2')
  // The same line moves from the likely case to the open one as its quantity is typed, and the
  // question must change with it.
  await fireEventAsync.changeText(quantity, '6')
  expect(isSwitch()).toBe(true)
  await fireEventAsync.changeText(quantity, '5')
  expect(isSwitch()).toBe(false)
  // Neither answer is chosen for him, for the save below has to depend on his own.
  for (const option of screen.getAllByRole('radio', { name: /^(نعم|لا)/ })) expect(option).not.toBeChecked()
  await press('حفظ')
  await writesAnswered()
  // Nothing was stored: the press on Save only brought up the reminder to choose.
  expect(getData().purchases).toEqual([])
  expect(screen.getByText(/^اختر أولًا/)).toBeOnTheScreen()
  await fireEventAsync.press(screen.getByRole('radio', { name: answer }))
  expect(screen.queryByText(/^اختر أولًا/)).toBeNull()
  // The page is left without saving, and the answer must come back with the draft.
  await first.unmountAsync()

  await renderAsync(<NewPurchase />)
  await press('أكمل الكتابة')
  expect(screen.getByRole('radio', { name: answer })).toBeChecked()
  await press('حفظ')
  await writesAnswered()
  expect(storedRow('catalog', 'product')?.stock).toBe(stock)
})

// The bill of 100 cartons lies among the 160 that were counted, and the product then goes over to
// pieces, 12 to a carton. Billing the line in pieces is refused; back in cartons it saves and must
// change nothing.
it('leaves goods in their older unit that a count had found before their bill was typed', async () => {
  await openTestBusiness({ catalog: [aProduct({ unit: 'كرتون', stock: 60 })] })
  await act(async () => void (await saveCount([{ productId: 'product', counted: 160 }])))
  const line = { ...blankLine(), productId: 'product', name: 'أرز', qty: '100', cost: '2' }
  await act(async () => {
    await saveForm(aForm({ id: 'late', date: addDays(isoDay(), -2), lines: [line] }))
    await nextMoment()
    await saveProduct({ id: 'product', name: 'أرز', unit: 'قطعة' }, undefined, { unitsInOne: 12 })
  })
  // Kept to show that the round trip through the other unit leaves the stored line exactly as it
  // was.
  const before = storedRow('purchases', 'late')?.items
  await renderAsync(<NewPurchase id="late" />)
  const press = async (...names: RegExp[]) => {
    for (const name of names) await fireEventAsync.press(await screen.findByRole('button', { name }))
  }
  await press(/^وحدة الشراء/, /^قطعة/, /^حفظ$/)
  // The refusal names the change of unit, and the form stays open so that the unit can be chosen
  // back.
  expect(await screen.findByText(/^تغيّرت وحدة «أرز» بعد هذه الفاتورة/)).toBeOnTheScreen()
  await press(/^وحدة الشراء/, /^كرتون/, /^حفظ$/)
  await writesAnswered()
  expect(router.back).toHaveBeenCalled()
  expect(storedRow('purchases', 'late')?.items).toEqual(before)
  // The 160 counted cartons as pieces; the bill adds none, since the count had found its goods.
  expect(storedRow('catalog', 'product')?.stock).toBe(160 * 12)
})

// Two bills of 10 cartons, but the second one, at 1 each, was really 10 pieces. The first shows
// that a carton costs 6, so a piece costs 1. Choosing the piece must therefore leave the price at
// 1 and not divide it by 6.
it('bills pieces that had been typed as cartons of 6 at what a piece cost, once he chooses so', async () => {
  const cartons = aProduct({ unit: 'كرتون', stock: 0, costPrice: 0 })
  await openTestBusiness({ catalog: [cartons] })
  const buy = (id: string, unitCost: number) =>
    savePurchase(aPurchase({ id, items: [aPurchaseItem({ qty: 10, unitCost })], goodsTotal: 10 * unitCost }))
  await act(async () => {
    await buy('right', 6_000)
    await buy('wrong', 1_000)
    await nextMoment()
    const pieces = { id: 'product', name: 'أرز', unit: 'قطعة', salePrice: 2_000 }
    await saveProduct(pieces, undefined, { unitsInOne: 6 })
  })
  await renderAsync(<NewPurchase id="wrong" />)
  const press = async (name: RegExp) => fireEventAsync.press(await screen.findByRole('button', { name }))
  for (const name of [/^وحدة الشراء/, /^قطعة/]) await press(name)
  expect(screen.getByLabelText('سعر الشراء، أرز')).toHaveDisplayValue('1')
  await press(/^حفظ$/)
  await writesAnswered()
  // Ten true cartons give 60 pieces and the corrected bill 10 more. Uncorrected they would be 120.
  expect(storedRow('catalog', 'product')?.stock).toBe(6 * 10 + 10)
})

// SN01 is in stock already when its bill is typed, so the bill must not bring it in again. With
// SN02 beside it the line has both a device that was there and one that is new. The numbers tell
// them apart, so nothing needs to be asked.
it('asks nothing of a device that was numbered on the shelf, once its bill brings another', async () => {
  await openTestBusiness({ settings: { modules: ['serials'] } })
  const phone = { id: 'phone', name: 'هاتف', trackStock: true, serialized: true, stock: 1 }
  await act(async () => {
    await saveProduct(phone)
    await receiveUnits({ productId: 'phone', entries: [{ serial: 'SN01' }] })
  })
  // The place is part of the field's label, so it must count the numbers already on the line.
  const number = async (at: number, serial: string) => {
    await fireEventAsync.press(screen.getByRole('button', { name: 'اكتب رقمًا' }))
    await fireEventAsync.changeText(screen.getByLabelText(`IMEI 1 أو الرقم التسلسلي، جهاز ${at}`), serial)
  }
  await renderAsync(<NewPurchase />)
  await choose('هاتف')
  await fireEventAsync.changeText(screen.getByLabelText('سعر الشراء، هاتف'), '400')
  await number(1, 'SN01')
  expect(screen.getByRole('switch', { name: 'عددتها من قبل' })).toBeChecked()
  await number(2, 'SN02')
  expect(screen.queryByRole('switch', { name: 'عددتها من قبل' })).toBeNull()
  await savePromising(undefined)
  // SN01 counts once and SN02 is added; taking in the whole bill would make 3.
  expect(storedRow('catalog', 'phone')?.stock).toBe(2)
})

// The product changes its own unit from cans to cartons of 24. What was typed or billed in cans
// must go on meaning cans.
describe('of goods that were counted in cans, and are in cartons', () => {
  const cans = aProduct({ name: 'تونة', unit: 'علبة', stock: 240, costPrice: 1_000 })
  const countInCartons = async () => {
    await nextMoment()
    const cartons = { id: cans.id, name: cans.name, unit: 'كرتونة', salePrice: 72_000 }
    // One can is a 24th of a carton, so the 240 cans become 10 cartons, and a cost of 1 a can
    // becomes 24.
    await act(async () => void (await saveProduct(cartons, undefined, { unitsInOne: 1 / 24 })))
  }

  beforeEach(() => openTestBusiness({ catalog: [cans] }))

  // The unit may change while the draft lies unopened or after it is taken up again, and both must
  // store the same purchase.
  it.each(['before it is taken up', 'while it is open'])(
    'buys what a draft says, counted in cartons %s',
    async (when) => {
      // The mark is set only for the row where the change comes while the form is open. It also
      // decides below at which of the two points the change is made.
      const unitSince = when === 'while it is open' ? '' : undefined
      const line = { ...blankLine(), productId: cans.id, name: 'تونة', qty: '120', cost: '1', unitSince }
      const left = createCell(aForm({ id: 'left', lines: [] }))
      // Makes a draft without drawing the page: keeping starts on a form with no lines, the line
      // arrives as a change, and stopping ends it.
      const keeping = keepDraft(PURCHASE_DRAFT.kind, 'left', left)
      left.set({ ...left.get(), lines: [line] })
      keeping.stop()
      if (unitSince === undefined) await countInCartons()

      await renderAsync(<NewPurchase />)
      await fireEventAsync.press(await screen.findByRole('button', { name: 'أكمل الكتابة' }))
      if (unitSince !== undefined) await countInCartons()
      // The typed 120 is not converted on the screen: it still stands for cans.
      expect(screen.getByLabelText('الكمية، تونة')).toHaveDisplayValue('120')
      await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
      await writesAnswered()
      // Stored as 120 / 24 = 5 of the new unit, with the 120 cans beside it as the pack they were
      // bought in.
      expect(storedRow('purchases', 'left')?.items).toMatchObject([
        { qty: 5, packUnit: 'علبة', packQty: 120 },
      ])
      // The 10 cartons from before and 5 more, and a can at 1 makes a carton at 24.
      expect(storedRow('catalog', cans.id)).toMatchObject({ stock: 15, costPrice: 24_000 })
    },
  )

  it('names the unit on an older bill', async () => {
    await act(async () => void (await savePurchase(bill)))
    await countInCartons()
    await renderAsync(<NewPurchase id={bill.id} />)
    expect(await screen.findByText('الكمية (علبة)')).toBeOnTheScreen()
  })

  // The bill said 48 cans at 1. Going to cartons keeps the figure and raises the price to 24, so
  // 48 cartons join the 10. Going on to cans again restores the price of 1, and 48 cans are only 2
  // cartons.
  it.each([
    { units: [/^كرتونة/], billed: 'as many cartons', cost: '24', stock: 10 + 48 },
    { units: [/^كرتونة/, /^علبة/], billed: 'the same cans again', cost: '1', stock: 10 + 2 },
  ])('bills $billed on an older bill once he chooses so', async ({ units, cost, stock }) => {
    const item = aPurchaseItem({ productId: cans.id, name: 'تونة', qty: 48, unitCost: 1_000 })
    await act(async () => void (await savePurchase({ ...bill, items: [item], goodsTotal: 48_000 })))
    await countInCartons()
    await renderAsync(<NewPurchase id={bill.id} />)
    // The picker closes after each choice, so it is opened anew before every unit.
    for (const name of units.flatMap((unit) => [/^وحدة الشراء/, unit]))
      await fireEventAsync.press(await screen.findByRole('button', { name }))
    expect(screen.getByLabelText('سعر الشراء، تونة')).toHaveDisplayValue(cost)
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    await writesAnswered()
    // The quantity reads 48 in both rows; the unit cost shows which unit it stands for.
    expect(storedRow('purchases', bill.id)?.items).toMatchObject([
      { qty: 48, unitCost: Number(cost) * 1_000 },
    ])
    expect(storedRow('catalog', cans.id)).toMatchObject({ stock, costPrice: 24_000 })
  })
})

// The shelf's day may be put right while a form or draft still holds the old one. An untouched day
// must follow the shelf, and a day that the user typed must win over it.
it.each(['before its draft is taken up', 'while it is open'])(
  'keeps the expiry day that was put right on the shelf %s, but for one that he has changed himself',
  async (when) => {
    const names = ['حليب', 'جبنة']
    await openTestBusiness({
      settings: { modules: ['batches'] },
      catalog: names.map((name) => aProduct({ id: name, name, stock: 0 })),
    })
    const items = names.map((name) => aPurchaseItem({ productId: name, name, expiresAt: '2030-01-01' }))
    await savePurchase({ ...bill, items })
    // Corrects every batch on the shelf, so both products differ from what the draft was opened
    // with.
    const putRight = async () => {
      for (const { id, productId } of getData().batches ?? NO_ROWS)
        await saveBatch({ id, productId, expiresAt: '2030-02-02' })
    }
    // Built from the stored bill before the correction, so the draft remembers the old day as the
    // one it started from.
    const opened = formOf(storedRow('purchases', bill.id) ?? bill, settingsNow())
    const left = createCell(opened)
    const keeping = keepDraft(PURCHASE_DRAFT.kind, bill.id, left)
    const [milk = blankLine(), cheese = blankLine()] = opened.lines
    // The milk gets another quantity only, so its day is untouched; the cheese gets a day of its
    // own.
    left.set({
      ...opened,
      lines: [
        { ...milk, qty: '7' },
        { ...cheese, expiresAt: '2030-03-03' },
      ],
    })
    keeping.stop()

    // In the first row the draft is out of date before the page opens, in the second it becomes so
    // under the open form.
    if (when !== 'while it is open') await putRight()
    await renderAsync(<NewPurchase id={bill.id} />)
    await fireEventAsync.press(await screen.findByRole('button', { name: 'أكمل الكتابة' }))
    if (when === 'while it is open') await act(putRight)
    else expect(screen.getByLabelText(/^تاريخ الانتهاء.*0?2.0?2.2030/)).toBeOnTheScreen()
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    await writesAnswered()
    expect(storedRow('purchases', bill.id)?.items).toMatchObject([{ qty: 7 }, {}])
    const days = getData().batches?.map(({ productId, expiresAt }) => [productId, expiresAt])
    // The milk has the day from the shelf, not the old one that its draft carried, and the cheese
    // the user's.
    expect(Object.fromEntries(days ?? NO_ROWS)).toEqual({ حليب: '2030-02-02', جبنة: '2030-03-03' })
  },
)

// Types into the same input twice. If the emptied field turned back into its link, the second text
// would have nowhere to go.
it('keeps the field of a stored batch code while that is emptied and typed anew', async () => {
  const items = [aPurchaseItem({ batchCode: 'L7', expiresAt: '2030-01-01' })]
  await seed({ settings: { modules: ['batches'] }, purchases: [{ ...bill, items }] })
  await renderAsync(<NewPurchase id={bill.id} />)
  const code = await screen.findByDisplayValue('L7')
  for (const typed of ['', 'L8']) await fireEventAsync.changeText(code, typed)
  expect(screen.getByDisplayValue('L8')).toBeOnTheScreen()
})

// A cashier without the right to see costs gets a notice in place of the form, and no Save button
// either.
it('shows no cost to a member who may not see any', async () => {
  await continueAs('cashier')
  await renderAsync(<NewPurchase id={bill.id} />)
  expect(await screen.findByText('الوارد لمن يرى التكلفة')).toBeTruthy()
  expect(screen.queryByRole('button', { name: 'حفظ' })).toBeNull()
})

// The bill of 10 is paid from outside in two steps, 4 and then 6, the second with the page open.
// Anything typed as paid after that is too much, and after a change of supplier the money stays
// with the one who received it.
it('tells what was paid of a stored bill since, so that he does not pay it again', async () => {
  await seed({ suppliers: [aSupplier({ id: 'other', name: 'مورّد آخر' })] })
  await saveExpense(anExpense({ supplierId: 'supplier', amount: 4_000 }))
  await renderAsync(<NewPurchase id={bill.id} />)
  expect(await screen.findByText(/الباقي للمورّد\D*6/)).toBeTruthy()
  await act(async () => {
    await saveExpense(anExpense({ id: 'rest', supplierId: 'supplier', amount: 6_000 }))
  })
  expect(screen.queryByText(/الباقي للمورّد/)).toBeNull()
  expect(screen.getByText('سُدِّد أو أُرجع منها 10 بعد تسجيلها.')).toBeTruthy()

  await fireEventAsync.changeText(screen.getByLabelText(/^المدفوع حتى الآن/), '10')
  // The bill was settled already, so another 10 would be money that the supplier holds for us.
  expect(screen.getByText(/^يبقى لك عنده\D*10/)).toBeTruthy()
  await fireEventAsync.press(screen.getByRole('button', { name: 'مدفوعة كاملة' }))
  // Settled in full means no further payment here, so no amount to record and no way of payment is
  // shown.
  expect(screen.queryByText(/يبقى لك عنده|عند الحفظ|^طريقة/)).toBeNull()
  await fireEventAsync.press(screen.getByRole('button', { name: /شركة إزمير/ }))
  await fireEventAsync.press(await screen.findByRole('button', { name: /مورّد آخر/ }))
  expect(screen.queryByText(/يبقى لك عنده|بعد تسجيلها/)).toBeNull()
  // With another supplier chosen the advice is to change the payment; with none, as below, there
  // is nobody to move it to and it can only be deleted.
  expect(screen.getByText(/^يبقى عند شركة إزمير 10 .*فعدّل الدفعة/)).toBeOnTheScreen()
  await fireEventAsync.press(screen.getByRole('button', { name: 'امسح المورّد' }))
  expect(screen.getByText(/^يبقى عند شركة إزمير 10 .*فاحذفه من حسابه/)).toBeOnTheScreen()
})

// Five pieces at 2 were paid in full with 10. At 3 they cost 15, so 5 are added; at 1.5 they cost
// 7.5, so 2.5 come off. On account the whole 10 come off and are owed again.
it.each([
  { what: 'a higher price', cost: '3', says: /^تُسجَّل عند الحفظ دفعة قدرها 5 /, paid: 15_000 },
  { what: 'a lower price', cost: '1.5', says: /^يُنقَص عند الحفظ 2.5 .* من الدفعات المسجّلة\.$/, paid: 7_500 },
  { what: 'his word', presses: 'على الحساب', says: /^يُنقَص عند الحفظ 10 /, paid: 0 },
])('says what $what moves of the money of a bill that was paid', async ({ cost, presses, says, paid }) => {
  await seed({ purchases: [{ ...bill, paid: 10_000 }] })
  await renderAsync(<NewPurchase id={bill.id} />)
  expect(await screen.findByRole('button', { name: 'مدفوعة كاملة' })).toBeSelected()
  // Opening the bill moves no money, so nothing is announced before an edit.
  expect(screen.queryByText(/عند الحفظ/)).toBeNull()
  if (cost) await fireEventAsync.changeText(screen.getByLabelText(/^سعر الشراء/), cost)
  if (presses) await fireEventAsync.press(screen.getByRole('button', { name: presses }))
  expect(screen.getByText(says)).toBeOnTheScreen()
  // Only the row that presses a button leaves a debt; for the others the expression is undefined,
  // which asks for no rest at all.
  await savePromising(presses && '10')
  expect(storedRow('purchases', bill.id)?.paid).toBe(paid)
})

// Goods of 300 dollars and carriage of 50 at 6.5 make 2,275 dinars, all paid. At a rate of 7 the
// same 350 are 2,450. Carriage of 40 takes off 10 x 6.5 = 65. Goods at 310 make 360 x 6.5 = 2,340.
it.each([
  { what: 'rate', of: /^كم دينارًا/, typed: '7', says: 'ما دُفع من هذه الفاتورة يُحسب 2,450 بدل 2,275 د.ل.' },
  { what: 'carriage', of: 'مبلغ شحن', typed: '40', says: 'يُنقَص عند الحفظ 65 د.ل من الدفعات المسجّلة.' },
  {
    what: 'price, without a supplier',
    supplierId: undefined,
    of: /^سعر الشراء/,
    typed: '310',
    says: 'ما دُفع من هذه الفاتورة يُحسب 2,340 بدل 2,275 د.ل.',
  },
])('says what another $what makes of the money that left with a dollar bill', async (row) => {
  // What is left of the row goes into the bill. Only the last row has anything there, an undefined
  // supplier that takes the fixture's off.
  const { of, typed, says, ...fields } = row
  const goods = { owedForeign: 300_000, goodsTotal: 1_950_000, paid: 1_950_000, paidForeign: 300_000 }
  const extras = [{ label: 'شحن', amount: 50_000, rate: 6.5 }]
  const dollars = { currency: 'USD', rate: 6.5, items: [aPurchaseItem({ qty: 1, unitCost: 300_000 })] }
  await seed({ purchases: [aPurchase({ ...dollars, ...goods, extras, extrasTotal: 325_000, ...fields })] })
  await renderAsync(<NewPurchase id={bill.id} />)
  await fireEventAsync.changeText(await screen.findByLabelText(of), typed)
  expect(screen.getByText(says)).toBeOnTheScreen()
})

// Of 8 pieces at 30 two went back, and 100 was paid. The return belongs to the bill and moves with
// it, so the new supplier is owed 240 - 60 = 180. The payment was made to the former one and stays
// on his account.
it('says of a bill that is given to another supplier what goes with it and what does not', async () => {
  await seed({ suppliers: [aSupplier({ id: 'izmir', name: 'شركة أخرى' })] })
  const id = await saveEight({})
  await savePurchaseReturn({
    date: isoDay(),
    supplierId: 'other',
    items: [{ ...aPurchaseItem(), qty: 2, unitCost: 30_000 }],
  })
  await saveExpense(anExpense({ supplierId: 'other', amount: 100_000, date: isoDay() }))
  await renderAsync(<NewPurchase id={id} />)
  await fireEventAsync.press(await screen.findByRole('button', { name: /مورّد آخر/ }))
  await fireEventAsync.press(await screen.findByRole('button', { name: /شركة أخرى/ }))
  expect(screen.getByText('ما أرجعته من هذه الفاتورة ينتقل معها إلى حساب شركة أخرى.')).toBeOnTheScreen()
  expect(screen.getByText(/^يبقى عند مورّد آخر 100 /)).toBeOnTheScreen()
  await savePromising('180')
  expect(openBillsOf('izmir', getData()).get(id)?.home).toBe(180_000)
})

// The 240 were paid before anything went back. The return leaves with the bill, so the former
// supplier holds the full 240 whether 2 or all 8 pieces were returned.
it.each([2, 8])(
  'says what the former supplier holds of a bill that was paid before %d of 8 pieces went back',
  async (back) => {
    await seed({ suppliers: [aSupplier({ id: 'izmir', name: 'شركة أخرى' })] })
    const id = await saveEight({})
    await saveExpense(anExpense({ supplierId: 'other', amount: 240_000, date: isoDay() }))
    const items = [{ ...aPurchaseItem(), qty: back, unitCost: 30_000 }]
    await savePurchaseReturn({ date: isoDay(), supplierId: 'other', items })
    await renderAsync(<NewPurchase id={id} />)
    await fireEventAsync.press(await screen.findByRole('button', { name: /مورّد آخر/ }))
    await fireEventAsync.press(await screen.findByRole('button', { name: /شركة أخرى/ }))
    expect(screen.getByText(/^يبقى عند مورّد آخر 240 /)).toBeOnTheScreen()
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    await writesAnswered()
    // Negative, since it is he who owes us.
    expect(openDebtsOf('other', getData())).toMatchObject([{ amount: -240_000 }])
  },
)

// He got 282 in dinars and 200 dollars at 7.2, which is 1,440, so 1,722 in all. Without the bill
// that is what he holds. A newer bill of 2,000 uses it up, and then the text names no amount.
it.each([
  { debts: 'no other debt', billed: 0, holds: 'يبقى عند مورّد آخر 1,722 د.ل مما دفعته له' },
  { debts: 'a debt that takes it all', billed: 2_000_000, holds: 'يبقى عند مورّد آخر ما دفعته له' },
])(
  'says what the account of a supplier who was paid ahead in dollars holds without his bill, with $debts',
  async ({ billed: goodsTotal, holds }) => {
    await seed({ suppliers: [aSupplier({ id: 'izmir', name: 'شركة أخرى' })] })
    const his = { supplierId: 'other', date: isoDay() }
    await saveExpense(anExpense({ ...his, id: 'dinars', amount: 282_000 }))
    const dollars = { currency: 'USD', rate: 7.2, amountForeign: 200_000, amount: 1_440_000 }
    await saveExpense(anExpense({ ...his, ...dollars }))
    const id = await saveEight({ currency: 'USD', rate: 7.05 })
    if (goodsTotal) await savePurchase(aPurchase({ ...his, id: 'newer', goodsTotal }))
    await renderAsync(<NewPurchase id={id} />)
    await fireEventAsync.press(await screen.findByRole('button', { name: /مورّد آخر/ }))
    await fireEventAsync.press(await screen.findByRole('button', { name: /شركة أخرى/ }))
    expect(screen.getByText(new RegExp(`^${holds}.*فاحذفه من حسابه وسجّله`))).toBeOnTheScreen()
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    await writesAnswered()
    // Adds up the debts across currencies in dinars: 1,722 in our favour without the newer bill,
    // 278 against us with it.
    const left = openDebtsOf('other', getData()).reduce((sum, { amount }) => sum + amount, 0)
    expect(left).toBe(goodsTotal - 1_722_000)
  },
)

// A return moves with a bill only where it is clear that its goods were of that bill. Mixed with
// those of another, or open to doubt, it stays with the former supplier and the user is told what
// to do.
it.each([
  { goods: 'with those of another bill', prices: [30_000, 20_000] },
  { goods: 'and may be of another bill', prices: [30_000] },
  { goods: 'and may be of another than the deleted one', prices: [30_000], isTypedAnew: true },
])('says of goods that went back $goods that they stay with the former supplier', async (given) => {
  const { prices, isTypedAnew } = given
  await seed({ suppliers: [aSupplier({ id: 'izmir', name: 'شركة أخرى' })] })
  const id = await saveEight({})
  const other = aPurchase({ id: 'other', date: isoDay(), supplierId: 'other', goodsTotal: 40_000 })
  // A second bill of the same supplier and day, with the same product at 20 and not 30, so a
  // returned piece may have come from either.
  await savePurchase({ ...other, items: [aPurchaseItem({ qty: 2, unitCost: 20_000 })] })
  const items = prices.map((unitCost) => ({ ...aPurchaseItem(), qty: 1, unitCost }))
  await savePurchaseReturn({ date: isoDay(), supplierId: 'other', items })
  await giveEightToIzmir(id, isTypedAnew)
  expect(screen.getByText(/^يبقى على حساب مورّد آخر راجع فيه بضاعة من هذه الفاتورة/)).toBeOnTheScreen()
  // The caution comes before Save on the page, so it is read before the bill is stored.
  expect(screen.getAllByText(/^يبقى على حساب|^حفظ$/)[0]).toHaveTextContent(/^يبقى/)
  expect(screen.queryByText(/ينتقل معها/)).toBeNull()
})

// The 10 paid since already settle this bill. Typing 10 as paid pays it again, and as a newer bill
// takes up the surplus, the supplier holds nothing for us. The warning must come all the same, in
// the words for money taken off his account.
it('warns of a bill that is paid twice, even where a newer one uses the money up', async () => {
  await seed({ purchases: [aPurchase({ id: 'newer', date: addDays(bill.date, 1) })] })
  await saveExpense(anExpense({ supplierId: 'supplier', amount: 10_000 }))
  await renderAsync(<NewPurchase id={bill.id} />)
  await fireEventAsync.changeText(await screen.findByLabelText(/^المدفوع حتى الآن/), '10')
  expect(screen.getByText(/^الزائد يُخصم من حسابه\D*10/)).toBeTruthy()
})

// Of 2,260 paid, 10 settle the stored bill and 2,250 are ahead. A cashier who sees costs can fill
// in the payment but is not shown the state of the account.
it('tells what a new bill’s supplier holds of ours, to whoever may see his account', async () => {
  await saveExpense(anExpense({ supplierId: 'supplier', amount: 2_260_000 }))
  const open = () => renderAsync(<NewPurchase supplierId="supplier" />)
  await open()
  expect(await screen.findByText(/^لك عنده 2,250 /)).toBeTruthy()
  await screen.unmountAsync()
  await continueAs('cashier', { grants: { seeCost: true } })
  await open()
  // Waits for the payment part to be drawn, so that the missing figure below is not merely late.
  expect(await screen.findByText('الدفع للمورّد')).toBeTruthy()
  expect(screen.queryByText(/لك عنده/)).toBeNull()
})

// The 40 paid earlier count toward what is open. A bill of 10 is covered, a bill of 100 leaves 60.
// Where an earlier bill of 100 is owed, it takes the 40 first and the new bill leaves its whole
// 10.
it.each([
  { cost: '10', billed: 0 },
  { cost: '100', billed: 0, rest: '60' },
  { cost: '10', billed: 100_000, rest: '10' },
])(
  'promises of a new bill of $cost, after 40 was paid of $billed, what the list says of it',
  async ({ cost, billed: goodsTotal, rest }) => {
    const his = { supplierId: 'other', date: isoDay() }
    await seed({ suppliers: [aSupplier({ id: 'other', name: 'مورّد آخر' })] })
    if (goodsTotal) await seed({ purchases: [aPurchase({ ...his, id: 'earlier', goodsTotal })] })
    await saveExpense(anExpense({ ...his, amount: 40_000 }))
    await renderAsync(<NewPurchase supplierId="other" />)
    await choose('أرز')
    await fireEventAsync.changeText(screen.getByLabelText('سعر الشراء، أرز'), cost)
    await savePromising(rest)
    const saved = getData().purchases?.find(({ id }) => id !== 'earlier' && id !== bill.id)
    const open = openBillsOf('other', getData()).get(saved?.id ?? '')
    // A settled bill is not among the open ones, so undefined is compared with the missing rest.
    expect(open && formatMoney(open.home, 3)).toBe(rest)
  },
)

// The bill is 50 and 100 are owed from before. Of 70 paid, 20 go toward the old debt. Of 200 paid,
// 150 are over: 100 clear the old debt and 50 stay with the supplier in our favour.
it.each([
  { paid: '70', says: 'والزائد يُخصم من حسابه: 20 د.ل', foot: /^الزائد يُخصم من حسابه\D*20\D*$/ },
  { paid: '200', says: 'ويبقى لك عنده: 50 د.ل', foot: /^يبقى لك عنده\D*50\D*$/ },
])(
  'says where the rest of $paid goes that is paid on a bill of 50, with 100 owed of an earlier one',
  async ({ paid, says, foot }) => {
    const his = { supplierId: 'other', date: isoDay() }
    await seed({
      suppliers: [aSupplier({ id: 'other', name: 'مورّد آخر' })],
      purchases: [aPurchase({ ...his, id: 'earlier', goodsTotal: 100_000 })],
    })
    await renderAsync(<NewPurchase supplierId="other" />)
    await choose('أرز')
    await fireEventAsync.changeText(screen.getByLabelText('سعر الشراء، أرز'), '50')
    await fireEventAsync.press(screen.getByRole('button', { name: 'على الحساب' }))
    await fireEventAsync.changeText(screen.getByLabelText(/^المدفوع الآن/), paid)
    expect(screen.getByText(`أكثر من الفاتورة، ${says}.`)).toBeOnTheScreen()
    expect(screen.getByText(foot)).toBeOnTheScreen()

    await savePromising(undefined)
    await screen.unmountAsync()
    // Found by its total, for the earlier bill is 100_000 and the stored one 10_000.
    const saved = getData().purchases?.find(({ goodsTotal }) => goodsTotal === 50_000)
    await renderAsync(<NewPurchase id={saved?.id} />)
    // Opened again, the stored bill must say the same as the new one did before it was saved.
    expect(await screen.findByText(foot)).toBeOnTheScreen()
  },
)

// Six would be left after the payment of 4, but a member without sight of the account is shown the
// 10 of the bill itself, and no word of the payment.
it('tells a cashier who may see costs only what the bill says, and not what its supplier was paid since', async () => {
  await saveExpense(anExpense({ supplierId: 'supplier', amount: 4_000 }))
  await continueAs('cashier', { grants: { seeCost: true } })
  await renderAsync(<NewPurchase id={bill.id} />)
  expect(await screen.findByText(/الباقي للمورّد\D*10/)).toBeTruthy()
  expect(screen.queryByText(/بعد تسجيلها/)).toBeNull()
})

// A hundred dollars are owed and a hundred were paid, so nothing is left at any rate. Reckoned in
// dinars alone, the corrected rate would leave 620 - 600 = 20 owed.
it('owes nothing more of a dollar bill that was paid since, whatever rate is put right on it', async () => {
  const items = [aPurchaseItem({ qty: 1, unitCost: 100_000, landedUnitCost: 600_000 })]
  const dollars = { currency: 'USD', rate: 6, owedForeign: 100_000, goodsTotal: 600_000, total: 600_000 }
  await seed({ purchases: [aPurchase({ ...dollars, id: 'dollars', items })] })
  await saveExpense(
    anExpense({ supplierId: 'supplier', currency: 'USD', amountForeign: 100_000, amount: 600_000 }),
  )
  await renderAsync(<NewPurchase id="dollars" />)
  await fireEventAsync.changeText(await screen.findByPlaceholderText('سعر الصرف'), '6.2')
  expect(screen.getAllByText(/620/)).not.toHaveLength(0)
  expect(screen.queryByText(/الباقي للمورّد/)).toBeNull()
})

// Two dollar bills of 2,000 at rates of 5 and 6, and 2,000 dinars paid on account. Those dinars
// are 400 dollars at one rate but only 333.333 at the other, so their worth changes when they pass
// to the second bill. Settling the first must still leave nothing open on it.
it('settles a dollar bill by «مدفوعة كاملة», though the dinars on his account count less once it is paid', async () => {
  const purchases = [5, 6].map((rate) => {
    const goods = { owedForeign: 2_000_000, goodsTotal: 2_000_000 * rate, total: 2_000_000 * rate }
    const items = [aPurchaseItem({ qty: 1, unitCost: 2_000_000, landedUnitCost: goods.total })]
    return aPurchase({ id: `at-${rate}`, supplierId: 'other', currency: 'USD', rate, items, ...goods })
  })
  await seed({ suppliers: [aSupplier({ id: 'other' })], purchases })
  await saveExpense(anExpense({ supplierId: 'other', amount: 2_000_000 }))
  await renderAsync(<NewPurchase id="at-5" />)
  await fireEventAsync.press(await screen.findByRole('button', { name: 'مدفوعة كاملة' }))
  await savePromising(undefined)
  expect([...openBillsOf('other', getData()).keys()]).toEqual(['at-6'])
})

/** Up to Save, in the bill itself or in one that is typed anew. */
async function giveEightToIzmir(id: string, isTypedAnew = false): Promise<void> {
  // Either road ends with the same bill of 8 pieces for the new supplier on the screen, not yet
  // saved.
  if (!isTypedAnew) {
    await renderAsync(<NewPurchase id={id} />)
    await fireEventAsync.press(await screen.findByRole('button', { name: /مورّد آخر/ }))
    await fireEventAsync.press(await screen.findByRole('button', { name: /شركة أخرى/ }))
    return
  }
  // The old bill is deleted first and the new one begun a moment later, so that it can be
  // recognised as the same bill typed anew.
  await deletePurchase(id)
  await nextMoment()
  // The default only satisfies the type; the seeded business has a product in its catalogue.
  const [product = aProduct()] = getData().catalog ?? []
  const terms = { supplier: { id: 'izmir', name: 'شركة أخرى' } }
  await renderAsync(
    <NewPurchase begun={beginBill({ goods: [{ product, qty: 8 }], each: { cost: '30' }, terms })} />,
  )
  await screen.findByRole('button', { name: /شركة أخرى/ })
}

/** Pieces for 30 each, from a supplier of whom the books know nothing else. */
async function saveEight({ currency = 'LYD', rate = 1, paid = 0 }): Promise<string> {
  // Stores the supplier too, so callers need to seed only the one that the bill is given to.
  await seed({ suppliers: [aSupplier({ id: 'other', name: 'مورّد آخر' })] })
  const items = [aPurchaseItem({ qty: 8, unitCost: 30_000, landedUnitCost: 30_000 * rate })]
  // The debt in the bill's currency is 8 x 30 = 240 at any rate. At 5 to the dollar it makes 1,200
  // dinars.
  const goodsTotal = 240_000 * rate
  return savePurchase({
    ...aPurchase({ id: 'eight', date: isoDay(), currency, rate, items, owedForeign: 240_000 }),
    ...{ goodsTotal, total: goodsTotal, supplierId: 'other', paid },
  })
}

// Half of the 8 pieces went back at 30. Put right to 20, the return counts 4 x 20 = 80 instead of
// 120, and the 4 kept leave 80. In lira at 0.15 both are 12 in dinars instead of 18. With the rate
// put right to 0.2 as well they are 16.
it.each([
  { currency: 'LYD', rate: 1, typed: { cost: '20' }, owed: 80, now: '80 بدل 120' },
  { currency: 'TRY', rate: 0.15, typed: { cost: '20' }, owed: 12, now: '12 بدل 18' },
  { currency: 'TRY', rate: 0.15, typed: { cost: '20', rate: '0.2' }, owed: 16, now: '16 بدل 18' },
])(
  'tells what a return follows it to, and what is then owed in $currency',
  async ({ currency, rate, typed, owed, now }) => {
    const id = await saveEight({ currency, rate })
    const goods = { ...aPurchaseItem(), qty: 4, unitCost: 30_000 * rate }
    await savePurchaseReturn({ date: isoDay(), supplierId: 'other', items: [goods] })

    await renderAsync(<NewPurchase id={id} />)
    await fireEventAsync.changeText(await screen.findByLabelText(/^سعر الشراء/), typed.cost)
    if (typed.rate) await fireEventAsync.changeText(screen.getByPlaceholderText('سعر الصرف'), typed.rate)
    expect(screen.getByText(`ما أرجعته للمورّد بأسعار هذه الفاتورة يُحسب ${now}.`)).toBeOnTheScreen()
    expect(screen.getByText(new RegExp(`الباقي للمورّد\\D*${owed}\\D*$`))).toBeOnTheScreen()
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    await writesAnswered()
    expect(openBillsOf('other', getData()).get(id)?.home).toBe(owed * 1_000)
  },
)

// The return was made against a bill that is now deleted. The one typed anew has the same goods at
// 20, so the 4 pieces follow it: 80 instead of 120, and 160 - 80 = 80 is left to pay.
it('tells what had gone back of a deleted bill to follow the one that is typed anew', async () => {
  const id = await saveEight({})
  const goods = { ...aPurchaseItem(), qty: 4, unitCost: 30_000 }
  await savePurchaseReturn({ date: isoDay(), supplierId: 'other', items: [goods] })
  await deletePurchase(id)
  await nextMoment()

  const [product = aProduct()] = getData().catalog ?? []
  const supplier = { id: 'other', name: 'مورّد آخر' }
  const begun = beginBill({ goods: [{ product, qty: 8 }], each: { cost: '20' }, terms: { supplier } })
  await renderAsync(<NewPurchase begun={begun} />)
  const says = 'ما أرجعته للمورّد بأسعار هذه الفاتورة يُحسب 80 بدل 120.'
  expect(await screen.findByText(says)).toBeOnTheScreen()
  await savePromising('80')
  // What beginBill gives is also the id under which the bill is saved.
  expect(openBillsOf('other', getData()).get(begun)?.home).toBe(80_000)
})

// He was paid 240, took back goods for 60 and returned 60 in money. The bill moves with its
// returned goods, so the new supplier is owed 240 - 60 = 180. The former one holds 240 - 60 = 180
// of ours. Both roads must come to the same.
it.each([
  { road: 'chosen in it', isTypedAnew: false },
  { road: 'chosen in one that is typed anew', isTypedAnew: true },
])(
  'says what stays with the former supplier of a bill once the true one is $road',
  async ({ isTypedAnew }) => {
    await seed({ suppliers: [aSupplier({ id: 'izmir', name: 'شركة أخرى' })] })
    const id = await saveEight({})
    await saveExpense(anExpense({ supplierId: 'other', amount: 240_000, date: isoDay() }))
    const items = [{ ...aPurchaseItem(), qty: 2, unitCost: 30_000 }]
    await savePurchaseReturn({ date: isoDay(), supplierId: 'other', items })
    await addCredit('supplier', 'other', 60_000)
    await giveEightToIzmir(id, isTypedAnew)
    expect(screen.getByText(/^يبقى عند مورّد آخر 180 /)).toBeOnTheScreen()
    expect(screen.getByText(/^يبقى على حساب مورّد آخر 60 .* ردّها لك/)).toBeOnTheScreen()
    await savePromising('180')
    expect(openDebtsOf('izmir', getData())).toMatchObject([{ amount: 180_000 }])
    expect(openDebtsOf('other', getData())).toMatchObject([{ amount: -180_000 }])
  },
)

describe.each([
  { was: 'sent back in part and paid', back: 4, pay: { amount: 120_000 }, rest: '60' },
  { was: 'all sent back', back: 8 },
  { was: 'paid in part at once, and sent back in part', paid: 200_000, back: 2, rest: '70' },
  { was: 'paid at once and sent back in part', paid: 240_000, back: 2 },
  { was: 'paid together with a newer one', newer: 50_000, pay: { amount: 260_000 }, rest: '100' },
  {
    was: 'sent back in part and paid in dollars',
    currency: 'USD',
    rate: 5,
    back: 4,
    pay: { currency: 'USD', rate: 5, amountForeign: 120_000, amount: 600_000 },
    rest: '300',
  },
  {
    was: 'in dollars and paid in dinars',
    currency: 'USD',
    rate: 5,
    pay: { amount: 50_000 },
    typedRate: '6.85',
    rest: '1,594',
  },
  {
    was: 'paid in part in dollars at another rate',
    currency: 'USD',
    rate: 5,
    pay: { currency: 'USD', rate: 5.5, amountForeign: 100_000, amount: 550_000 },
    typedRate: '6.85',
    rest: '959',
  },
])(
  'a bill that was $was, and is put right',
  ({ currency, rate = 1, paid, newer: goodsTotal, back, pay, typedRate, rest }) => {
    // Undefined once the bill is settled.
    const openNow = () => openBillsOf('other', getData()).get('eight')

    beforeEach(async () => {
      const id = await saveEight({ currency, rate, paid })
      const his = { supplierId: 'other', date: isoDay() }
      if (goodsTotal) {
        // Dated a day later, so that the older bill takes the payment first.
        await seed({
          purchases: [aPurchase({ ...his, id: 'newer', date: addDays(isoDay(), 1), goodsTotal })],
        })
      }
      if (pay) await saveExpense(anExpense({ ...his, ...pay }))
      if (back) {
        const goods = { ...aPurchaseItem(), qty: back, unitCost: 30_000 * rate }
        await savePurchaseReturn({ ...his, items: [goods] })
      }

      await renderAsync(<NewPurchase id={id} />)
      const cost = await screen.findByLabelText(/^سعر الشراء/)
      // One correction to each row: the rate where the row gives one, otherwise the price.
      if (typedRate) await fireEventAsync.changeText(screen.getByPlaceholderText('سعر الصرف'), typedRate)
      else await fireEventAsync.changeText(cost, '45')
    })

    // Compares the foot of the form, read before saving, with what the account says afterwards.
    it('leaves what the form promises', async () => {
      await savePromising(rest)
      const open = openNow()
      expect(open && formatMoney(open.home, 3)).toBe(rest)
    })

    // The announced payment must be exactly the rest that the case above saves as owed, and once
    // it is recorded the bill is no longer open.
    it('is paid just that by «مدفوعة كاملة»', async () => {
      await fireEventAsync.press(screen.getByRole('button', { name: 'مدفوعة كاملة' }))
      if (rest) expect(screen.getByText(`تُسجَّل عند الحفظ دفعة قدرها ${rest} د.ل.`)).toBeOnTheScreen()
      await savePromising(undefined)
      expect(openNow()).toBeUndefined()
    })
  },
)
