/*
 * Checks how the stock changes of a product are worded, listed and taken back. Tests of the
 * wording hand made-up moves straight to Moves. The others open a test business, write to its
 * books through the same save functions or through prepared stock moves, and then render MovesNow,
 * which reads the product and its moves back from the store. The business has to be opened before
 * rendering, and the product's id has to be 'product', because that is the id MovesNow looks up.
 */
import { act, fireEvent, fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { saveProduct } from '@/books/catalogue/saveProduct'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { saveProduction } from '@/books/stock/production'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aRecipe, aStockMove } from '@/core/stock/testing/fixtures'
import { shortMoveId } from '@/core/wholesale/vanLoads'
import { openAlerts } from '@/platform/device/alerts'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useProduct } from '@/store/views/lists'
import { LatestMoves, Moves } from './Moves'

/**
 * Reads the product by a hook and not from a fixture, so that the list sees what the store holds
 * now. Until there is such a product it renders nothing, and a query by getBy then fails.
 */
function MovesNow() {
  const product = useProduct('product')
  return product ? <LatestMoves product={product} /> : null
}

it('begins with what came with the product, also where that is counted in another unit since', async () => {
  await openTestBusiness()
  await saveProduct({
    id: 'product',
    name: 'كولا',
    unit: 'كرتونة',
    stock: 5,
    trackStock: true,
    costPrice: 24_000,
  })
  // Both sales differ in their invoice id and quantity alone. The quantity is in the unit the
  // product has when the sale is saved.
  const sell = (id: string, qty: number) =>
    saveInvoice(anInvoiceInput({ id, items: [anInvoiceLine({ productId: 'product', qty })] }))
  await sell('cartons', 2)
  // One carton becomes 12 cans. The 5 cartons it came with must then read 5 × 12 = +60 and the 2
  // sold 2 × 12 = -24, while the 10 sold afterwards are cans already and stay -10.
  await saveProduct({ id: 'product', name: 'كولا', unit: 'علبة' }, undefined, { unitsInOne: 12 })
  await sell('cans', 10)

  await renderAsync(<MovesNow />)
  // The pattern is anchored at both ends, so it finds titles and not longer texts with the same
  // word in them. The order counts too: the newest move comes first, the first quantity last.
  expect(screen.getAllByText(/^(كمية أولى|بيع)$/).map(({ props }) => props.children)).toEqual([
    'بيع',
    'بيع',
    'كمية أولى',
  ])
  // The backslash put before each quantity escapes its sign. A bare + at the start of a pattern
  // would have nothing to repeat and be a syntax error.
  for (const qty of ['-10', '-24', '+60']) expect(screen.getByText(new RegExp(`\\${qty}`))).toBeOnTheScreen()
})

it('tells apart goods that came with their product, went with it, went back to the supplier or were merged', async () => {
  // The stored reasons of the last two, 'purchase' and 'sale', would read شراء and بيع by
  // themselves: purchaseReturnId and mergeId must win over them. A broughtIn of 0 makes no first
  // quantity, so the second falls back to its reason.
  const moves = [
    aStockMove({ id: 'came', qty: 5, broughtIn: 10_000 }),
    aStockMove({ id: 'deleted', qty: -20, broughtIn: 0 }),
    aStockMove({ id: 'sent back', qty: -10, reason: 'purchase', purchaseReturnId: 'back' }),
    aStockMove({ id: 'merged', qty: -42, reason: 'sale', mergeId: 'merge' }),
  ]
  await renderAsync(<Moves product={aProduct()} moves={moves} />)
  expect(
    screen.getAllByText(/^(كمية أولى|تصحيح|بيع|شراء|راجع للمورّد|دمج)$/).map(({ props }) => props.children),
  ).toEqual(['كمية أولى', 'تصحيح', 'راجع للمورّد', 'دمج'])
})

