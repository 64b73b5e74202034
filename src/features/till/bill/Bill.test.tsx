/*
 * Renders the bill with a cart made for each test, then reads what is drawn or which callback was
 * called. The bill changes no cart itself, so a press is judged by the arguments it reports.
 * Products, batches and modules come from the store and not from props, which is why some tests
 * open a test business before they render.
 */
import { fireEvent, render, screen } from '@testing-library/react-native'
import type { ComponentProps } from 'react'
import { cartItems } from '@/core/food/cartItems'
import { computeTotals } from '@/core/sales/totals'
import { aBatch, aProduct } from '@/core/stock/testing/fixtures'
import { EMPTY_CART, type TillCart } from '@/core/till/cart'
import { aCartLine } from '@/core/till/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { Bill } from './Bill'

/**
 * A string must match the whole accessible name, while a pattern may match a part. The pay button
 * is therefore looked up by how its name begins.
 */
const button = (name: string | RegExp) => screen.getByRole('button', { name })
const press = (name: string | RegExp) => fireEvent.press(button(name))

/**
 * Fills in each required prop, so that a test names only what it is about. `props` is spread last
 * and wins over the defaults.
 */
function show(cart: Partial<TillCart>, props: Partial<ComponentProps<typeof Bill>> = {}) {
  const full = { ...EMPTY_CART, ...cart }
  const nothing = () => {}
  // The totals are computed from `cart`, even when a test passes `counted` as well. With three
  // decimals, a price of 3_000 is drawn as 3.
  render(
    <Bill
      cart={full}
      totals={computeTotals(cartItems(full.lines), full.discount, 3, 0)}
      decimals={3}
      symbol="د.ل"
      taxRate={0}
      heldCount={0}
      canPrice
      canDiscount
      bottomInset={0}
      onSelect={nothing}
      onLineDone={nothing}
      onBump={nothing}
      onSetQty={nothing}
      onSetPrice={async () => true}
      onRemove={nothing}
      onCustomer={nothing}
      onClearCustomer={nothing}
      onDiscount={nothing}
      onHold={nothing}
      onHeld={nothing}
      onClear={nothing}
      onPay={nothing}
      {...props}
    />,
  )
}

// A customer without goods can only be cleared away. Goods that come to zero can be held or
// discounted, but not paid while no line is open.
it.each([
  { bill: 'an empty bill', cart: {}, offered: [] },
  { bill: 'a customer alone', cart: { customerName: 'منى' }, offered: ['إلغاء'] },
  {
    bill: 'goods for nothing',
    cart: { lines: [aCartLine({ unitPrice: 0 })] },
    offered: ['علّق', 'خصم', 'إلغاء'],
  },
  { bill: 'goods', cart: { lines: [aCartLine()] }, offered: ['علّق', 'خصم', 'إلغاء', /^الدفع/] },
])('with $bill it offers $offered', ({ cart, offered }) => {
  show(cart)
  const all = ['علّق', 'خصم', 'إلغاء', /^الدفع/]
  // A button that is not offered is still drawn, only disabled; `button` would throw if it were
  // missing.
  expect(all.filter((name) => !button(name).props.accessibilityState?.disabled)).toEqual(offered)
})

// 0.75 counts as one piece and 3 as three, which makes 4. Only the line of 3 has a button to add
// one.
it('counts what was weighed as one piece, and steps only whole quantities', () => {
  show({ lines: [aCartLine({ key: 'a', qty: 0.75 }), aCartLine({ key: 'b', qty: 3 })] })
  expect(screen.getByText('المجموع · 4 قطع')).toBeTruthy()
  expect(screen.getAllByRole('button', { name: 'زد واحدًا' })).toHaveLength(1)
})

it('asks for the next device where one more has a number of its own', () => {
  const [onBump, onMoreUnits] = [jest.fn(), jest.fn()]
  const units = [{ id: 'unit', serial: 'SN1001' }]
  show({ lines: [aCartLine({ qty: 1, units })] }, { onBump, onMoreUnits })
  press('زد واحدًا')
  press('أنقص واحدًا')
  // The whole lists of calls are compared, so this also shows that the plus did not reach
  // `onBump`. The plus reports the product, the minus the line.
  expect([onMoreUnits.mock.calls, onBump.mock.calls]).toEqual([[['product']], [['line', -1]]])
})

