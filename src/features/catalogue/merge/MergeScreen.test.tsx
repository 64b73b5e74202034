/*
 * Runs the merge screen, its summary and the merging hook against a test business: who may merge,
 * what is shown before a merge, how boxes are first counted in pieces, and how a merge is taken
 * back. The business is opened before anything renders, and the tests on rights switch to another
 * role after that. Summaries rendered alone get a mock `onMerge`, so their button merges nothing;
 * where a real merge is needed, the hook is rendered beside them and called directly.
 */
import { act, fireEventAsync, render, renderHook, screen } from '@testing-library/react-native'

import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { newImportMark } from '@/core/records/marks'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { MergeScreen } from './MergeScreen'
import { MergeSummary } from './MergeSummary'
import { useMerging } from './useMerging'

/**
 * The first two names differ only by a full stop. The phone is sold by serial number, which the
 * last test needs for a merge that is refused.
 */
const catalog = [
  aProduct({ id: 'kept', name: 'سكر' }),
  aProduct({ id: 'again', name: 'سكر.' }),
  aProduct({ id: 'phone', name: 'هاتف', serialized: true }),
]

// Rights and role are both needed. The first row has the role without the right to delete; the
// second has that right and is locked out all the same.
it.each([
  { whom: 'a manager who may delete nothing', role: 'manager', deleteDocuments: false },
  { whom: 'a cashier, whatever he may delete', role: 'cashier', deleteDocuments: true },
] as const)('is locked for $whom', async ({ role, deleteDocuments }) => {
  await openTestBusiness({ catalog })
  await continueAs(role, { grants: { deleteDocuments } })
  render(<MergeScreen />)
  expect(screen.getByText('الدمج لمن يدير الأصناف')).toBeTruthy()
  // This heading with its count stands above the groups, so its absence shows that the list was
  // not drawn behind the notice.
  expect(screen.queryByText('أصناف مكررة محتملة (1)')).toBeNull()
})

it('sends whoever imported one list from two phones to take one of them back first', async () => {
  // Two marks made from the same list name, one for each import. Merging the two rows would make
  // 100 out of a shelf that holds 50.
  const [mine, his] = [newImportMark('جرد'), newImportMark('جرد')]
  const shelf = { name: 'شاش', stock: 50 }
  await openTestBusiness({
    catalog: [
      aProduct({ ...shelf, id: 'a', imported: mine }),
      aProduct({ ...shelf, id: 'b', imported: his }),
    ],
  })
  render(<MergeScreen />)
  expect(screen.getByText(/والدمج يجمع الكميتين/)).toBeTruthy()
  // The link appears only for someone who may manage the settings, as the user of a freshly opened
  // test business may.
  expect(screen.getByText('افتح ما استوردته')).toBeTruthy()
})

it('says of a double that none of it is there', async () => {
  const rice = { name: 'أرز', unit: 'كيس' }
  await openTestBusiness({
    catalog: [aProduct({ ...rice, id: 'a' }), aProduct({ ...rice, id: 'b', stock: 0 })],
  })
  render(<MergeScreen />)
  // Zero is a quantity like any other here; only stock that is not tracked goes without one.
  expect(screen.getByText(/^الكمية 0 كيس/)).toBeTruthy()
})

it('tells what the goods will cost to nobody who may not see it', async () => {
  await openTestBusiness({ catalog })
  await continueAs('manager', { grants: { seeCost: false } })
  render(<MergeSummary keepId="kept" dropIds={['again']} isBusy={false} onMerge={jest.fn()} />)
  // The stock line proves that the figures have arrived, so the missing cost line is due to the
  // right and not to an empty summary.
  expect(screen.getByText('الكمية بعد الدمج')).toBeTruthy()
  expect(screen.queryByText('تكلفة الوحدة بعد الدمج')).toBeNull()
})

it('says only why a drink is never merged with what it is made of, and not to change its unit first', async () => {
  const milk = aProduct({ id: 'milk', name: 'حليب', unit: 'لتر' })
  // The two differ in unit and one is made of the other, so both notes could apply. The refusal
  // silences the one about units, since no change of unit would make this merge possible.
  await openTestBusiness({
    catalog: [milk, aProduct({ id: 'glass', name: 'حليب', unit: 'كوب', recipe: aRecipe({ milk: 0.2 }) })],
  })
  render(<MergeSummary keepId="glass" dropIds={['milk']} isBusy={false} onMerge={jest.fn()} />)
  expect(screen.getByText(/فيصير الصنف من مكونات نفسه/)).toBeTruthy()
  expect(screen.queryByText(/غيّر أولًا وحدة أحدهما/)).toBeNull()
})

