/*
 * Follows one burger from the customer's picks to its problem message, name, invoice lines and
 * amount. The cases share one catalogue, menu and option group, and vary only the picks, the
 * chosen size or the group's limits. Picks are resolved against the group first, so names, lines
 * and comparisons all rest on the options in menu order.
 */
import { aMenuEntry, aModifierGroup, aModifierOption, aProduct } from '@/core/stock/testing/fixtures'
import {
  choiceItems,
  choiceOptions,
  choiceProblem,
  type DishChoice,
  dishAmount,
  dishName,
  sameChoice,
} from './dishChoice'

/**
 * One option of each kind: an add-on with a product and a price, an ingredient left out, and a
 * plain note. The spaces around the onion label must be gone from the billed name.
 */
const options = [
  aModifierOption({ id: 'cheese', label: 'جبن', price: 500, productId: 'cheese', qty: 2 }),
  aModifierOption({ id: 'onion', label: ' بدون بصل ', omit: 'onion' }),
  aModifierOption({ id: 'hot', label: 'حار' }),
]

const sizes = [
  { label: 'عادي', productId: 'burger' },
  { label: 'كبير', productId: 'large' },
]

const sources = {
  catalog: [
    aProduct({ id: 'burger', name: 'برغر', salePrice: 10_000, costPrice: 4_000 }),
    aProduct({ id: 'large', name: 'برغر كبير' }),
    aProduct({ id: 'cheese', costPrice: 200 }),
  ],
  menu: [aMenuEntry({ id: 'burger', groups: ['group'], sizes })],
  groups: [aModifierGroup({ options })],
}

function burgers(optionIds: string[], fields: Partial<DishChoice> = {}): DishChoice {
  return {
    baseId: 'burger',
    productId: 'burger',
    qty: 3,
    picks: [{ groupId: 'group', optionIds }],
    ...fields,
  }
}

// The size is judged before the product, so cheese, which is in the catalogue, still fails as a
// size of the burger. A deleted option counts as not picked and leaves a minimum of 1 unmet. A
// maximum of 0 means no limit, so three picks pass.
it.each([
  { choice: burgers([], { productId: 'cheese' }), limits: {}, problem: 'اختر الحجم.' },
  {
    choice: burgers([], { baseId: 'gone', productId: 'gone' }),
    limits: {},
    problem: 'هذا الصنف غير موجود في المنيو.',
  },
  { choice: burgers(['deleted']), limits: { min: 1 }, problem: 'اختر الإضافات.' },
  { choice: burgers(['hot']), limits: { min: 2 }, problem: 'اختر 2 من الإضافات.' },
  { choice: burgers(['hot', 'onion']), limits: { max: 1 }, problem: 'اختر واحدًا فقط من الإضافات.' },
  {
    choice: burgers(['hot', 'onion', 'cheese']),
    limits: { max: 2 },
    problem: 'اختر 2 على الأكثر من الإضافات.',
  },
  { choice: burgers(['hot', 'onion', 'cheese']), limits: { min: 3, max: 0 }, problem: null },
])('judges a choice: $problem', ({ choice, limits, problem }) => {
  expect(choiceProblem(choice, { ...sources, groups: [aModifierGroup({ options, ...limits })] })).toBe(
    problem,
  )
})

it('bills a dish with its wishes in its name and its add-on on a line of its own', () => {
  const choice = burgers(['hot', 'onion', 'cheese'])
  // The picks come as hot, onion, cheese, but the wishes are named in menu order. Two portions of
  // cheese on each of three burgers make a quantity of 6.
  expect(choiceItems(choice, sources)).toStrictEqual([
    {
      productId: 'burger',
      name: 'برغر عادي، بدون بصل، حار',
      qty: 3,
      unitPrice: 10_000,
      costAtSale: 4_000,
      omit: ['onion'],
    },
    { productId: 'cheese', name: '+ جبن', qty: 6, unitPrice: 500, costAtSale: 200, addOn: true },
  ])
  // 3 × 10,000 for the burgers and 6 × 500 for the cheese, the same sum as the two lines above.
  expect(dishAmount({ qty: 3, unitPrice: 10_000, options: choiceOptions(choice, sources) }, 3)).toBe(33_000)
})

it('names no size twice, and none where there is no other', () => {
  // The large burger is a product whose name already holds its size, so the label is not added
  // again.
  expect(dishName(burgers([], { productId: 'large' }), sources)).toBe('برغر كبير')
  expect(dishName(burgers([]), { catalog: sources.catalog })).toBe('برغر')
})

it.each([
  {
    other: 'tapped in another order, its note with spaces',
    picked: ['cheese', 'hot'],
    note: ' سفري ',
    same: true,
  },
  { other: 'with another note', picked: ['hot', 'cheese'], note: '', same: false },
  { other: 'with one option less', picked: ['hot'], note: 'سفري', same: false },
])('compares a cart line with one $other', ({ picked, note, same }) => {
  const line = (ids: string[]) => ({ productId: 'burger', options: choiceOptions(burgers(ids), sources) })
  // Equal means the same product, the same options and the same trimmed note. Both lines pass
  // through choiceOptions, which undoes the order of the taps.
  expect(sameChoice({ ...line(['hot', 'cheese']), note: 'سفري' }, { ...line(picked), note })).toBe(same)
})
