import { act, fireEventAsync, renderAsync, screen } from '@testing-library/react-native'
import { router } from 'expo-router'

import { saveCount } from '@/books/stock/adjustments'
import { expectStockToHold } from '@/books/stock/testing/laws'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { aStyle } from '@/core/catalogue/testing/fixtures'
import { ACCOUNT } from '@/core/money/chart'
import { stockValue } from '@/core/reports/stockFigures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { sumOf } from '@/core/values/numbers'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import * as leaving from '@/ui/page/useLeaveQuestion'
import { SizeRunScreen } from './SizeRunScreen'

// It asks the navigation, and there is none around a single screen.
jest.spyOn(leaving, 'useLeaveQuestion').mockReturnValue((leave) => leave())

const COST = 60_000
const colours = ['أسود', 'أحمر', 'أبيض']
const [black = '', red = ''] = colours

const press = (name: string | RegExp) => fireEventAsync.press(screen.getByRole('button', { name }))
const type = (label: string, text: string) => fireEventAsync.changeText(screen.getByLabelText(label), text)
const question = () => screen.getByRole('switch', { name: 'عددتها من قبل' })

function standing() {
  const { catalog, purchases } = getData()
  const balances = balancesOf(journalOfLedger(getData()))
  return {
    found: purchases?.[0]?.items.map(({ foundAt }) => foundAt !== undefined),
    stock: colours.map((id) => storedRow('catalog', id)?.stock),
    worth: stockValue(catalog),
    surplus: 0 - (balances.get(ACCOUNT.inventoryLoss) ?? 0),
  }
}

beforeEach(async () => {
  jest.spyOn(router, 'canGoBack').mockReturnValue(true)
  jest.spyOn(router, 'back').mockImplementation()
  const variants = colours.map((colour) => ({ productId: colour, size: 'S', colour }))
  await openTestBusiness({
    catalog: colours.map((id, at) => aProduct({ id, stock: 3 - at, costPrice: COST })),
    styles: [aStyle({ sizes: ['S'], colours, variants })],
  })
  await saveCount([
    { productId: black, counted: 6 },
    { productId: red, counted: 4 },
  ])
})

it.each([
  { isFound: true, found: [true, true, false], stock: [6, 4, 5], surplus: 0 },
  { isFound: false, found: [false, false, false], stock: [9, 6, 5], surplus: 5 },
])('leaves the sizes as they were counted if their goods were there: $isFound', async (given) => {
  const { isFound, found, stock, surplus } = given
  await renderAsync(<SizeRunScreen styleId="style" />)
  await type('S أبيض', '4')
  expect(screen.queryByRole('switch')).toBeNull()
  await type('S أسود', '3')
  await type('S أحمر', '2')
  await press(/^التاريخ/)
  await press('أمس')
  expect(question()).toBeChecked()
  expect(screen.getByText(/^كانت على الرف حين عددته \(اليوم\).*أسود.*أحمر/)).toBeTruthy()
  if (!isFound) await fireEventAsync.press(question())

  await press('سجّل الوارد')
  await act(writesAnswered)
  const worth = sumOf(stock, (pieces) => pieces * COST)
  expect(standing()).toEqual({ found, stock, worth, surplus: surplus * COST })
  await expectStockToHold()
})
