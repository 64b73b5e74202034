/*
 * Follows a van's day from loading, through counting what came back, to booking the missing goods
 * out of the stock and undoing that. The tests save a load, take the rows of the van sheet from
 * its view and hand them to bookVanShortfall, then compare stock, moves and the stored van load. A
 * shortfall can be booked once a day until it is undone, so the order of the calls matters
 * throughout.
 */
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { type QtyByProduct, shortMoveId, type VanSheetRow, vanLoadId } from '@/core/wholesale/vanLoads'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed, takeRefusedWrites } from '@/store/testing/testBusiness'
import { useVanSheet } from '@/store/views/wholesale'
import { requireUid } from '@/store/writes/paths'
import { bookVanShortfall, saveVanLoad, undoVanShortfall } from './vanLoads'

const ALI = { repUid: 'ali', repName: 'علي' }
const today = isoDay()

const vanNow = () => getData().vanLoads?.[0]

/**
 * The default rows are read at the moment of the call, so they follow what was saved just before.
 * Passing rows lets two calls work from the same sheet.
 */
const bookToday = (rows: readonly VanSheetRow[] = useVanSheet.read('ali')?.sheet.rows ?? []) =>
  bookVanShortfall({ ...ALI, date: today, rows })

beforeEach(() =>
  openTestBusiness({
    catalog: [
      aProduct({ id: 'rice', name: 'أرز', stock: 100, costPrice: 2_000 }),
      aProduct({ id: 'oil', name: 'زيت', stock: 100 }),
    ],
  }),
)

it('lays a second load over the first, or replaces it', async () => {
  const id = await saveVanLoad({ ...ALI, load: { rice: 1.23456, oil: 2 }, note: ' صباحًا ' })
  // Gives neither name nor note, and those of the first load stay. The id stays too, as one rep
  // has one van load a day. The rice was rounded to three decimals, from 1.23456 to 1.235.
  await saveVanLoad({ repUid: 'ali', load: { oil: 0 } })
  expect(vanNow()).toMatchObject({ id, date: today, repName: 'علي', note: 'صباحًا', load: { rice: 1.235 } })
  expect(vanNow()).not.toHaveProperty('back')

  await saveVanLoad({ repUid: 'ali', load: {}, back: { rice: 0 }, mode: 'set' })
  expect(vanNow()).toMatchObject({ load: {}, back: {} })
  expect(getData().vanLoads).toHaveLength(1)
})

it.each<{ load: QtyByProduct; says: string }>([
  { load: { rice: -1 }, says: 'الكمية يجب أن تكون صفرًا أو أكثر.' },
  { load: { rice: Number.NaN }, says: 'الكمية يجب أن تكون صفرًا أو أكثر.' },
  { load: { gone: 1 }, says: 'هذا الصنف غير موجود في الأصناف.' },
])('refuses $load', async ({ load, says }) => {
  await expect(saveVanLoad({ ...ALI, load })).rejects.toThrow(says)
  expect(getData().vanLoads).toEqual([])
})

it('takes the missing goods out of the stock, once, and none that were only extra', async () => {
  await expect(bookToday([])).rejects.toThrow('لا توجد حمولة لهذا اليوم.')
  await saveVanLoad({ ...ALI, load: { rice: 10, oil: 5 } })
  // Nothing has been counted back yet, so nothing is booked, and the day stays open for the
  // booking below.
  expect(await bookToday()).toBe(0)
  await saveVanLoad({ ...ALI, back: { rice: 7.5, oil: 6 } })

  // Read once, before either booking, so that both calls bring the same shortage. The first books
  // one product and the second is refused, though its rows still show the rice as missing.
  const rows = useVanSheet.read('ali')?.sheet.rows
  const [first, second] = await Promise.allSettled([bookToday(rows), bookToday(rows)])
  expect([first, second]).toMatchObject([
    { value: 1 },
    { reason: { message: 'سُجّل عجز هذا اليوم في المخزون من قبل.' } },
  ])
  // Of 10 rice 7.5 came back, which leaves 2.5 to take out. Oil came back with one too many, and
  // that makes no move and leaves its stock at 100.
  expect(getData().stockMoves).toMatchObject([
    {
      productId: 'rice',
      qty: -2.5,
      reason: 'adjust',
      unitCost: 2_000,
      note: `عجز سيارة المندوب علي يوم ${today}`,
    },
  ])
  expect([productNow('rice')?.stock, productNow('oil')?.stock]).toEqual([97.5, 100])
  await expectStockToHold()
})

it('puts back what a late sale had taken, and books the rest anew', async () => {
  // The signed-in user is the rep here, so that the invoice saved below counts as a sale from his
  // van.
  const repUid = requireUid()
  const rows = () => useVanSheet.read(repUid)?.sheet.rows ?? []
  const book = () => bookVanShortfall({ repUid, repName: 'علي', date: today, rows: rows() })
  await saveVanLoad({ repUid, load: { rice: 10, oil: 5 }, back: { rice: 6, oil: 4 } })
  // Takes out 4 rice and 1 oil, leaving 96 and 99. The late sale of 3 and 1 then takes the same
  // goods a second time, down to 93 and 98.
  await book()
  const items = [anInvoiceLine({ productId: 'rice', qty: 3 }), anInvoiceLine({ productId: 'oil', qty: 1 })]
  await saveInvoice(anInvoiceInput({ date: today, items }))
  expect([productNow('rice')?.stock, productNow('oil')?.stock]).toEqual([93, 98])

  const vanId = vanLoadId(repUid, today)
  // Undoes the oil alone. The rice is still booked, so the day cannot be booked again yet.
  await undoVanShortfall(vanId, shortMoveId(vanId, 'oil'))
  expect([productNow('rice')?.stock, productNow('oil')?.stock]).toEqual([93, 99])
  await expect(book()).rejects.toThrow('سُجّل عجز هذا اليوم في المخزون من قبل.')

  // Without a move id the rest is undone: the 4 rice return, from 93 to 97. The new sheet knows
  // the sale, so only 10 - 6 - 3 = 1 rice is missing and no oil.
  await undoVanShortfall(vanId)
  expect(productNow('rice')?.stock).toBe(97)
  expect(await book()).toBe(1)
  expect([productNow('rice')?.stock, productNow('oil')?.stock]).toEqual([96, 99])
  await expectStockToHold()
})

it('leaves the day open for another try where the books are closed', async () => {
  // An empty `back` differs from an absent one: the van was counted and nothing returned, so all
  // ten are missing.
  await saveVanLoad({ ...ALI, load: { rice: 10 }, back: {} })
  await seed({ settings: { booksClosedThrough: today } })
  await expect(bookToday()).rejects.toThrow('الدفاتر مقفلة')
  // Were the mark left behind by the refused booking, the second try below would be turned away as
  // already booked.
  expect(vanNow()).not.toHaveProperty('shortBookedAt')

  await seed({ settings: { booksClosedThrough: '2020-01-01' } })
  expect(await bookToday()).toBe(1)
  expect(vanNow()).toHaveProperty('shortBookedAt')
})

it("lets a rep write his own van, and nobody else's", async () => {
  const { uid } = await continueAs('cashier', { job: 'rep' })
  await saveVanLoad({ repUid: uid, load: { rice: 1 } })
  expect(await takeRefusedWrites()).toEqual([])
  // The call itself does not fail; the refusal shows up only among the refused writes.
  await saveVanLoad({ ...ALI, load: { rice: 1 } })
  expect(await takeRefusedWrites()).toHaveLength(1)
})