it('calls a count by its name only once, and keeps what else was noted', async () => {
  // This note equals the title that the reason 'count' gives, so it is dropped from the subtitle.
  // The spread copy has a longer note, which stays behind the date: two titles and one subtitle
  // match, three texts in all.
  const count = aStockMove({ reason: 'count', note: 'جرد' })
  const moves = [count, { ...count, id: 'noted', note: 'جرد آخر السنة' }]
  await renderAsync(<Moves product={aProduct()} moves={moves} />)
  expect(screen.getAllByText(/جرد/).map(({ props }) => props.children)).toEqual([
    'جرد',
    'جرد',
    expect.stringMatching(/ · جرد آخر السنة$/),
  ])
})

it('leads to a loss that many sales have followed, which can be taken back nowhere else', async () => {
  // With the loss there are 31 moves, and its early date puts it last. It must be outside the
  // first page, and one press must bring in all 31, after which the button has nothing more to
  // load and goes.
  const sales = Array.from({ length: 30 }, (_, at) => aStockMove({ id: `${at}`, qty: -1, reason: 'sale' }))
  const loss = aStockMove({ id: 'loss', qty: -4, writeOff: 'damaged', date: '2024-01-01' })
  await openTestBusiness({ catalog: [aProduct({ trackStock: false })], stockMoves: [loss, ...sales] })
  await renderAsync(<MovesNow />)
  expect(screen.queryByText(/إتلاف/)).toBeNull()
  await fireEventAsync.press(screen.getByText('المزيد'))
  expect(screen.getByText(/إتلاف/)).toBeOnTheScreen()
  expect(screen.queryByText('المزيد')).toBeNull()
})

it('takes back what a van was short of, once a late sale has taken the same goods', async () => {
  // The id is built by shortMoveId from the load and the product, since the id is what marks this
  // adjustment as a van's shortage. Its qty of -4 is given back when it is deleted: 92 + 4 = 96.
  const short = aStockMove({ id: shortMoveId('ali_2024-05-07', 'product'), qty: -4, reason: 'adjust' })
  await openTestBusiness({ catalog: [aProduct({ stock: 92 })], stockMoves: [short] })
  await renderAsync(<MovesNow />)
  const row = screen.getByRole('button', { name: /تصحيح/ })
  fireEvent(row, 'accessibilityAction', { nativeEvent: { actionName: 'delete' } })
  // Presses the last button of the latest alert, the one that confirms. The optional calls let a
  // missing alert pass here; the stock then stays 92 and the wait below fails.
  await act(async () => openAlerts().at(-1)?.buttons?.at(-1)?.onPress?.())
  await waitFor(() => expect(useProduct.read('product')?.stock).toBe(96))
})

// Three ends of a run of 2 of a product that was not tracked before. With none sold, deleting the
// run ends the tracking; with 1 sold, tracking stays; with both counted as soldBefore, the run
// left nothing on the shelf, so the stock does not change.
it.each([
  { sold: 0, follows: 'يتوقف تتبّع كمية «قالب»' },
  { sold: 1, follows: 'يبقى تتبّع كمية «قالب»' },
  { sold: 0, soldBefore: { qty: 2 }, follows: 'لا يتغيّر المخزون' },
])(
  'says what becomes of the shelf of a mistaken run, of which $sold were sold',
  async ({ sold, soldBefore, follows }) => {
    const recipe = aRecipe({ flour: 1 })
    // Starts untracked and at 0, so any tracking found later came from the run saved below.
    const cake = aProduct({ name: 'قالب', trackStock: false, stock: 0, recipe })
    await openTestBusiness({ catalog: [aProduct({ id: 'flour' }), cake] })
    await saveProduction({ productId: 'product', qty: 2, soldBefore })
    // A case of 0 saves no invoice at all, rather than one with an empty line.
    if (sold)
      await saveInvoice(anInvoiceInput({ items: [anInvoiceLine({ productId: 'product', qty: sold })] }))
    await renderAsync(<MovesNow />)
    const row = screen.getByRole('button', { name: /إنتاج/ })
    fireEvent(row, 'accessibilityAction', { nativeEvent: { actionName: 'delete' } })
    // Asking to delete opens the alert, and its message is all that is checked. Nothing is
    // confirmed, so the run stays in the books.
    expect(openAlerts().at(-1)?.message).toContain(follows)
  },
)
