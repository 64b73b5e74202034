/*
 * Drives the invoice form through its rendered screen and checks both what it tells the user and
 * what ends up in the books. A test typically opens a business with chosen records, renders the
 * form for a new, saved or copied document, types or presses, and then reads the store. Saving is
 * asynchronous, so results are awaited with waitFor. Amounts are stored in thousandths here:
 * 10_000 in a record reads as 10 on screen, and a typed 1.5 is saved as 1_500. The tests share one
 * global store, which openTestBusiness fills and seed adds to.
 */
import { act, fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { saveProduct } from '@/books/catalogue/saveProduct'
import { creditOf } from '@/books/parties/credit'
import { payCustomerAccount } from '@/books/sales/collect'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { nextMoment } from '@/books/testing/nextMoment'

import { packLine, qtyOfPacks } from '@/core/catalogue/packs'
import { aCheque } from '@/core/money/testing/fixtures'
import { accountBalanceOf, invoiceRemainingFor } from '@/core/parties/remaining'
import { moneyRecordView } from '@/core/parties/vouchers'
import type { InvoiceRecord } from '@/core/sales/invoice'
import {
  aClosing,
  aCustomer,
  anInvoice,
  anInvoiceLine,
  aPartyEntry,
  aPayment,
} from '@/core/sales/testing/fixtures'
import { aBatch, aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { aPriceList } from '@/core/trade/testing/fixtures'
import { addDays, DAY_MS, isoDay } from '@/core/values/days'
import { createCell } from '@/store/base/cell'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { keepDraft } from '@/store/writes/drafts'
import * as leaving from '@/ui/page/useLeaveQuestion'
import { pickedLines } from './addingLines'
import type { EditLine } from './editLine'
import { INVOICE_DRAFT } from './formDraft'
import { NewInvoice } from './NewInvoice'
import { ShelfNote } from './ShelfNote'
import { aForm, anEditLine } from './testing/fixtures'

// It asks the navigation, and there is none around a single screen.
jest.spyOn(leaving, 'useLeaveQuestion').mockReturnValue(() => {})

// The same sale is saved from elsewhere with a quantity of 4 while the form is open. Pressing save
// must bring up the message instead of overwriting that change. The line costs 10, so 40 is the
// total of the other version: absent while the user still holds his own edit, present once he
// opens the document anew.
it('offers to open anew what another phone has changed meanwhile', async () => {
  const sale = anInvoice({ items: [anInvoiceLine()] })
  await openTestBusiness({ customers: [aCustomer()], invoices: [sale] })
  await renderAsync(<NewInvoice address={{ id: sale.id }} />)
  const save = await screen.findByRole('button', { name: 'حفظ' })
  const changed = anInvoiceInput({ id: sale.id, items: [anInvoiceLine({ qty: 4 })] })
  await act(async () => void (await saveInvoice(changed)))

  await fireEventAsync.press(save)
  expect(await screen.findByText(/^تغيّر هذا المستند في مكان آخر/)).toBeTruthy()
  expect(screen.queryAllByText(/40/)).toEqual([])
  await fireEventAsync.press(screen.getByRole('button', { name: 'اترك تعديلي وافتحه من جديد' }))
  expect(await screen.findAllByText(/40/)).not.toEqual([])
})

// The books are closed through the very date of the sale, so this also fixes that the closing day
// itself belongs to the closed period.
it('says before anything is typed that a sale of a closed month may not change', async () => {
  const sale = anInvoice({ items: [anInvoiceLine()] })
  await openTestBusiness({ invoices: [sale], settings: { booksClosedThrough: sale.date } })
  await renderAsync(<NewInvoice address={{ id: sale.id }} />)
  expect(await screen.findByText(/^الدفاتر مقفلة حتى/)).toBeOnTheScreen()
})

// The sale is listed in a closing, and the notice has to be there on opening, without an edit or
// an attempt to save.
it('says before anything is typed that a final invoice holds the goods of a sale', async () => {
  const sale = anInvoice({ items: [anInvoiceLine()] })
  await openTestBusiness({ invoices: [sale], closings: [aClosing({ invoiceIds: [sale.id] })] })
  await renderAsync(<NewInvoice address={{ id: sale.id }} />)
  expect(await screen.findByText(/داخل فاتورة نهائية/)).toBeOnTheScreen()
})

// Payments of 4, 3 and 3 cover a sale of 10, and the amount paid is then lowered to 4, so 6 must
// go. Without a final invoice the latest dates give way first: receipts 3 and 2, at 3 each. In the
// second case receipt 1 alone was created after the closing, so its 4 goes first and receipt 3
// gives the remaining 2.
it.each([
  { closings: [], receipts: 'الإيصال رقم 3 والإيصال رقم 2' },
  // Only the first was written after the final invoice.
  {
    closings: [aClosing({ invoiceIds: ['invoice-1'], createdAt: '2024-05-10T08:00:00.000Z' })],
    receipts: 'الإيصال رقم 1 والإيصال رقم 3',
  },
])('names the printed receipts that an edit takes money from: $receipts', async ({ closings, receipts }) => {
  const sale = anInvoice({ items: [anInvoiceLine()], paymentType: 'credit' })
  // The dates run from 1 to 3 May, but the first payment was created a day after the other two.
  // Date and creation thus point to different payments as the latest, which is what tells the two
  // cases apart.
  const payments = [4_000, 3_000, 3_000].map((amount, at) =>
    aPayment({
      ...{ id: `${at}`, amount, date: `2024-05-0${at + 1}`, receiptNumber: at + 1 },
      createdAt: `2024-05-1${at === 0 ? 1 : 0}T07:00:00.000Z`,
    }),
  )
  await openTestBusiness({ customers: [aCustomer()], invoices: [sale], payments, closings })
  await renderAsync(<NewInvoice address={{ id: sale.id }} />)
  await fireEventAsync.press(await screen.findByText('آجلة'))
  await fireEventAsync.changeText(screen.getByLabelText('المدفوع حتى الآن'), '4')
  const note = new RegExp(`^يُنقَص عند الحفظ 6 .* طُبع لها ${receipts}\\.$`)
  expect(screen.getByText(note)).toBeTruthy()
})

// A cash sale needs no due date. Turned into one on account with nothing paid, it gets the
// customer's seven days, counted from the sale: 2024-05-14 is seven days after 2024-05-07, not
// after the day of the edit.
it('asks for the money of a sale that was not paid in cash after all by the terms of its customer', async () => {
  const sale = anInvoice({ items: [anInvoiceLine()], paymentType: 'cash' })
  const customers = [aCustomer({ paymentTermsDays: 7 })]
  await openTestBusiness({ customers, invoices: [sale], payments: [aPayment()] })
  await renderAsync(<NewInvoice address={{ id: sale.id }} />)
  await fireEventAsync.press(await screen.findByText('آجلة'))
  await fireEventAsync.changeText(screen.getByLabelText('المدفوع حتى الآن'), '0')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  await waitFor(() => expect(storedRow('invoices', sale.id)?.dueDate).toBe('2024-05-14'))
})

// A date nobody touched moves with the clock, so a form left open overnight saves tomorrow's date.
// A date the user picked stays: yesterday is still one day before the day on which the test began.
it.each([
  { chosen: undefined, daysOn: 1 },
  { chosen: 'أمس', daysOn: -1 },
])('dates a sale that was left open past midnight $daysOn days on where $chosen was chosen', async (row) => {
  const sale = anInvoice({ items: [anInvoiceLine()], paymentType: 'credit' })
  await openTestBusiness({ customers: [aCustomer({ paymentTermsDays: 7 })], invoices: [sale] })
  // Worked out before the clock is moved, so both offsets count from the day on which the form was
  // opened.
  const date = addDays(isoDay(), row.daysOn)
  const page = () => <NewInvoice address={{ from: sale.id }} />
  const { rerenderAsync } = await renderAsync(page())
  if (row.chosen) {
    await fireEventAsync.press(await screen.findByRole('button', { name: /^التاريخ/ }))
    await fireEventAsync.press(screen.getByRole('button', { name: row.chosen }))
  }

  // Moves the clock forward by exactly one day. The argument is evaluated while the spy still
  // passes calls through, so it starts from the real time. The form needs a render to notice the
  // new day.
  const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + DAY_MS)
  await rerenderAsync(page())
  // A date that moved by itself is not unsaved work, so leaving asks nothing. A chosen date is,
  // and the question is armed.
  expect(leaving.useLeaveQuestion).toHaveBeenLastCalledWith(row.chosen !== undefined, expect.anything())
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  await waitFor(() => expect(getData().invoices).toHaveLength(2))
  clock.mockRestore()
  expect(getData().invoices).toContainEqual(expect.objectContaining({ date, dueDate: addDays(date, 7) }))
})

// The customer has 12 in credit, which is the sale's 10 plus 2, and may owe 9. At a price of 20 he
// would owe 8, which is allowed; at 22 he would owe 10, and the warning names that balance.
// Without taking off the credit, 20 would already have raised it.
it('takes his credit off before it warns that he will owe more than he may', async () => {
  const sale = anInvoice({ items: [anInvoiceLine()], paymentType: 'credit' })
  await openTestBusiness({
    customers: [aCustomer({ creditLimit: 9_000 })],
    invoices: [sale],
    entries: [aPartyEntry({ kind: 'credit', amount: -sale.total - 2_000 })],
  })
  await renderAsync(<NewInvoice address={{ id: sale.id }} />)
  const price = await screen.findByLabelText(/^السعر/)
  await fireEventAsync.changeText(price, '20')
  expect(screen.queryByText(/سقف الدين/)).toBeNull()
  await fireEventAsync.changeText(price, '22')
  expect(screen.getByText(/سقف الدين: الرصيد بعدها 10 /)).toBeOnTheScreen()
})

// Three lines cover the ways a caption is chosen. The first was sold before the recount of 8 May
// and keeps its roll. The second was added on 9 May, after it, and shows the product's metre
// although it stored another unit. The third is a piece, which is not named.
it('names the unit of what is no piece, and the old one where goods are counted in another by now', async () => {
  const at = '2024-05-08T09:00:00.000Z'
  const sold = [{ unit: 'لفة' }, { unit: 'ياردة', addedAt: '2024-05-09T09:00:00.000Z' }]
  const items = sold.map((line) => anInvoiceLine({ productId: 'product', ...line }))
  items.push(anInvoiceLine({ productId: 'piece', unit: 'قطعة' }))
  const sale = anInvoice({ items, createdAt: '2024-05-07T09:00:00.000Z' })
  await openTestBusiness({
    customers: [aCustomer()],
    catalog: [aProduct({ unit: 'متر' }), aProduct({ id: 'piece', unit: 'قطعة' })],
    stockMoves: [aStockMove({ recount: { at, seen: {}, units: 50, isNamed: true }, createdAt: at })],
    invoices: [sale],
  })
  await renderAsync(<NewInvoice address={{ id: sale.id }} />)
  const captions = (await screen.findAllByText(/^الكمية/)).map(({ props }) => props.children)
  expect(captions).toEqual(['الكمية (لفة)', 'الكمية (متر)', 'الكمية'])
})

// 20 buys 0.571429 kg at 35 a kilo, and the field shows 0.571. Multiplying the shown text would
// give 19.985, so the test makes sure that this figure appears nowhere.
it('opens what was bought for 20 at 20, though a scale shows less of its weight', async () => {
  const items = [anInvoiceLine({ name: 'تونة', unit: 'كغ', qty: 0.571429, unitPrice: 35_000 })]
  const sale = anInvoice({ items, subtotal: 20_000, total: 20_000 })
  await openTestBusiness({ customers: [aCustomer()], invoices: [sale] })
  await renderAsync(<NewInvoice address={{ id: sale.id }} />)
  expect((await screen.findByLabelText('الكمية، تونة')).props.value).toBe('0.571')
  expect(screen.queryByText(/19\.985/)).toBeNull()
})

// Both products have 5 in stock, but the one batch of pills is out of date. The batches module is
// switched on so that the expiry takes effect.
describe('a new sale', () => {
  const rice = aProduct({ id: 'rice', name: 'أرز', unit: 'كغ', stock: 5 })
  const pills = aProduct({ id: 'pills', name: 'دواء', unit: 'علبة', stock: 5 })
  const old = aBatch({ id: 'old', productId: 'pills', opening: 5, expiresAt: '2024-01-31' })
  beforeEach(() =>
    openTestBusiness({
      catalog: [rice, pills],
      batches: [old],
      settings: { modules: ['batches'] },
    }),
  )
  // Waits for the button to appear, as a sheet or a search result may come a moment after the
  // press that called for it.
  const press = async (name: string | RegExp) =>
    fireEventAsync.press(await screen.findByRole('button', { name }))

  // Two products are tapped and then a name outside the catalogue is chosen, without pressing the
  // button that adds the collected goods. The typed item must bring them along, in the order in
  // which they were chosen.
  it('takes a typed item together with the goods that were collected before it', async () => {
    await renderAsync(<NewInvoice address={{}} />)
    await press('اختر الصنف')
    await press(/^أرز، .* الكمية 5 كغ$/)
    await press(/^دواء/)
    await fireEventAsync.changeText(screen.getByPlaceholderText('ابحث بالاسم أو الباركود'), 'توصيل')
    await press(/^توصيل/)
    const quantities = screen.getAllByLabelText(/^الكمية، /).map(({ props }) => props['aria-label'])
    expect(quantities).toEqual(['الكمية، أرز', 'الكمية، دواء', 'الكمية، توصيل'])
  })

  // Three lines are added: one priced, one whose product has a price of 0, and a typed one with no
  // price. The warning names one line at a time and moves on as each is priced.
  it('says above Save which goods beside others nobody has priced, but not of a gift', async () => {
    await seed({ catalog: [aProduct({ id: 'paint', name: 'دهان', salePrice: 0 })] })
    await renderAsync(<NewInvoice address={{}} />)
    await press('اختر الصنف')
    await press(/^أرز/)
    await press(/^دهان/)
    await fireEventAsync.changeText(screen.getByPlaceholderText('ابحث بالاسم أو الباركود'), 'توصيل')
    await press(/^توصيل/)
    const type = (name: string, price: string) =>
      fireEventAsync.changeText(screen.getByLabelText(`السعر، ${name}`), price)
    // The pattern matches both the warning and the Save button, and matches come in the order of
    // the screen. The first being the warning proves that it stands above Save.
    expect(screen.getAllByText(/بلا سعر|^حفظ$/)[0]).toHaveTextContent(/^«دهان» بلا سعر/)
    await type('دهان', '30')
    expect(screen.getByText(/بلا سعر/)).toHaveTextContent(/^«توصيل»/)
    // A typed 0 is a decision and marks a gift, whereas an empty price is an omission. The warning
    // goes although the line still costs nothing.
    await type('توصيل', '0')
    expect(screen.queryByText(/بلا سعر/)).toBeNull()
  })

  // Two products carry one barcode, so submitting the code cannot settle which is meant. The user
  // picks one of them, and just that one lands on the form.
  it('lets him choose between goods that share the scanned barcode', async () => {
    const cars = ['سيارة حمراء', 'سيارة زرقاء'].map((name) =>
      aProduct({ id: name, name, barcode: '6901234' }),
    )
    await seed({ catalog: cars })
    await renderAsync(<NewInvoice address={{}} />)
    await press('اختر الصنف')
    const search = screen.getByPlaceholderText('ابحث بالاسم أو الباركود')
    await fireEventAsync.changeText(search, '6901234')
    await fireEventAsync(search, 'submitEditing')
    await press(/^سيارة زرقاء/)
    await press('أضف إلى الفاتورة')
    expect(screen.getByLabelText(/^الكمية، /)).toHaveProp('aria-label', 'الكمية، سيارة زرقاء')
  })

  // The 450 was typed while the line still counted pieces, at a list price of 40. Choosing the
  // dozen keeps what was typed; multiplying by 12 would turn it into 5,400.
  it('sells by the dozen for what was typed of a dozen before', async () => {
    const cups = aProduct({ name: 'أكواب', salePrice: 40_000, packs: [{ unit: 'دزينة', per: 12 }] })
    await seed({ catalog: [cups], settings: { modules: ['packs'] } })
    await renderAsync(<NewInvoice address={{}} />)
    await press('اختر الصنف')
    await press(/^أكواب/)
    await press('أضف إلى الفاتورة')
    await fireEventAsync.changeText(screen.getByLabelText('السعر، أكواب'), '450')
    await press(/^وحدة البيع/)
    await press(/^دزينة/)
    expect(screen.getByLabelText('السعر، أكواب')).toHaveDisplayValue('450')
  })

  // Each row sells cups in one unit and then switches to another. List prices are converted by
  // looking up the other unit's own price: 45 for a piece leads to 480 for a carton, not to 12
  // times 45. A customer with his own list gets 41 for the piece. An agreed price has no
  // counterpart in a list, so 42 is multiplied by 12 to 504. A carton whose size was corrected
  // from 10 to 12 keeps its 450.
  const carton = { unit: 'كرتونة', per: 12 }
  it.each([
    { sold: 'a piece', saved: { unitPrice: 45_000 }, chosen: /^كرتونة/, price: '480' },
    { sold: 'a carton', saved: packLine(carton, 1, 480_000), chosen: /^حبة/, price: '45' },
    {
      sold: 'a carton to a customer at his own price',
      customerId: 'customer-1',
      saved: packLine(carton, 1, 460_000),
      chosen: /^حبة/,
      price: '41',
    },
    { sold: 'a piece at an agreed price', saved: { unitPrice: 42_000 }, chosen: /^كرتونة/, price: '504' },
    {
      sold: 'a carton of ten, whose size was put right',
      saved: packLine({ ...carton, per: 10 }, 1, 450_000),
      chosen: /12 حبة/,
      price: '450',
    },
  ])('asks $price in the right unit for what was sold as $sold', async (row) => {
    const { customerId, saved, chosen, price } = row
    const cups = aProduct({ name: 'أكواب', salePrice: 45_000, packs: [{ ...carton, price: 480_000 }] })
    // His own prices are set for both the piece and the carton, so that 41 can come from neither
    // the general list, which says 45, nor a division of 460 by 12.
    const his = { prices: { [cups.id]: 41_000 }, packPrices: { [cups.id]: { كرتونة: 460_000 } } }
    const items = [anInvoiceLine({ productId: cups.id, name: 'أكواب', qty: 1, ...saved })]
    const sale = anInvoice({ customerId, items })
    await openTestBusiness({
      catalog: [cups],
      customers: [aCustomer({ group: 'مقاولون' })],
      priceLists: [aPriceList({ name: 'مقاولون', ...his })],
      invoices: [sale],
      settings: { modules: ['packs'] },
    })
    await renderAsync(<NewInvoice address={{ id: sale.id }} />)
    await press(/^وحدة البيع/)
    await press(chosen)
    expect(screen.getByLabelText('السعر، أكواب')).toHaveDisplayValue(price)
  })

  // The 60 pieces are ten cartons of 6, and five of them are sold. The remaining 30 pieces become
  // 60 when a carton turns out to hold 12, hence a growth of 30. The form must then offer the
  // carton at 12 alone, although the sale was saved with 6. A piece comes to 540 / 12 = 45.
  it('offers a carton once, in its true size, where that was put right since the sale', async () => {
    const cups = aProduct({ name: 'أكواب', stock: 60, salePrice: 45_000, packs: [{ ...carton, per: 6 }] })
    await openTestBusiness({ catalog: [cups], settings: { modules: ['packs'] } })
    const line = anInvoiceLine({
      productId: cups.id,
      name: 'أكواب',
      ...packLine({ ...carton, per: 6 }, 5, 540_000),
    })
    const id = await saveInvoice(anInvoiceInput({ items: [line] }))
    await saveProduct({ id: cups.id, name: 'أكواب', packs: [carton] }, undefined, { growth: 30 })
    await renderAsync(<NewInvoice address={{ id }} />)
    await press(/^وحدة البيع.*12 حبة/)
    expect(screen.queryAllByText(/6 حبة/)).toHaveLength(0)
    await press('حبة')
    expect(screen.getByLabelText('السعر، أكواب')).toHaveDisplayValue('45')
  })

  // A piece sells for 0.1 and a carton of 1,000 for 80. A typed 80 matches the carton exactly and
  // is 800 times the price of a piece, so the form asks about the unit. The cost of 55 lies below
  // the typed price, so a check for selling at a loss would not notice anything.
  it("doubts a carton's price that is typed for a piece, whatever the goods have cost", async () => {
    const packs = [{ unit: 'كرتونة', per: 1000, price: 80_000 }]
    const cups = aProduct({ name: 'أكواب', salePrice: 100, costPrice: 55_000, packs })
    await seed({ catalog: [cups], settings: { modules: ['packs'] } })
    await renderAsync(<NewInvoice address={{}} />)
    await press('اختر الصنف')
    await press(/^أكواب/)
    await press('أضف إلى الفاتورة')
    await fireEventAsync.changeText(screen.getByLabelText('السعر، أكواب'), '80')
    const doubt = /أقرب إلى سعر «كرتونة \(1000 حبة\)» منه إلى سعر «حبة»\. تأكّد من وحدة البيع/
    expect(await screen.findByText(doubt)).toBeOnTheScreen()
  })

  // The pills are in stock by count, but their batch has expired, which is said at once. The rice
  // is quiet at first and gets its note when the quantity of 50 exceeds the 5 on the shelf.
  it('says what the shelf does not hold, and what has expired', async () => {
    await renderAsync(<NewInvoice address={{}} />)
    await press('اختر الصنف')
    await press(/^أرز/)
    await press(/^دواء/)
    await press('أضف إلى الفاتورة')
    expect(screen.getByText('كل الموجود منتهي الصلاحية')).toBeTruthy()
    expect(screen.queryByText('في المخزون 5 كغ فقط')).toBeNull()
    await fireEventAsync.changeText(screen.getByLabelText('الكمية، أرز'), '50')
    expect(screen.getByText('في المخزون 5 كغ فقط')).toBeTruthy()
  })

  // Stock is counted in cartons, so five cans are 5/24 of one, a fraction that has no exact binary
  // form. Five must still count as available in spite of rounding, while six must raise the note.
  it('has the last five cans of a carton for whoever buys five', async () => {
    const can = { unit: 'علبة', per: 1 / 24 }
    const cola = aProduct({ unit: 'كرتونة', packs: [can], stock: qtyOfPacks(5, can) })
    const line = anEditLine({ qty: '5', pack: can })
    await renderAsync(<ShelfNote line={line} product={cola} />)
    expect(screen.toJSON()).toBeNull()
    await screen.rerenderAsync(<ShelfNote line={{ ...line, qty: '6' }} product={cola} />)
    expect(screen.toJSON()).not.toBeNull()
  })
})

// The customer's earlier sales decide how a new one starts out. Salem's latest sale is on account;
// around it stand an older cash sale and a newer cash return, neither of which may decide. Huda's
// one sale was in cash and has a payment to prove it.
describe('the payment of a new sale', () => {
  const salem = aCustomer({ id: 'salem', name: 'سالم' })
  const huda = aCustomer({ id: 'huda', name: 'هدى' })
  const sold = (id: string, fields: Partial<InvoiceRecord>) =>
    anInvoice({ id, customerId: 'salem', ...fields })
  beforeEach(() =>
    openTestBusiness({
      customers: [salem, huda],
      invoices: [
        sold('a', { paymentType: 'credit', date: '2024-05-07' }),
        sold('b', { paymentType: 'cash', date: '2024-05-02' }),
        sold('c', { paymentType: 'cash', date: '2024-05-09', type: 'return' }),
        sold('d', { paymentType: 'cash', customerId: 'huda' }),
      ],
      payments: [aPayment({ invoiceId: 'd' })],
    }),
  )

  const choose = async (name: string) => {
    await fireEventAsync.press(await screen.findByLabelText(/^الزبون/))
    await fireEventAsync.press(await screen.findByLabelText(new RegExp(`^${name}`)))
  }
  // The field for what is paid now is shown for a sale on account, so its presence tells which way
  // the payment is set.
  const isOwed = () => screen.queryByLabelText('المدفوع الآن') !== null

  // With no customer the sale starts as paid. Choosing Salem turns it into one on account, and
  // choosing Huda turns it back, since the user himself has said nothing about the payment.
  it('is as his last one was, for whoever is chosen', async () => {
    await renderAsync(<NewInvoice address={{}} />)
    expect(isOwed()).toBe(false)
    await choose('سالم')
    expect(isOwed()).toBe(true)
    await choose('هدى')
    expect(isOwed()).toBe(false)
  })

  // The customer comes with the address here, not through the picker, so the default has to be
  // right on the first render.
  it('is so from the start where his page opens it', async () => {
    await renderAsync(<NewInvoice address={{ customerId: 'salem' }} />)
    expect(isOwed()).toBe(true)
  })

  // The single earlier sale is marked as cash but has no payment. The mark alone is not trusted:
  // as no money came in, the next sale starts on account.
  it('is owed after a quote that became a sale, which nobody has paid', async () => {
    await openTestBusiness({ customers: [salem], invoices: [sold('q', { paymentType: 'cash' })] })
    await renderAsync(<NewInvoice address={{ customerId: 'salem' }} />)
    expect(isOwed()).toBe(true)
  })

  // On 12 May there is a later cash sale, but it was settled with returned goods or with credit.
  // Neither shows how he pays with money, so the sale of 7 May, on account, still decides.
  it.each([
    { paidWith: 'goods that he brought back', fields: { id: 'back-sale', source: 'exchange' }, payment: {} },
    { paidWith: 'his credit', fields: { id: 'late' }, payment: { fromBalance: true } },
  ] as const)('is as it was before a sale that was paid with $paidWith', async ({ fields, payment }) => {
    const later = { date: '2024-05-12', paymentType: 'cash' } as const
    await seed({
      invoices: [sold('back', { ...later, type: 'return' }), sold(fields.id, { ...later, ...fields })],
      payments: ['back', fields.id].map((invoiceId) =>
        aPayment({ id: `${invoiceId}-first`, invoiceId, date: later.date, ...payment }),
      ),
    })
    await renderAsync(<NewInvoice address={{ customerId: 'salem' }} />)
    expect(isOwed()).toBe(true)
  })

  // Huda has an open cheque of 10, the very kind of payment that could be entered twice. The
  // warning comes once the sale is said to be paid in full, and not before.
  it('may be a cheque of his that is still open', async () => {
    await seed({
      cheques: [aCheque({ partyId: 'huda', amount: 10_000 })],
      settings: { paymentMethods: [{ id: 'cheque', label: 'صك' }] },
    })
    await renderAsync(<NewInvoice address={{ from: 'd' }} />)
    const warning = () => screen.queryByText(/^في سجلّك صك مقبوض معلّق/)
    expect(warning()).toBeNull()
    await fireEventAsync.press(screen.getByText('مدفوعة كاملة'))
    expect(warning()).toBeOnTheScreen()
  })

  // Once the user has decided, the customer's habit no longer applies. A tap on paid in full
  // outlives the choice of Salem, who usually owes; an amount typed for Salem outlives the choice
  // of Huda, who usually pays.
  it('stays as the user said, by a tap or by an amount, whoever is chosen', async () => {
    const { unmountAsync } = await renderAsync(<NewInvoice address={{}} />)
    await fireEventAsync.press(screen.getByText('مدفوعة كاملة'))
    await choose('سالم')
    expect(isOwed()).toBe(false)
    await unmountAsync()

    await renderAsync(<NewInvoice address={{ customerId: 'salem' }} />)
    await fireEventAsync.changeText(screen.getByLabelText('المدفوع الآن'), '5')
    await choose('هدى')
    expect(isOwed()).toBe(true)
  })

  // Picking a method is also a statement that the sale is being paid. Choosing Salem afterwards
  // changes neither that nor the method.
  it('is paid by whatever method the user picked, whoever is chosen after that', async () => {
    await renderAsync(<NewInvoice address={{}} />)
    await fireEventAsync.press(screen.getByLabelText(/^طريقة الدفع/))
    await fireEventAsync.press(await screen.findByText('صك'))
    await choose('سالم')
    expect(isOwed()).toBe(false)
    expect(screen.getByLabelText('طريقة الدفع: صك')).toBeOnTheScreen()
  })
})

// A line of 48 cans is written while stock is counted in cans, and the product is then recounted
// in cartons of 24. The meaning of the line has to survive: 48 cans at 1.5, not 48 cartons.
describe('of 48 cans that stand on a form', () => {
  const cans = aProduct({ name: 'تونة', unit: 'علبة', stock: 240, costPrice: 1_000, salePrice: 1_500 })
  // Recounts the product in another unit. unitsInOne says how many new units one old unit makes:
  // 1/24 on the way from cans to cartons, 24 on the way back.
  const countIn = async (unit: string, unitsInOne: number) => {
    await nextMoment()
    const now = { id: cans.id, name: cans.name, unit }
    await act(async () => void (await saveProduct(now, undefined, { unitsInOne })))
  }
  // Leaves a draft behind as an abandoned form would. The cell starts without lines and gets its
  // line while the draft is being kept, so there is a change to keep; stop ends the keeping.
  const leaveDraft = (line: EditLine) => {
    const left = createCell(aForm({ id: 'left', lines: [] }))
    const keeping = keepDraft(INVOICE_DRAFT.kind, 'left', left)
    left.set({ ...left.get(), lines: [line] })
    keeping.stop()
  }
  const takeUp = async () => {
    await renderAsync(<NewInvoice address={{}} />)
    await fireEventAsync.press(await screen.findByRole('button', { name: 'أكمل الكتابة' }))
  }

  // 48 cans at 1.5 come to 72, whatever the unit of stock. They are stored as 2 cartons sold as 48
  // cans, and the shelf goes from 240 cans, now 10 cartons, to 8.
  const expectCansSold = async () => {
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    await waitFor(() => expect(storedRow('invoices', 'left')).toMatchObject({ total: 72_000 }))
    expect(storedRow('invoices', 'left')?.items).toMatchObject([{ qty: 2, packUnit: 'علبة', packQty: 48 }])
    expect(storedRow('catalog', cans.id)?.stock).toBe(8)
  }

  beforeEach(() => openTestBusiness({ catalog: [cans] }))

  // The recount happens between leaving the draft and resuming it, so the old quantity has to be
  // translated as the draft is taken up.
  it('sells as many where cartons are counted before its draft is taken up', async () => {
    leaveDraft(anEditLine({ productId: cans.id, name: 'تونة', qty: '48', price: '1.5' }))
    await countIn('كرتونة', 1 / 24)
    await takeUp()
    await expectCansSold()
  })

  // Here the unit changes three times under an open form: to cartons, back to cans, and to cartons
  // again. The net factor is 1/24, so applying the changes twice, or leaving one out, would show
  // in the quantity and the stock.
  it('sells as many where another tab begins to count cartons meanwhile, and thinks better of it twice', async () => {
    // The line is built by the same function that the picker uses, so it carries what a picked
    // line carries, unlike the hand-made one in the test before.
    const terms = { decimals: 3, listPrice: () => cans.salePrice, sellsDevices: false }
    const [line] = pickedLines([{ name: cans.name, product: cans, qty: 48 }], 'line', terms)
    if (line) leaveDraft(line)
    await takeUp()
    await countIn('كرتونة', 1 / 24)
    await countIn('علبة', 24)
    await countIn('كرتونة', 1 / 24)
    await expectCansSold()
  })
})

// A quote promises two boxes of 20 at 3 a piece, 120 in all. However the box or the unit changes
// meanwhile, the sale must still be for two boxes and 120. In pieces that becomes 60 when a box
// ends up holding 30, 48 when it holds 24, and simply 2 when boxes themselves are counted.
it.each([
  { what: 'turn out to hold more, and more again', sizes: [24, 30], sold: { qty: 60, packQty: 2 } },
  { what: 'turn out to hold more before any has come', stock: 0, sizes: [24], sold: { qty: 48, packQty: 2 } },
  { what: 'are counted themselves', unitsInOne: 1 / 20, sold: { qty: 2 } },
])('sells two boxes of a quote as two where these $what while the form is open', async (change) => {
  const { stock = 200, sizes = [], unitsInOne, sold } = change
  const box = { unit: 'علبة', per: 20 }
  const product = aProduct({ unit: 'حبة', stock, costPrice: 2_400, packs: [box] })
  const line = anInvoiceLine({
    productId: product.id,
    qty: 40,
    packUnit: 'علبة',
    packQty: 2,
    unitPrice: 3_000,
  })
  const quote = anInvoice({ id: 'quote', type: 'quote', items: [line] })
  await openTestBusiness({ customers: [aCustomer()], catalog: [product], invoices: [quote] })
  await renderAsync(<NewInvoice address={{ from: 'quote' }} />)
  const save = await screen.findByRole('button', { name: 'حفظ' })
  const { id, name } = product
  for (const per of sizes) {
    // The stock is ten boxes throughout, so the growth is what ten boxes of the new size hold
    // beyond the present stock: 240 - 200 = 40 at first, then 300 - 240 = 60.
    const packs = [{ unit: 'علبة', per }]
    // Nothing is asked where nothing is there.
    const growth = stock ? per * 10 - (storedRow('catalog', id)?.stock ?? 0) : undefined
    await act(async () => void (await saveProduct({ id, name, packs }, undefined, { growth })))
  }
  if (unitsInOne)
    await act(async () => void (await saveProduct({ id, name, unit: 'علبة' }, undefined, { unitsInOne })))

  await fireEventAsync.press(save)
  // The quote stays in the books beside the new sale, so the sale is found by its type.
  const saleNow = () => getData().invoices?.find(({ type }) => type === 'sale')
  await waitFor(() => expect(saleNow()).toMatchObject({ total: 120_000, items: [sold] }))
})

// Two cartons at 24 are saved, and then the product is recounted in pieces, 12 to a carton at 2
// each. Of 10 cartons a sale leaves 8, which are now 96 pieces; a quote takes nothing and leaves
// 120.
describe('of two cartons that were sold before pieces were counted', () => {
  const cartons = aProduct({ name: 'تونة', unit: 'كرتون', stock: 10, costPrice: 12_000, salePrice: 24_000 })
  const press = async (name: RegExp) => fireEventAsync.press(await screen.findByRole('button', { name }))
  // The page leaves the form after a successful save, so the call to leave is the sign that the
  // books are written. The spy is replaced in open for this purpose.
  const save = async () => {
    await press(/^حفظ$/)
    await waitFor(() => expect(leave).toHaveBeenCalled())
  }
  const leave = jest.fn()
  const open = async (type: 'sale' | 'quote' = 'sale', unitPrice = 24_000) => {
    leave.mockClear()
    jest.spyOn(leaving, 'useLeaveQuestion').mockReturnValue(leave)
    await openTestBusiness({ catalog: [cartons] })
    const line = { productId: cartons.id, name: 'تونة', qty: 2, unitPrice, costAtSale: 12_000 }
    const id = await saveInvoice(anInvoiceInput({ type, items: [anInvoiceLine(line)] }))
    await nextMoment()
    const pieces = { id: cartons.id, name: 'تونة', unit: 'قطعة', salePrice: 2_000 }
    await saveProduct(pieces, undefined, { unitsInOne: 12 })
    return id
  }

  // Choosing pieces says that two pieces were meant, not two cartons. The sale gives back 24
  // pieces and takes 2, so the stock goes from 96 to 118, while the quote still leaves 120. The
  // price of 24 is a carton's and becomes 2; 3.5 is too low for a carton, so it stays as the price
  // of a piece. The cost falls from 12 to 1.
  it.each([
    { type: 'sale', soldFor: 24, price: 2, stock: 118 },
    { type: 'quote', soldFor: 24, price: 2, stock: 120 },
    // They were pieces from the start, and dearer by then.
    { type: 'sale', soldFor: 3.5, price: 3.5, stock: 118 },
  ] as const)('bills as many pieces on the $type for $soldFor once he chooses so', async (given) => {
    const { type, soldFor, price, stock } = given
    const id = await open(type, soldFor * 1_000)
    await renderAsync(<NewInvoice address={{ id }} />)
    await press(/^وحدة البيع.*كرتون \(12 قطعة\)/)
    await press(/^قطعة/)
    expect(screen.getByLabelText('السعر، تونة')).toHaveDisplayValue(`${price}`)
    await save()
    expect(storedRow('invoices', id)).toMatchObject({
      total: 2 * price * 1_000,
      items: [{ qty: 2, unit: 'قطعة', unitPrice: price * 1_000, costAtSale: 1_000 }],
    })
    expect(storedRow('catalog', cartons.id)?.stock).toBe(stock)
  })

  // Switching to pieces and back to cartons must restore the line itself and not a converted copy.
  // The items are compared with those read before the form was opened, and the stock stays at 96.
  it('leaves the sale as it was where he thinks better of it', async () => {
    const id = await open()
    const before = storedRow('invoices', id)
    await renderAsync(<NewInvoice address={{ id }} />)
    for (const name of [/^وحدة البيع/, /^قطعة/, /^وحدة البيع/, /^كرتون/]) await press(name)
    expect(screen.getByLabelText('السعر، تونة')).toHaveDisplayValue('24')
    await save()
    expect(storedRow('invoices', id)).toMatchObject({ total: before?.total, items: before?.items })
    expect(storedRow('catalog', cartons.id)?.stock).toBe(96)
  })
})

// The customer paid the full 10 later, with a receipt. At a price of 8 that money is not cut down;
// the extra 2 stays with him, and the note about reducing a payment must not appear.
it('tells that what was paid later stays with the customer where the price falls below it', async () => {
  const sale = anInvoice({ items: [anInvoiceLine()], paymentType: 'credit' })
  const payments = [aPayment({ amount: sale.total, receiptNumber: 1 })]
  await openTestBusiness({ customers: [aCustomer()], invoices: [sale], payments })
  await renderAsync(<NewInvoice address={{ id: sale.id }} />)
  await fireEventAsync.changeText(await screen.findByLabelText(/^السعر، /), '8')
  expect(screen.getByText(/^دفع أكثر من الإجمالي الجديد، فيبقى له 2 /)).toBeTruthy()
  expect(screen.queryByText(/يُنقَص عند الحفظ/)).toBeNull()
})

// A cash sale of 10 falls to 8. As long as it counts as cash, the payment is taken to be 2 smaller
// as well. Said to be on account, the 10 was really paid, so the payment is left whole and 2
// becomes his credit.
it('leaves what was paid at once with the customer where he says that the cheaper sale is on account', async () => {
  await openTestBusiness({ customers: [aCustomer()] })
  const items = [anInvoiceLine({ qty: 1, unitPrice: 10_000 })]
  const id = await saveInvoice(anInvoiceInput({ items, paymentType: 'cash', initialPaid: 10_000 }))
  await renderAsync(<NewInvoice address={{ id }} />)
  await fireEventAsync.changeText(await screen.findByLabelText(/^السعر، /), '8')
  expect(screen.getByText(/^يُنقَص عند الحفظ 2 /)).toBeTruthy()
  await fireEventAsync.press(screen.getByText('آجلة'))
  expect(screen.getByText(/^دفع أكثر من الإجمالي الجديد، فيبقى له 2 /)).toBeTruthy()
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  await waitFor(() => expect(creditOf('customer-1')).toBe(2_000))
  expect(getData().payments).toMatchObject([{ amount: 10_000 }])
})

// Unlike the cheaper sale above, the price is unchanged here. Switching to on account then means
// that the money never came, so the whole payment of 10 goes and the sale is owed in full.
it('owes a sale that was saved as paid once he says that it is on account', async () => {
  await openTestBusiness({ customers: [aCustomer()] })
  const items = [anInvoiceLine({ qty: 1, unitPrice: 10_000 })]
  const id = await saveInvoice(anInvoiceInput({ items, paymentType: 'cash', initialPaid: 10_000 }))
  await renderAsync(<NewInvoice address={{ id }} />)
  await fireEventAsync.press(await screen.findByText('آجلة'))
  expect(screen.getByText(/^يُنقَص عند الحفظ 10 /)).toBeTruthy()
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  await waitFor(() => expect(invoiceRemainingFor(getData(), id)).toBe(10_000))
})

// He is 500 ahead, and a sale of 400 leaves 100. Lowered to 240, the sale gives back 160, which
// makes 260. Raised to 600, it needs 360 more; the credit gives its 260 and 100 stays owed. At no
// point may a payment appear that is not taken from the balance, since no new money came in.
it('takes what a covered sale costs more from the credit that is left, and leaves the rest owed', async () => {
  const customer = aCustomer()
  const advance = aPartyEntry({ partyId: customer.id, kind: 'credit', amount: -500_000 })
  await openTestBusiness({ customers: [customer], entries: [advance] })
  const items = [anInvoiceLine({ unitPrice: 400_000, qty: 1 })]
  const id = await saveInvoice(anInvoiceInput({ customerId: customer.id, items, paymentType: 'credit' }))
  const standing = () => {
    const { payments = [] } = getData()
    const money = payments.filter(({ fromBalance }) => !fromBalance)
    return { money, credit: creditOf(customer.id), owed: invoiceRemainingFor(getData(), id) }
  }
  expect(standing()).toEqual({ money: [], credit: 100_000, owed: 0 })

  for (const { price, after } of [
    { price: '240', after: { credit: 260_000, owed: 0 } },
    { price: '600', after: { credit: 0, owed: 100_000 } },
  ]) {
    const { unmountAsync } = await renderAsync(<NewInvoice address={{ id }} />)
    await fireEventAsync.changeText(await screen.findByLabelText(/^السعر، /), price)
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    await waitFor(() => expect(standing()).toEqual({ money: [], ...after }))
    await unmountAsync()
  }
})

// Salem pays 15 on a sale of 10, which leaves him 5. Two edits raise the price by 2 each, and his
// credit falls to 3 and then to 1. Given to Huda at 14, the sale uses up her 4 and leaves 10 owed,
// while Salem has his whole 15 back.
it('takes the rest off the credit of a customer whose sale had been paid on account and gets dearer, or is given to him', async () => {
  const customers = ['سالم', 'هدى'].map((name) => aCustomer({ id: name, name }))
  const ahead = aPartyEntry({ partyId: 'هدى', kind: 'credit', amount: -4_000 })
  const sale = anInvoice({ customerId: 'سالم', items: [anInvoiceLine()], paymentType: 'credit' })
  await openTestBusiness({ customers, invoices: [sale], entries: [ahead] })
  await payCustomerAccount('سالم', sale.total + 5_000)
  // Salem's credit, Huda's credit, what the sale still owes, and the number of payments that
  // belong neither to a balance nor to a group. The last stays 0, as an edit must not invent
  // money.
  const standing = () => [
    ...customers.map(({ id }) => creditOf(id)),
    invoiceRemainingFor(getData(), sale.id),
    getData().payments?.filter(({ fromBalance, groupId }) => !fromBalance && !groupId).length,
  ]

  for (const [price, left] of [
    ['12', 3_000],
    ['14', 1_000],
  ] as const) {
    const { unmountAsync } = await renderAsync(<NewInvoice address={{ id: sale.id }} />)
    await fireEventAsync.changeText(await screen.findByLabelText(/^السعر، /), price)
    // Both edits show the same 2, since the note speaks of the difference from the saved price: 10
    // to 12, then 12 to 14.
    expect(screen.getByText(/^يُخصم عند الحفظ 2 .* من رصيده\.$/)).toBeOnTheScreen()
    await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
    await waitFor(() => expect(standing()).toEqual([left, 4_000, 0, 0]))
    await unmountAsync()
  }

  await renderAsync(<NewInvoice address={{ id: sale.id }} />)
  await fireEventAsync.press(await screen.findByLabelText(/^الزبون/))
  await fireEventAsync.press(screen.getByLabelText('هدى'))
  expect(screen.getByText(/^يُخصم عند الحفظ 4 .* من رصيده\.$/)).toBeOnTheScreen()
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  await waitFor(() => expect(standing()).toEqual([15_000, 0, 10_000, 0]))
})

// Ten were sold at 12.5 and four came back, worth 50. At a new price of 10 the sale is 100 and the
// return follows to 40, so 60 is owed. The note names both values of the return before saving, as
// a second document changes with this one.
it('tells at what a return follows the new price of its sale, and what is then owed', async () => {
  const cloth = { name: 'قماش', unitPrice: 12_500 }
  const back = anInvoiceLine({ ...cloth, qty: 4, sourceId: 'invoice-1', sourceLine: 0 })
  await openTestBusiness({
    customers: [aCustomer()],
    invoices: [
      anInvoice({ items: [anInvoiceLine({ ...cloth, qty: 10 })] }),
      anInvoice({ id: 'back', type: 'return', items: [back] }),
    ],
  })
  await renderAsync(<NewInvoice address={{ id: 'invoice-1' }} />)
  await fireEventAsync.changeText(await screen.findByLabelText(/^السعر، /), '10')
  expect(screen.getByText('ما رجع من هذه الفاتورة يُحسب 40 بدل 50.')).toBeOnTheScreen()
  expect(screen.getByText(/^الباقي\D*60\D*$/)).toBeOnTheScreen()
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  await waitFor(() => expect(accountBalanceOf(getData(), 'customer-1')).toBe(60_000))
})

// The other 42 names all begin with the same word, so a search that cuts its list short could
// leave out the one customer with exactly that name. The form then saves the sale for the customer
// who already had it, and his payments must come out unchanged.
it('finds a customer by his whole name among more than it can list, and leaves him his sale as it was paid', async () => {
  const others = Array.from({ length: 42 }, (_, at) => aCustomer({ id: `${at}`, name: `محمد ${at}` }))
  const customer = aCustomer({ name: 'محمد' })
  await openTestBusiness({
    customers: [...others, customer],
    invoices: [anInvoice({ customerName: 'محمد', items: [anInvoiceLine()] })],
  })
  await payCustomerAccount(customer.id, anInvoice().total)
  const { payments } = getData()
  await renderAsync(<NewInvoice address={{ id: anInvoice().id }} />)
  await fireEventAsync.press(await screen.findByLabelText(/^الزبون/))
  // Pasted, with the mark that a chat puts before a name.
  await fireEventAsync.changeText(screen.getByPlaceholderText(/^ابحث بالاسم/), '\u200fمحمد')
  await fireEventAsync.press(await screen.findByLabelText('محمد'))
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  // The sale has no updatedAt until it is saved again, so this waits for the save to have
  // happened. Without it the comparison of payments would pass before anything was written.
  await waitFor(() => expect(getData().invoices).not.toMatchObject([{ updatedAt: undefined }]))
  expect(getData().payments).toEqual(payments)
  expect(accountBalanceOf(getData(), customer.id)).toBe(0)
})

// The shop owes 1,180 from before and 350 for this sale, and pays 400 on account. When the sale
// moves to the other customer, the money stays with the payer: 1,180 - 400 = 780. The other owes
// the full 350. The receipt for the group still reads 400 and shows the new balance.
it('leaves money that was paid on account with whoever paid it when the sale turns out to be another’s', async () => {
  const customers = ['محل النجمة', 'عبد الله'].map((name) => aCustomer({ id: name, name }))
  const sale = { customerId: 'محل النجمة', customerName: 'محل النجمة', total: 350_000 }
  await openTestBusiness({
    customers,
    invoices: [anInvoice({ ...sale, items: [anInvoiceLine({ unitPrice: 350_000, qty: 1 })] })],
    entries: [aPartyEntry({ partyId: 'محل النجمة', kind: 'opening', amount: 1_180_000 })],
  })
  const { groupId = '' } = await payCustomerAccount('محل النجمة', 400_000)
  await renderAsync(<NewInvoice address={{ id: anInvoice().id }} />)
  await fireEventAsync.press(await screen.findByLabelText(/^الزبون/))
  await fireEventAsync.press(screen.getByLabelText('عبد الله'))
  // Before saving, the form announces that the 350 which had covered this sale remains with the
  // payer as credit.
  expect(screen.getByText(/^يبقى لـمحل النجمة 350 .* رصيدًا/)).toBeTruthy()

  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ' }))
  const owed = () => customers.map(({ id }) => accountBalanceOf(getData(), id))
  await waitFor(() => expect(owed()).toEqual([780_000, 350_000]))
  expect(moneyRecordView(getData(), { kind: 'group', groupId })).toMatchObject({
    party: 'محل النجمة',
    amount: 400_000,
    balance: { value: 780_000 },
  })
})

// The three goods have a list price of 25, but the third was sold for an agreed 22. Huda's group
// has its own price of 20 for the first of them, while Mona and Salem have no list of their own.
describe('stored lines whose customer changes', () => {
  const goods = ['وردة', 'سماد', 'أصيص'].map((name) => aProduct({ id: name, name, salePrice: 25_000 }))
  const sale = anInvoice({
    customerId: 'سالم',
    customerName: 'سالم',
    items: [25_000, 25_000, 22_000].map((unitPrice, at) =>
      anInvoiceLine({ productId: goods[at]?.id, name: goods[at]?.name, unitPrice, qty: 1 }),
    ),
  })
  const prices = () => screen.getAllByLabelText(/^السعر، /).map(({ props }) => props.value)
  const choose = async (name: string) => {
    await fireEventAsync.press(await screen.findByLabelText(/^الزبون/))
    await fireEventAsync.press(screen.getByLabelText(new RegExp(`^${name}`)))
  }
  // The offer to apply the new customer's prices, or null where there is none.
  const offer = () => screen.queryByRole('button', { name: /طبّق/ })

  beforeEach(() =>
    openTestBusiness({
      catalog: goods,
      customers: [
        ...['سالم', 'منى'].map((name) => aCustomer({ id: name, name })),
        aCustomer({ id: 'هدى', name: 'هدى', group: 'بستانيون' }),
      ],
      priceLists: [aPriceList({ name: 'بستانيون', prices: { وردة: 20_000 } })],
      invoices: [sale],
    }),
  )

  // Mona's prices equal the old ones, so nothing is offered. Huda's differ, yet the lines stay at
  // 25, 25 and 22 until the button is pressed. Then the first drops to 20, while the agreed 22 is
  // kept. Going back to Salem restores 25 without a further question.
  it.each([
    { document: 'the saved sale', address: { id: sale.id } },
    { document: 'a copy of it', address: { from: sale.id } },
  ])('get the prices of the new one in $document only when he asks for it', async ({ address }) => {
    await renderAsync(<NewInvoice address={address} />)
    await choose('منى')
    expect(offer()).toBeNull()
    await choose('هدى')
    expect(prices()).toEqual(['25', '25', '22'])
    await fireEventAsync.press(screen.getByRole('button', { name: 'بقيت الأسعار كما كانت. طبّق أسعاره' }))
    expect([prices(), offer()]).toEqual([['20', '25', '22'], null])
    await choose('سالم')
    expect([prices(), offer()]).toEqual([['25', '25', '22'], null])
  })
})