// Run both ways round, because the boxes may be the product that stays or the one that goes.
it.each([
  { keepId: 'pieces', dropId: 'boxes' },
  { keepId: 'boxes', dropId: 'pieces' },
])('counts boxes in pieces before it merges $dropId into $keepId', async ({ keepId, dropId }) => {
  const box = { unit: 'علبة', per: 40, price: 60_000 }
  await openTestBusiness({
    catalog: [
      aProduct({ id: 'pieces', stock: 200, costPrice: 1_000, salePrice: 2_000, packs: [box] }),
      aProduct({ id: 'boxes', stock: 3, costPrice: 40_000, salePrice: 60_000, barcode: '999' }),
    ],
  })
  // The hook is rendered apart from the summary, whose own `onMerge` is a mock, and carries out
  // the real merge further down.
  const { result } = renderHook(() => useMerging(jest.fn()))
  render(<MergeSummary keepId={keepId} dropIds={[dropId]} isBusy={false} onMerge={jest.fn()} />)
  // Uncounted, 200 pieces and 3 boxes add up to 203. Counted, the boxes are 3 × 40 = 120 pieces,
  // which makes 320, and the link to count them goes away.
  expect(screen.getByText(/203/)).toBeTruthy()
  await fireEventAsync.press(screen.getByRole('button', { name: /^حوّل/ }))
  expect(await screen.findByText(/320/)).toBeTruthy()
  expect(screen.queryByRole('button', { name: /^حوّل/ })).toBeNull()

  await act(() => result.current.merge(keepId, [dropId]))
  // The cost of a box, 40,000, comes to 1,000 for each of its 40 pieces. The piece keeps its price
  // of 2,000, although 60,000 / 40 would be 1,500, and the barcode of the boxes moves to the pack.
  // Matching an array also checks its length, so the other product must be gone.
  const merged = { stock: 320, costPrice: 1_000, salePrice: 2_000, packs: [{ ...box, barcode: '999' }] }
  expect(getData().catalog).toMatchObject([merged])
})

it('asks how many pieces a carton holds that nobody has named', async () => {
  await openTestBusiness({
    catalog: [
      aProduct({ id: 'pieces', stock: 50, costPrice: 300, salePrice: 500 }),
      aProduct({ id: 'cartons', stock: 4, costPrice: 16_000, salePrice: 24_000 }),
    ],
  })
  render(<MergeSummary keepId="pieces" dropIds={['cartons']} isBusy={false} onMerge={jest.fn()} />)
  // No pack is named on either product, so the link waits until a number above 1 is typed. With 48
  // in a carton, 4 cartons are 192 pieces, and 50 more make 242.
  expect(screen.queryByRole('button', { name: /^حوّل/ })).toBeNull()
  await fireEventAsync.changeText(screen.getByLabelText('كم حبة في العبوة؟'), '48')
  await fireEventAsync.press(screen.getByRole('button', { name: /^حوّل/ }))
  expect(await screen.findByText(/242/)).toBeTruthy()
  expect(screen.queryByText(/محسوبًا بعبوات/)).toBeNull()
})

it('counts cartons in pieces that were entered at the price of one, and sold by it', async () => {
  const carton = { unit: 'كرتونة', per: 120 }
  await openTestBusiness({
    catalog: [
      aProduct({ id: 'kept', stock: 262, costPrice: 708, salePrice: 1_250, packs: [carton] }),
      aProduct({ id: 'double', stock: 3, costPrice: 84_000, salePrice: 1_250 }),
    ],
  })
  // Sold at 1,250, the price of one piece, so these 5 are pieces although the stock was entered as
  // 3 cartons.
  const sold = anInvoiceLine({ productId: 'double', name: 'دفتر', qty: 5, unitPrice: 1_250 })
  await saveInvoice(anInvoiceInput({ items: [sold] }))
  render(<MergeSummary keepId="kept" dropIds={['double']} isBusy={false} onMerge={jest.fn()} />)
  await fireEventAsync.press(screen.getByRole('button', { name: /كل «كرتونة» 120 حبة$/ }))
  expect(await screen.findByText(/617/)).toBeTruthy()
  // The 3 cartons hold 360 pieces, less the 5 sold: 355, and 617 with the other 262. The cost of a
  // carton, 84,000, is divided by 120 into 700, while the sale price stands because it was typed
  // for a piece already.
  expect(storedRow('catalog', 'double')).toMatchObject({ stock: 355, costPrice: 700, salePrice: 1_250 })
})

it('tells what is left of an opened carton in cans', async () => {
  // A pack may be smaller than the unit it belongs to: one can is 1/24 of a carton. The 13/24 left
  // over is therefore told as 13 cans.
  const cola = { unit: 'كرتونة', packs: [{ unit: 'علبة', per: 1 / 24 }] }
  const [kept, again] = [
    aProduct({ ...cola, id: 'kept', stock: 10 }),
    aProduct({ ...cola, id: 'again', stock: 13 / 24 }),
  ]
  await openTestBusiness({ catalog: [kept, again] })
  render(<MergeSummary keepId="kept" dropIds={['again']} isBusy={false} onMerge={jest.fn()} />)
  expect(screen.getByText('10 كرتونة و13 علبة')).toBeTruthy()
})

it('offers to take back what was merged before one was refused', async () => {
  await openTestBusiness({ catalog, settings: { businessType: 'electronics' } })
  const { result } = renderHook(() => useMerging(jest.fn()))
  // The order matters: `again` is merged before the phone is refused, so an error and an offer to
  // undo stand side by side.
  await act(() => result.current.merge('kept', ['again', 'phone']))
  expect(result.current.error).toContain('«هاتف» يُباع برقم تسلسلي')
  expect(result.current.offer?.message).toBe('دُمج صنف في «سكر»')

  await act(() => result.current.undo())
  expect(result.current.offer).toBeUndefined()
  // Taking back restores the one product that was merged; the refused phone had never left.
  expect(getData().catalog).toHaveLength(3)
})
