/*
 * Drives the line editor through its visible buttons, as a cashier would, and checks which changes
 * it reports. A short string stands for the keys, and `edit` renders the editor, presses them and
 * returns a list that goes on filling with later presses. The order in that list counts, since the
 * tests compare it whole.
 */
import { fireEvent, render, screen } from '@testing-library/react-native'
import type { ComponentProps } from 'react'

import { aProduct } from '@/core/stock/testing/fixtures'
import { aCartLine } from '@/core/till/testing/fixtures'
import { LineEditor } from './LineEditor'

/**
 * Shorthand for buttons whose names are longer than one character. The fields are matched by their
 * beginning, as their labels go on with the unit or symbol and the current value.
 */
const NAMES = new Map<string, string | RegExp>([
  ['q', /^الكمية/],
  ['p', /^السعر/],
  ['a', /^بالمبلغ/],
  ['<', 'مسح رقم'],
  ['.', 'فاصلة عشرية'],
])

const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }))

function edit(props: Partial<ComponentProps<typeof LineEditor>>, keys = '') {
  const calls: unknown[] = []
  // Makes a callback that records its name and first argument. A call without an argument is
  // recorded with undefined.
  const note = (name: string) => (value?: unknown) => void calls.push([name, value])
  render(
    <LineEditor
      line={aCartLine()}
      product={undefined}
      packsOn
      decimals={3}
      symbol="د.ل"
      canPrice
      onQty={note('qty')}
      onPrice={async (price) => {
        // Answers true, as if the price had been agreed to.
        note('price')(price)
        return true
      }}
      onPack={(_, pack) => note('pack')(pack?.unit)}
      onRemove={note('remove')}
      onClose={() => {}}
      {...props}
    />,
  )
  // One press for each character. A character that is not in the map, such as a digit, is itself
  // the button's name.
  for (const key of keys) press(NAMES.get(key) ?? key)
  return calls
}

const meat = aProduct({ unit: 'كيلو' })
/**
 * 12.500 a kilo at three decimals. An amount of 5 therefore buys 5_000 / 12_500 = 0.4, which wins
 * over a typed quantity of 3. At a typed price of 0 an amount buys nothing, and the 3 counts
 * again.
 */
const byWeight = aCartLine({ unitPrice: 12_500 })

it.each([
  { keys: '', changes: [] },
  { keys: '5', changes: [['qty', 5]] },
  { keys: '1.2345', changes: [['qty', 1.235]] },
  { keys: '0.0004', changes: [['qty', 0]] },
  { keys: '<', changes: [] },
  { keys: '.', changes: [['qty', 0]] },
  { keys: 'p2.5', changes: [['price', 2_500]] },
  { keys: '3a5', changes: [['qty', 0.4]] },
  {
    keys: 'a10p65',
    changes: [
      ['qty', 0.153846],
      ['price', 65_000],
    ],
  },
  {
    keys: 'a5p10',
    changes: [
      ['qty', 0.5],
      ['price', 10_000],
    ],
  },
  {
    keys: '3a5p0',
    changes: [
      ['qty', 3],
      ['price', 0],
    ],
  },
])('the keys "$keys" change $changes', ({ keys, changes }) => {
  const calls = edit({ line: byWeight, product: meat }, keys)
  press('تم')
  expect(calls).toEqual(changes)
})

it.each([
  { line: 'of goods that were only named', props: { product: undefined } },
  { line: 'sold by the pack', props: { line: aCartLine({ pack: { unit: 'كيس', per: 5 } }) } },
  { line: 'of a dish', props: { line: aCartLine({ options: [{ kind: 'note', label: 'حار' }] }) } },
  { line: 'sold by the piece', props: { product: aProduct() } },
] as const)('asks no amount for a line $line', ({ props }) => {
  // The props come last, so even an explicit undefined replaces the weighed product. Each case
  // breaks one of the conditions for asking an amount.
  edit({ product: meat, ...props })
  expect(screen.queryByRole('button', { name: /^بالمبلغ/ })).toBeNull()
})

it('leaves the price alone where the cashier may not change it', () => {
  edit({ canPrice: false })
  expect(screen.getByRole('button', { name: /^السعر/ })).toBeDisabled()
})

it('offers the packs of the product, but not for a dish', () => {
  const product = aProduct({ packs: [{ unit: 'كرتونة', per: 12 }] })
  // The first press picks the unit that the line already has, so only the carton is recorded.
  const calls = edit({ product })
  press('حبة')
  press('كرتونة (12 حبة)')
  expect(calls).toEqual([['pack', 'كرتونة']])

  // Each `edit` renders anew with a list of its own, and `screen` follows the latest render.
  const typed = edit({ product }, '5')
  press('كرتونة (12 حبة)')
  expect(typed).toEqual([
    ['pack', 'كرتونة'],
    ['qty', 5],
  ])

  // The price that was agreed on for a carton, or for a piece.
  for (const keys of ['p20', 'p1.5']) {
    // A piece costs 2_000 and a carton holds 12. The typed 20_000 is kept as a carton's price,
    // while 1_500 is taken for a piece's and becomes 1_500 × 12 = 18_000.
    const priced = edit({ product: { ...product, salePrice: 2_000 } }, keys)
    press('كرتونة (12 حبة)')
    expect(priced).toEqual([
      ['pack', 'كرتونة'],
      ['price', keys === 'p20' ? 20_000 : 18_000],
    ])
  }

  // The 0.4 that the amount buys is a weight, not a count of bags, so no quantity follows the
  // pack.
  const weighed = edit({ line: byWeight, product: { ...meat, packs: [{ unit: 'كيس', per: 5 }] } }, 'a5')
  press('كيس (5 كيلو)')
  expect(weighed).toEqual([['pack', 'كيس']])

  edit({ product, line: aCartLine({ options: [{ kind: 'note', label: 'حار' }] }) })
  expect(screen.queryByRole('button', { name: /كرتونة/ })).toBeNull()
})
