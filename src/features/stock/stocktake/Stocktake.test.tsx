/*
 * Plays whole stocktakes through the page, from typing on the shelves to the stock that the books
 * hold after the approval. Each test opens a business of its own, types into fields found by their
 * labels, then presses compare and approve in that order. Several change the product between
 * typing and approving, by a new pack size, a new unit or a merge, to hold the count to what it
 * meant when it was typed.
 */
import { act, fireEvent, fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { settleCounts } from '@/books/stock/settleCounts'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useStockValue } from '@/store/views/products'
import { PartingWord } from '@/ui/notices/PartingWord'
import * as leaving from '@/ui/page/useLeaveQuestion'
import { Stocktake } from './Stocktake'

// Leaving does nothing here, so the page stays mounted after a save and no test needs a navigator.
jest.spyOn(leaving, 'useLeaveQuestion').mockReturnValue(() => {})

const type = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text)

it('counts cartons and cans, to the last can', async () => {
  const cola = aProduct({
    name: 'كولا',
    unit: 'كرتونة',
    packs: [{ unit: 'حبة', per: 1 / 24 }],
    stock: 7.916666666667,
    costPrice: 24_000_000,
    costAnchor: { qty: 8, cost: 24_000_000 },
  })
  // Two cans of a carton of 24 are 0.083333333333, which takes 8 cartons down to the
  // 7.916666666667 in stock.
  const sold = aStockMove({ reason: 'sale', qty: -0.083333333333 })
  await openTestBusiness({ catalog: [cola], stockMoves: [sold] })
  await renderAsync(<Stocktake />)

  type('الموجود فعلًا، كولا (كرتونة)', '7')
  // 7 cartons and 22 cans are 7 + 22/24 = 7.916666666667, just what the books have.
  type('الموجود فعلًا، كولا (حبة)', '22')
  await fireEventAsync.press(screen.getByText('احسب الفرق'))
  expect(screen.getByText('مطابق')).toBeTruthy()

  await fireEventAsync.press(screen.getByText('رجوع للعدّ'))
  type('الموجود فعلًا، كولا (حبة)', '14')
  await fireEventAsync.press(screen.getByText('احسب الفرق'))
  expect(screen.getByText('7 كرتونة و14 حبة')).toBeTruthy()
  await fireEventAsync.press(screen.getByText('اعتمد الجرد'))
  // The sale from the start and the one move that the approval adds.
  await waitFor(() => expect(getData().stockMoves).toHaveLength(2))
  // A carton costs 24,000,000, so a can is worth 1,000,000 and the 14 cans 14,000,000.
  expect(useStockValue.read()).toBe(24_000_000 * 7 + 14_000_000)
  expect(await settleCounts()).toBe(0)
  await expectStockToHold()
})

it('adds up boxes, strips and pills', async () => {
  const packs = [
    { unit: 'شريط', per: 10 },
    { unit: 'علبة', per: 100 },
  ]
  await openTestBusiness({ catalog: [aProduct({ name: 'دواء', packs, stock: 234 })] })
  await renderAsync(<Stocktake />)
  type('الموجود فعلًا، دواء (علبة)', '2')
  type('الموجود فعلًا، دواء (شريط)', '3')
  // The field without a unit in its label takes single pieces: 2 × 100 + 3 × 10 + 4 = 234.
  type('الموجود فعلًا، دواء', '4')
  await fireEventAsync.press(screen.getByText('احسب الفرق'))
  expect(screen.getByText('مطابق')).toBeTruthy()
})

