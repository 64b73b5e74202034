/*
 * Runs imports of goods, customers and suppliers into a test business, takes them back by their
 * batch and checks what the books then hold. One mark serves several files, which are undone
 * together; where two imports overlap, the earlier gets a mark of its own and is taken back last.
 * Between import and undo some tests edit, sell or type a balance by hand, and the undo has to
 * leave those changes alone.
 */
import { saveProduct } from '@/books/catalogue/saveProduct'
import { upsertCustomer } from '@/books/parties/customers'
import { setOpeningBalance } from '@/books/parties/entries'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { importBatches } from '@/core/imports/importBatches'
import { newImportMark } from '@/core/records/marks'
import { aCustomer, aPartyEntry, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { importParties } from './importParties'
import { importProducts } from './importProducts'
import { previewImportUndo, undoImport } from './undoImport'

const mark = newImportMark('دفتر.xlsx')

const opening = aPartyEntry({
  id: 'old',
  kind: 'opening',
  amount: 5_000,
  date: '2024-01-01',
  note: 'من الدفتر',
})

/** What the books hold, without what a deletion leaves behind on purpose. */
function books() {
  const { catalog, categories, customers, suppliers, entries, stockMoves } = getData()
  return { catalog, categories, customers, suppliers, entries, stockMoves }
}

it('takes a whole import back: the books are what they were', async () => {
  await openTestBusiness({
    catalog: [aProduct()],
    customers: [aCustomer()],
    suppliers: [aSupplier()],
    entries: [opening],
  })
  const before = books()
  await importProducts(
    Array.from({ length: 250 }, (_, at) => ({
      outcome: 'add' as const,
      name: `صنف ${at}`,
      stock: at,
      category: `قسم ${at % 3}`,
    })),
    undefined,
    { mark },
  )
  // A later file of the same batch corrects the stock of what the first one made.
  await importProducts([{ outcome: 'update', name: 'صنف 7', stock: 70 }], undefined, { mark })
  // Two rows for one customer write his balance twice, 7,000 and then 8,000. The undo must come
  // back to the 5,000 from before the batch, not to the 7,000 in between.
  await importParties(
    'customers',
    [
      { outcome: 'update', name: 'سالم', existingId: 'customer-1', opening: 7_000 },
      { outcome: 'update', name: 'سالم', existingId: 'customer-1', opening: 8_000 },
      { outcome: 'add', name: 'منى', opening: 1_000 },
    ],
    undefined,
    { mark },
  )
  await importParties('suppliers', [{ outcome: 'add', name: 'مصنع', opening: 2_000 }], undefined, { mark })
  // Openings are 3 and not 4, since the two rows for `customer-1` wrote the same balance.
  expect(importBatches(getData())).toMatchObject([
    { products: 250, categories: 3, customers: 1, suppliers: 1, openings: 3, file: 'دفتر.xlsx' },
  ])

  const progress = jest.fn()
  // 250 products, 3 categories, 1 customer and 1 supplier make 255; the one balance that was
  // written over makes 256. The balances of the new customer and the new supplier go with their
  // owners and are no steps of their own.
  expect(await undoImport(mark.batch, 'دفتر.xlsx', progress)).toEqual({ done: 256, kept: [], failed: [] })

  expect(progress).toHaveBeenLastCalledWith(256, 256)
  await writesAnswered()
  expect(importBatches(getData())).toEqual([])
  const { customers, entries, ...others } = books()
  // `toEqual` takes a key that is undefined for a missing one, so this leaves customers and
  // entries out; they are checked by themselves below.
  expect(others).toEqual({ ...before, customers: undefined, entries: undefined })
  expect(customers).toHaveLength(1)
  expect(entries).toMatchObject([{ id: 'old', amount: 5_000, date: '2024-01-01', note: 'من الدفتر' }])
  expect(entries?.[0]).not.toHaveProperty('imported')
})

it('gives people back what it replaced of them, unless that has been changed since', async () => {
  const salem = aCustomer({ phone: '0911234567', note: 'يدفع آخر الشهر' })
  const muna = aCustomer({ id: 'muna', name: 'منى' })
  await openTestBusiness({ customers: [salem, muna], suppliers: [aSupplier()] })
  const [byId, earlier] = [{ outcome: 'update', existingId: 'customer-1' } as const, newImportMark('قديم')]
  await importParties('customers', [{ ...byId, name: 'سالم', city: 'غات' }], undefined, { mark: earlier })
  await importParties(
    'customers',
    [
      { ...byId, name: 'سالم علي', phone: '0922222222' },
      { ...byId, name: 'سالم علي محمد', phone: '0933333333', note: 'من الملف' },
      { outcome: 'update', existingId: 'muna', name: 'منى عمر', phone: '0944444444' },
    ],
    undefined,
    { mark },
  )
  await importParties(
    'suppliers',
    [{ outcome: 'update', existingId: 'supplier-1', name: 'مصنع' }],
    undefined,
    { mark },
  )
  // `customer-1` counts once for his two rows, so the later batch has edited three: him, `muna`
  // and the supplier. The earlier batch still counts him too. Sorting makes the order of the
  // batches irrelevant.
  expect(
    importBatches(getData())
      .map(({ edited, openings }) => [edited, openings])
      .sort(),
  ).toEqual([
    [1, 0],
    [3, 0],
  ])
  // The name is typed by hand while the phone stays as the file gave it, so the undo keeps the
  // first and takes off the second.
  await upsertCustomer({ id: 'muna', name: 'منى خالد', phone: '0944444444' })

  expect(await undoImport(mark.batch)).toMatchObject({ done: 3, failed: [] })
  // Back to before the later batch, which isn't the beginning: the city came with the earlier one
  // and stays until that is undone too.
  expect(getData().customers).toMatchObject([
    { name: 'سالم', phone: '0911234567', note: 'يدفع آخر الشهر', city: 'غات' },
    { name: 'منى خالد' },
  ])
  expect(storedRow('customers', 'muna')).not.toHaveProperty('phone')
  expect(getData().suppliers).toMatchObject([{ name: 'شركة الواحة' }])
  await undoImport(earlier.batch)
  expect(storedRow('customers', 'customer-1')).not.toHaveProperty('city')
  expect(importBatches(getData())).toEqual([])
})

it('gives goods back the names and prices that it replaced, unless somebody has typed others since', async () => {
  const goods = { salePrice: 25_000, costPrice: 18_000 }
  await openTestBusiness({
    catalog: [
      aProduct({ id: 'filter', name: 'فلتر زيت', ...goods }),
      aProduct({ id: 'pads', name: 'فحمات', ...goods, wholesalePrice: 22_000 }),
      aProduct({ id: 'oil', name: 'زيت', unit: 'كرتونة', ...goods }),
    ],
  })
  const row = (existingId: string, name: string, salePrice: number) =>
    ({ outcome: 'update', existingId, name, salePrice }) as const
  const earlier = newImportMark('قديم')
  await importProducts([row('filter', 'فلتر زيت', 26_000)], undefined, { mark: earlier })
  const rows = [
    row('filter', 'فلتر زيت', 16_000),
    row('filter', 'فلتر زيت تويوتا', 16_500),
    { ...row('pads', 'فحمات', 17_000), wholesalePrice: 16_000 },
    { ...row('oil', 'زيت', 2_000), unit: 'علبة', unitsInOne: 12 },
  ]
  await importProducts(rows, undefined, { mark })
  const editedBy = () => importBatches(getData()).map(({ batch, edited }) => [batch, edited])
  // The later batch counts `filter` and `pads`. `oil`, whose row brings another unit along with
  // its price, isn't counted and keeps the 2,000 after the undo.
  expect(editedBy()).toEqual([
    [earlier.batch, 1],
    [mark.batch, 2],
  ])
  // Overwrites the 17,000 from the file but not its wholesale price, so the undo leaves 24,000 and
  // brings back the wholesale 22,000.
  await saveProduct({ id: 'pads', name: 'فحمات', salePrice: 24_000 })

  expect(await undoImport(mark.batch)).toMatchObject({ done: 2, failed: [] })
  expect(getData().catalog).toMatchObject([
    { name: 'فلتر زيت', salePrice: 26_000, costPrice: 18_000, stock: 10 },
    { id: 'oil', salePrice: 2_000 },
    { id: 'pads', salePrice: 24_000, wholesalePrice: 22_000 },
  ])
  await undoImport(earlier.batch)
  // Undone in reverse order, the price goes from 16,500 to 26,000 to 25,000, each batch giving
  // back what it found.
  expect(storedRow('catalog', 'filter')?.salePrice).toBe(25_000)
  expect(editedBy()).toEqual([])
})

it('keeps what was sold since, and a balance that was typed by hand since', async () => {
  await openTestBusiness({ customers: [aCustomer()] })
  await importProducts(
    ['أرز', 'زيت'].map((name) => ({ outcome: 'add', name, stock: 5, salePrice: 2_000 })),
    undefined,
    { mark },
  )
  await importParties(
    'customers',
    [{ outcome: 'update', name: 'سالم', existingId: 'customer-1', opening: 7_000 }],
    undefined,
    { mark },
  )
  const [rice, oil] = ['أرز', 'زيت'].map((name) =>
    getData().catalog?.find((product) => product.name === name),
  )
  await saveProduct({ id: oil?.id, name: 'زيت ذرة', salePrice: 3_000 })
  await saveInvoice({
    type: 'sale',
    date: '2024-05-07',
    customerName: '',
    items: [{ productId: rice?.id, name: 'أرز', qty: 1, unitPrice: 2_000 }],
    discount: { mode: 'amount', value: 0 },
    paymentType: 'cash',
  })
  await setOpeningBalance('customer', 'customer-1', 9_000)

  expect((await previewImportUndo(mark.batch)).kept).toMatchObject([
    { name: 'أرز', reason: 'بيع منه بعد الاستيراد' },
  ])
  // The one step is `oil`, deleted although it was renamed and priced since. The rice stays
  // because of its sale, with 5 − 1 = 4 in stock, and the typed 9,000 is neither undone nor listed
  // as kept.
  expect(await undoImport(mark.batch)).toMatchObject({ done: 1, failed: [] })
  expect(getData().catalog).toMatchObject([{ name: 'أرز', stock: 4 }])
  expect(getData().entries).toMatchObject([{ amount: 9_000 }])
})
