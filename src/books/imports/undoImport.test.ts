import { saveProduct } from '@/books/catalogue/saveProduct'
import { upsertCustomer } from '@/books/parties/customers'
import { setOpeningBalance } from '@/books/parties/entries'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { importBatches } from '@/core/imports/importBatches'
import { newImportMark } from '@/core/records/marks'
import { aCustomer, aPartyEntry, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { getData } from '@/store/state/snapshot'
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
  expect(importBatches(getData())).toMatchObject([
    { products: 250, categories: 3, customers: 1, suppliers: 1, openings: 3, file: 'دفتر.xlsx' },
  ])

  const progress = jest.fn()
  expect(await undoImport(mark.batch, 'دفتر.xlsx', progress)).toEqual({ done: 256, kept: [], failed: [] })

  expect(progress).toHaveBeenLastCalledWith(256, 256)
  await writesAnswered()
  expect(importBatches(getData())).toEqual([])
  const { customers, entries, ...others } = books()
  expect(others).toEqual({ ...before, customers: undefined, entries: undefined })
  expect(customers).toHaveLength(1)
  expect(entries).toMatchObject([{ id: 'old', amount: 5_000, date: '2024-01-01', note: 'من الدفتر' }])
  expect(entries?.[0]).not.toHaveProperty('imported')
})

it('gives people the names back that they had, unless they have been renamed since', async () => {
  await openTestBusiness({
    customers: [aCustomer({ phone: '0911234567' }), aCustomer({ id: 'muna', name: 'منى' })],
    suppliers: [aSupplier()],
  })
  await importParties(
    'customers',
    [
      { outcome: 'update', name: 'سالم علي', phone: '0911234567' },
      { outcome: 'update', name: 'سالم علي محمد', phone: '0911234567' },
      { outcome: 'update', existingId: 'muna', name: 'منى عمر' },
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
  expect(importBatches(getData())).toMatchObject([{ renamed: 3, openings: 0 }])
  await upsertCustomer({ id: 'muna', name: 'منى خالد' })

  expect(await undoImport(mark.batch)).toMatchObject({ done: 2, failed: [] })
  expect(getData().customers?.map(({ name }) => name)).toEqual(['سالم', 'منى خالد'])
  expect(getData().suppliers).toMatchObject([{ name: 'شركة الواحة' }])
  expect(importBatches(getData())).toEqual([])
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
  expect(await undoImport(mark.batch)).toMatchObject({ done: 1, failed: [] })
  expect(getData().catalog).toMatchObject([{ name: 'أرز', stock: 4 }])
  expect(getData().entries).toMatchObject([{ amount: 9_000 }])
})