it('opens and closes the editor of a line by a tap on it', () => {
  const onSelect = jest.fn()
  const cart = { lines: [aCartLine({ key: 'a' }), aCartLine({ key: 'b', name: 'سكر' })] }
  show(cart, { onSelect, selectedKey: 'a' })
  press('أرز، 2')
  press('سكر، 2')
  // A tap on the open line reports undefined, which closes it; a tap on another reports its key.
  expect(onSelect.mock.calls).toEqual([[undefined], ['b']])
})

it('names cartons that are sold by the can as well', async () => {
  // A can is a twelfth of a carton, the unit in which the product is counted.
  const can = { unit: 'حبة', per: 1 / 12 }
  const water = aProduct({ id: 'water', unit: 'كرتونة', packs: [can] })
  await openTestBusiness({ catalog: [aProduct({ unit: 'كيس' }), water] })
  const lines = [
    aCartLine({ key: 'a', unitPrice: 3_000 }),
    aCartLine({ key: 'b', productId: 'water', unitPrice: 12_000 }),
    aCartLine({ key: 'c', productId: 'water', unitPrice: 1_250, pack: can }),
  ]
  show({ lines })
  // Removes the invisible marks U+2066 and U+2069, which isolate left-to-right text inside Arabic.
  // The text is matched whole, so they would spoil the match.
  const normalizer = (text: string) => text.replace(/[\u2066\u2069]/g, '')
  // The first line has a product with a single unit and names none. The two lines of water name
  // theirs, since 2 alone could mean cartons or cans.
  for (const text of ['2 × 3', '2 كرتونة × 12', '2 حبة × 1.25'])
    expect(screen.getByText(text, { normalizer })).toBeOnTheScreen()
})

it('draws the open line with what is typed into it, as the total has it', () => {
  const line = aCartLine({ unitPrice: 3_000 })
  const cart = { lines: [line] }
  // Called without a line, it gives a counted cart that is empty, as when the typed quantity is
  // zero.
  const typed = (...lines: TillCart['lines']) => ({ counted: { ...EMPTY_CART, lines } })
  show(cart, typed({ ...line, qty: 7, unitPrice: 2_500 }))
  expect(screen.getByText(/7 × 2.5/)).toBeOnTheScreen()
  // 7 × 2_500 is 17_500, drawn as 17.5. The pattern allows one mark on either side but no other
  // figure.
  expect(screen.getByText(/^\W?17.5\W?$/)).toBeOnTheScreen()
  // A zero, as in half a kilo that is being typed, is no line any more.
  show(cart, typed())
  // A line that the counted cart lacks is drawn with quantity 0 and its own price, so it stays in
  // view while it is being edited.
  expect(screen.getByText(/0 × 3/)).toBeOnTheScreen()
})

it('says what the shelf does not hold, as soon as it is typed', async () => {
  const carton = { unit: 'كرتونة', per: 12 }
  await openTestBusiness({ catalog: [aProduct({ unit: 'قطعة', stock: 79 })] })
  const note = 'في المخزون 79 قطعة فقط'
  const six = { lines: [aCartLine({ qty: 6, pack: carton })] }
  // Six cartons of 12 are 72 pieces and fit into the stock of 79; seven would be 84.
  show(six)
  expect(screen.queryByText(note)).toBeNull()
  show(six, { counted: { ...EMPTY_CART, lines: [aCartLine({ qty: 7, pack: carton })] } })
  expect(screen.getByText(note)).toBeOnTheScreen()
})

it('sells a line from another batch than the first to expire', async () => {
  await openTestBusiness({
    settings: { modules: ['batches'] },
    catalog: [aProduct({ stock: 9 })],
    batches: [
      aBatch({ id: 'old', opening: 4, expiresAt: '2020-01-05' }),
      aBatch({ id: 'good', opening: 5, expiresAt: '2099-01-05' }),
    ],
  })
  const onSetBatch = jest.fn()
  show({ lines: [aCartLine()] }, { onSetBatch })
  // The line starts out with the batch of 2099: the one of 2020 would expire sooner but already
  // has, so it is not taken automatically. It can still be chosen by hand.
  press('ينتهي في 05/01/2099، اختر تاريخ الانتهاء')
  press('انتهى في 05/01/2020 · 4 حبة')
  expect(onSetBatch).toHaveBeenCalledWith('line', 'old')
})
