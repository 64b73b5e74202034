/*
 * Opens a test business with a few products and sales, renders the page of missing costs and works
 * it as a user would, by labels and buttons. What comes of it is read from the stored product,
 * from the cost coverage or from the text on the page. Amounts are whole thousandths: a typed 2 is
 * stored as 2_000.
 */
import { fireEventAsync, renderAsync, screen } from '@testing-library/react-native'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { useSalesFigures } from '@/features/reports/page/useSalesFigures'
import { storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useCostCoverage } from '@/store/views/takings'
import * as leaving from '@/ui/page/useLeaveQuestion'
import { CostFixes } from './CostFixes'

// It asks the navigation, and there is none around a single page.
jest.spyOn(leaving, 'useLeaveQuestion').mockImplementation()

/**
 * getByRole throws unless exactly one button matches, so each press also checks that the button is
 * there once.
 */
const press = (name: string | RegExp) => fireEventAsync.press(screen.getByRole('button', { name }))

/**
 * The sale that the tests vary. Its price of 3_000 is what the missing and profit figures below
 * are counted from.
 */
const sold = { productId: 'rice', name: 'أرز', unitPrice: 3_000, costAtSale: undefined }

// The sale says one name and the catalogue a newer one. Saving writes a name along with the cost,
// and it has to be the one in the catalogue.
it('gives a product its cost, and leaves it the name that it has had since it was sold', async () => {
  await openTestBusiness({
    catalog: [aProduct({ id: 'rice', name: 'أرز بسمتي', costPrice: 0 })],
    invoices: [anInvoice({ items: [anInvoiceLine(sold)] })],
  })
  await renderAsync(<CostFixes />)
  await fireEventAsync.changeText(screen.getByLabelText(/^سعر شراء/), '2')
  await press('احفظ فقط')
  expect(storedRow('catalog', 'rice')).toMatchObject({ name: 'أرز بسمتي', costPrice: 2_000 })
})

it('takes the profit of dishes for an estimate while an ingredient has no cost, and asks for that', async () => {
  const uses = [
    { productId: 'rice', qty: 2, cost: 0 },
    { productId: 'oil', qty: 1, cost: 100 },
  ]
  // Two dishes at 3_000 make the 6_000 that is missing. The oil has its cost, but one ingredient
  // without any keeps the whole sale out of the profit. Each dish takes 2 of the rice, hence the 4
  // that the page names.
  const dish = { ...sold, productId: 'kabsa', name: 'كبسة', qty: 2, costAtSale: 100 }
  await openTestBusiness({
    catalog: [aProduct({ id: 'rice', name: 'أرز', costPrice: 500 })],
    invoices: [anInvoice({ items: [anInvoiceLine({ ...dish, recipe: { uses, absorbed: 0 } })] })],
    expenses: [],
  })
  const figures = useSalesFigures.read(undefined, isoDay(), false)
  expect(figures).toMatchObject({
    profitIsEstimate: true,
    summary: { coverage: { missing: 6_000, profit: 0 } },
  })
  await renderAsync(<CostFixes />)
  expect(screen.getByText(/^دخل منه 4 في مبيعات/)).toBeTruthy()
  expect(screen.getByRole('button', { name: 'طبّق على فاتورة سابقة واحدة' })).toBeTruthy()
})

it('asks for the flour of bread that was sold, and not for the bread', async () => {
  // The run that made the bread names the flour as uncosted. The bread's own cost of 100 is
  // therefore not complete, though its sale has one.
  const made = aStockMove({ productId: 'bread', productionId: 'run', unitCost: 100, uncosted: ['flour'] })
  await openTestBusiness({
    catalog: [
      aProduct({ id: 'flour', name: 'دقيق', trackStock: false, costPrice: 0 }),
      aProduct({ id: 'bread', name: 'خبز', costPrice: 100 }),
    ],
    stockMoves: [made],
    invoices: [anInvoice({ items: [anInvoiceLine({ ...sold, productId: 'bread', costAtSale: 100 })] })],
  })
  await renderAsync(<CostFixes />)
  expect(screen.getByText(/^دخل في مبيعات بـ 3/)).toBeTruthy()
  expect(screen.getAllByLabelText(/^سعر شراء/)).toHaveLength(1)
  await fireEventAsync.changeText(screen.getByLabelText(/^سعر شراء دقيق/), '0')
  await press('حفظ التكلفة')
  // The flour is settled at 0, so the sale counts in full: 3_000 less the 100 that the bread cost
  // leaves 2_900.
  expect(useCostCoverage.read()).toMatchObject({ missing: 0, profit: 2_900 })
})

it('takes a typed 0 for an answer, and asks no more', async () => {
  await openTestBusiness({
    catalog: [aProduct({ id: 'copy', name: 'تصوير', trackStock: false, costPrice: 0 })],
    invoices: [anInvoice({ items: [anInvoiceLine({ ...sold, productId: 'copy' })] })],
  })
  // A cost of 0 that nobody has typed counts as missing. Once it is saved from the field, the same
  // 0 turns the whole 3_000 into profit.
  expect(useCostCoverage.read()).toMatchObject({ missing: 3_000, profit: 0 })
  await renderAsync(<CostFixes />)
  await fireEventAsync.changeText(screen.getByLabelText(/^سعر شراء/), '0')
  await press('حفظ التكلفة')
  expect(screen.queryByLabelText(/^سعر شراء/)).toBeNull()
  expect(useCostCoverage.read()).toMatchObject({ missing: 0, profit: 3_000 })
})

// Neither sale leaves a row on the page. The second has no product to give a cost to, so its 3_000
// must be named instead of being passed off as fully costed.
it.each([
  {
    sold: 'a product with its cost',
    line: { productId: 'rice', costAtSale: 2_000 },
    says: 'كل الأصناف المبيعة لها تكلفة',
  },
  {
    sold: 'something that is no product',
    line: { productId: undefined },
    says: /^في المبيعات 3.* فحُسبت كلها ربحًا/,
  },
])('says once nothing is left to do of $sold: $says', async ({ line, says }) => {
  await openTestBusiness({
    catalog: [aProduct({ id: 'rice' })],
    invoices: [anInvoice({ items: [anInvoiceLine({ ...sold, ...line })] })],
  })
  await renderAsync(<CostFixes />)
  expect(screen.getByText(says)).toBeTruthy()
})

// 1_255 is 1.255, which two decimals can't write. The rounded text must not pass for a new cost,
// or the page would offer to save it over the finer one.
it('takes a cost that is finer than it is written for the one that the product has', async () => {
  await openTestBusiness({
    settings: { decimals: 2 },
    catalog: [aProduct({ id: 'rice', name: 'أرز', costPrice: 1_255 })],
    invoices: [anInvoice({ items: [anInvoiceLine(sold)] })],
  })
  await renderAsync(<CostFixes />)
  expect(screen.getByRole('button', { name: /^طبّق على/ })).toBeTruthy()
  expect(screen.queryByRole('button', { name: 'احفظ فقط' })).toBeNull()
})
