/*
 * Checks the typed form of an option group from both ends: a stored group is opened and read back
 * through openGroup and groupInput, and single options are changed through withProduct and
 * withKind. The last cases check which problem formProblem names. Amounts are whole thousandths,
 * so 1_250 is typed as 1.25 under three decimals.
 */
import type { Product } from '@/core/catalogue/product'
import { aModifierGroup, aModifierOption, aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import {
  blankOption,
  formProblem,
  groupInput,
  openGroup,
  type TypedOption,
  withKind,
  withProduct,
} from './groupForm'

const onion = aProduct({ id: 'onion', name: 'بصل', salePrice: 1_250 })

it('gives a stored group back as it was, but for a minimum above one', () => {
  const options = [
    aModifierOption({ id: 'add', label: 'جبنة', price: 1_335, productId: 'onion', qty: 2 }),
    aModifierOption({ id: 'omit', label: 'بدون بصل', omit: 'onion' }),
    aModifierOption({ id: 'note', label: 'حار' }),
  ]
  // The form keeps only whether a choice is required, so min 2 comes back as 1, while max 7 makes
  // the trip as text and returns unchanged.
  const group = aModifierGroup({ name: 'الصوص', min: 2, max: 7, options })
  // With two decimals the form shows 1.34.
  const input = groupInput(openGroup(group, 2), 2)
  expect(JSON.parse(JSON.stringify(input))).toEqual({ name: 'الصوص', min: 1, max: 7, options })
})

it('fills a blank option from its product, and keeps what was typed', () => {
  expect(withProduct(blankOption('add'), onion, 3, [])).toMatchObject({ label: 'بصل', price: '1.25' })
  expect(withProduct(blankOption('omit'), onion, 3, [])).toMatchObject({ label: 'بدون بصل', price: '' })
  const typed = { ...blankOption('add'), label: 'بصل مقلي', price: '٠٫٥' }
  expect(withProduct(typed, onion, 3, [])).toMatchObject({
    label: 'بصل مقلي',
    price: '٠٫٥',
    productId: 'onion',
  })
  expect(withKind(typed, 'omit').price).toBe('')
})

it('adds as much milk as a dish takes, and one of what is sold by the piece', () => {
  const milk = aProduct({ id: 'milk', unit: 'لتر' })
  const latte = aProduct({ id: 'latte', recipe: aRecipe({ milk: 0.8, onion: 2 }, { yields: 4 }) })
  const catalog = [milk, onion, latte]
  const pick = (option: TypedOption, product: Product) => withProduct(option, product, 3, catalog)
  const withMilk = pick(blankOption('add'), milk)
  expect(withMilk.qty).toBe('0.2')
  // Two onions for four would make 0.5, but onions are not goods by the litre or the kilo, so the
  // untouched 0.2 gives way to a blank.
  expect(pick(withMilk, onion).qty).toBe('')
  // 0.1 is not the usual amount of milk, so it counts as typed and outlives the change of product.
  expect(pick({ ...withMilk, qty: '0.1' }, onion).qty).toBe('0.1')
})

it.each([
  { kind: 'add', problem: 'اختر الصنف الذي يُباع مع «جبنة»، أو اجعلها ملاحظة.' },
  { kind: 'omit', problem: 'اختر المكوّن الذي يُحذف في «جبنة».' },
  { kind: 'note', problem: null },
] as const)('asks for the product of an option of the kind $kind: $problem', ({ kind, problem }) => {
  const form = openGroup(undefined, 3)
  // The first option has neither label nor product and is passed over, so the problem names the
  // second one, with its label trimmed.
  const options = [blankOption(), { ...blankOption(kind), label: ' جبنة ' }]
  expect(formProblem({ ...form, name: 'الصوص', options }, [onion], 3)).toBe(problem)
  expect(formProblem({ ...form, name: 'الصوص', options: [] }, [onion], 3)).toBe(
    'أضف اختيارًا واحدًا على الأقل.',
  )
})
