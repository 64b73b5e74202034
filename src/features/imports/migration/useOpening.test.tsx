/*
 * Checks the opening figures of useOpening against a test business with real products, imports and
 * bills. The rule under test is that opening goods follow the products until somebody types a
 * figure for them, and that nothing is counted twice. The tests change amounts through the
 * rendered hook and compare what it shows with what the settings store. Where the accounts matter
 * too, goods() works them out from the journal.
 */
import { act, renderHook } from '@testing-library/react-native'

import { deleteProducts } from '@/books/catalogue/deleteProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { importProducts } from '@/books/imports/importProducts'
import { undoImport } from '@/books/imports/undoImport'
import { savePurchase } from '@/books/purchases/savePurchase'
import { nextMoment } from '@/books/testing/nextMoment'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { newImportMark } from '@/core/records/marks'
import { stockValue } from '@/core/reports/stockFigures'
import { aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { openAlerts } from '@/platform/device/alerts'
import { getData } from '@/store/state/snapshot'
import { beginFirstLoad, finishFirstLoad } from '@/store/sync/progress'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useOpening } from './useOpening'

/**
 * Every call brings 5 pieces at 2,000, which is 10,000 worth of goods. The expected figures below
 * are built on that.
 */
const add = (name: string) => saveProduct({ name, trackStock: true, stock: 5, costPrice: 2_000 })

it('begins with the goods that the products tell of, and asks for none of them twice', async () => {
  await openTestBusiness()
  await add('أرز')
  const { result, unmount } = renderHook(useOpening)
  await act(() => result.current.setAmount({ in: 'cash' }, 50_000))
  expect(result.current.opening).toMatchObject({ cash: 50_000, stock: 10_000 })

  // This types the very figure that is already shown. Oil must then lift it by its own 10,000 to
  // 20,000, with the rice still counted once.
  await act(() => result.current.setAmount({ in: 'stock' }, 10_000))
  await act(() => add('زيت'))
  expect(result.current.opening).toMatchObject({ stock: 20_000 })
  // Of the 21,000 typed, 10,000 came with the oil and is taken off before saving. So 11,000 is
  // stored, and the hook adds the 10,000 again when it shows the figure.
  await act(() => result.current.setAmount({ in: 'stock' }, 21_000))
  expect(result.current.opening).toMatchObject({ stock: 21_000 })
  expect(getData().settings?.opening).toMatchObject({ cash: 50_000, stock: 11_000 })
  unmount()
})

/** In the accounts and on the shelves. */
function goods() {
  const { catalog, settings = {} } = getData()
  const { inventory, openingEquity } = ACCOUNT
  const balances = balancesOf(journalOfLedger({ ...getData(), settings }))
  // Goods in the accounts, goods on the shelves, and opening equity. The last has its sign turned
  // because a credit balance is negative here. The first two should agree whenever the books are
  // right.
  return [balances.get(inventory) ?? 0, stockValue(catalog), -(balances.get(openingEquity) ?? 0)]
}

it('lets the goods follow the products for as long as only money is typed', async () => {
  await openTestBusiness()
  const mark = newImportMark('أسعار.csv')
  const rice = { outcome: 'add', name: 'أرز', costPrice: 2_000 } as const
  await importProducts([{ ...rice, stock: 300 }], undefined, { mark })
  const { result, unmount } = renderHook(useOpening)
  // 300 pieces at 2,000 make 600,000, and with the cash of 1,000,000 the equity comes to
  // 1,600,000.
  await act(() => result.current.setAmount({ in: 'cash' }, 1_000_000))
  expect(goods()).toEqual([600_000, 600_000, 1_600_000])

  // Typing cash must not have fixed the goods at 600,000. If it had, they would stay in the
  // accounts after the import is undone. The next import brings 195 at 2,000, so 390,000.
  await act(() => undoImport(mark.batch))
  expect(goods()).toEqual([0, 0, 1_000_000])
  await act(() => importProducts([{ ...rice, stock: 195 }]))
  expect(goods()).toEqual([390_000, 390_000, 1_390_000])
  await act(() => deleteProducts((getData().catalog ?? []).map(({ id }) => id)))
  expect(goods()).toEqual([0, 0, 1_000_000])
  unmount()
})

it('leaves the goods to the products again once their figure is emptied', async () => {
  await openTestBusiness()
  await add('أرز')
  const { result, unmount } = renderHook(useOpening)
  // The loop waits for the first save before the second. The zero is then stored as no figure at
  // all, so rice and oil count with 10,000 each.
  for (const amount of [1_000, 0]) await act(() => result.current.setAmount({ in: 'stock' }, amount))
  await act(() => add('زيت'))
  expect(result.current.opening).toMatchObject({ stock: 20_000 })
  expect(goods()).toEqual([20_000, 20_000, 20_000])
  unmount()
})

// The trays cost nothing or 50 before their bill. Both must end alike, as the bill sets the cost
// at 58.
it.each([0, 50])(
  'begins without goods whose bill was typed since, at a cost of %i until then',
  async (costPrice) => {
    await openTestBusiness()
    await add('أرز')
    await saveProduct({ id: 'tray', name: 'صينية', trackStock: true, stock: 12, costPrice })
    await nextMoment()
    // The tray is read back for its createdAt, which the bill line carries as foundAt to tie the
    // bill to goods that were there from the start.
    const product = getData().catalog?.find(({ id }) => id === 'tray')
    // Two more had been sold by then.
    const item = aPurchaseItem({ productId: 'tray', qty: 14, unitCost: 58, foundAt: product?.createdAt })
    await savePurchase(aPurchase({ items: [item], goodsTotal: 14 * 58 }))

    const { result, unmount } = renderHook(useOpening)
    // 10,000 of rice and 12 trays at 58, which is 696, make 10,696. The opening goods stay at
    // 10,000, since the trays belong to the bill.
    const worth = 10_000 + 12 * 58
    const expectRight = () => {
      expect(result.current).toMatchObject({ ofNew: 0, opening: { stock: 10_000 } })
      expect(goods()).toEqual([worth, worth, expect.any(Number)])
    }
    // Checked before and after the shown figure is typed again, because saving it must not pull
    // the trays into the opening.
    expectRight()
    await act(() => result.current.setAmount({ in: 'stock' }, 10_000))
    expectRight()
    unmount()
  },
)

it('writes nothing down while a new phone knows only a part of the goods', async () => {
  await openTestBusiness()
  await add('أرز')
  const { result, unmount } = renderHook(useOpening)
  // Even a cash amount is refused in this state, because a save writes the whole opening record
  // and not the one field.
  beginFirstLoad(['stockMoves'])
  await act(() => result.current.setAmount({ in: 'cash' }, 50_000))
  expect(openAlerts()).toMatchObject([{ message: expect.stringContaining('لم تكتمل قراءة الدفاتر') }])
  expect([getData().settings?.opening, result.current.refusals]).toEqual([undefined, 1])

  // The same hook can save as soon as loading ends: the refused attempt left nothing behind that
  // the next one would build on.
  finishFirstLoad()
  await act(() => result.current.setAmount({ in: 'cash' }, 50_000))
  expect(getData().settings?.opening).toMatchObject({ cash: 50_000 })
  unmount()
})