it('counts boxes by what they hold today, once they are typed anew', async () => {
  const box = { unit: 'علبة', per: 100 }
  await openTestBusiness({ catalog: [aProduct({ id: 'pills', name: 'دواء', packs: [box] })] })
  await renderAsync(<Stocktake />)
  type('الموجود فعلًا، دواء (علبة)', '2')
  await act(() => saveProduct({ id: 'pills', name: 'دواء', packs: [{ ...box, per: 50 }] }))
  // A typed pack keeps the size it was typed with, so the first 2 would still stand for 200 pills.
  // Passing through 3 makes the second 2 a real change, and it now means 2 × 50 = 100.
  for (const text of ['3', '2']) type('الموجود فعلًا، دواء (علبة)', text)
  await fireEventAsync.press(screen.getByText('احسب الفرق'))
  await fireEventAsync.press(screen.getByText('اعتمد الجرد'))
  await waitFor(() => expect(productNow('pills')?.stock).toBe(100))
})

it('compares cans with cans, though cartons are counted before the approval', async () => {
  const cola = aProduct({
    name: 'كولا',
    unit: 'علبة',
    stock: 240,
    costPrice: 1_000_000,
    costAnchor: { qty: 245, cost: 1_000_000 },
  })
  await openTestBusiness({ catalog: [cola], stockMoves: [aStockMove({ reason: 'count', qty: -5 })] })
  await renderAsync(<Stocktake />)

  type('الموجود فعلًا، كولا', '230')
  // From here on 24 cans are one carton, while the 230 on the shelf were typed as cans.
  await act(() =>
    saveProduct({ id: cola.id, name: 'كولا', unit: 'كرتونة' }, undefined, { unitsInOne: 1 / 24 }),
  )
  // The field is empty because 230 would now read as cartons. The count itself is kept, as the
  // mark beside it shows.
  expect(screen.getByLabelText('الموجود فعلًا، كولا (كرتونة)').props.value).toBe('')
  expect(screen.getByLabelText('عُدّ')).toBeTruthy()
  await fireEventAsync.press(screen.getByText('احسب الفرق'))
  await fireEventAsync.press(screen.getByText('اعتمد الجرد'))
  // 230 cans are about 9.5833 cartons, a fraction without an end, hence the comparison by
  // closeness.
  await waitFor(() => expect(productNow()?.stock).toBeCloseTo(230 / 24))
  expect(await settleCounts()).toBe(0)
  await expectStockToHold()
})

it('keeps what was counted of a product that is merged into another, and asks for all of it anew', async () => {
  const [kept, dropped] = [
    aProduct({ id: 'rice', name: 'أرز', stock: 10 }),
    aProduct({ id: 'sack', name: 'كيس أرز', stock: 3 }),
  ]
  await openTestBusiness({ catalog: [kept, dropped] })
  await renderAsync(<Stocktake />)
  type('الموجود فعلًا، كيس أرز', '2')
  // The sack had 3 in the books and 2 on the shelf, and the rice was not counted at all.
  await act(() => mergeProducts(kept.id, dropped.id))
  expect(screen.getByText(/^عُدّ منه 2 .* فاكتب كل الموجود\.$/)).toBeTruthy()
  expect(screen.getByLabelText('عُدّ')).toBeTruthy()
  await fireEventAsync.press(screen.getByText('احسب الفرق'))
  await fireEventAsync.press(screen.getByText('اعتمد الجرد'))
  // Only the sack's shortage of 1 is applied: 10 + 3 - 1 = 12. The uncounted rice is not taken for
  // missing.
  await waitFor(() => expect(productNow(kept.id)?.stock).toBe(12))
})

it('leaves word over the next page that the count is saved', async () => {
  await openTestBusiness({ catalog: [aProduct({ name: 'أرز', stock: 10 })] })
  await renderAsync(
    <>
      <Stocktake />
      <PartingWord />
    </>,
  )
  type('الموجود فعلًا، أرز', '10')
  // The count equals the stock, so this also shows that a stocktake without differences can be
  // approved.
  for (const button of ['احسب الفرق', 'اعتمد الجرد']) await fireEventAsync.press(screen.getByText(button))
  expect(await screen.findByText('حُفظ الجرد')).toBeOnTheScreen()
})
