/*
 * Checks the way from a stored style to the texts of its form and back, where whatever was not
 * touched must return unchanged even if it was shown rounded. The other cases cover the notes on
 * renamed sizes and colours, figures typed where no new size or colour would take them, and the
 * reasons against saving. Amounts are in thousandths, so a typed "85" is read as 85,000.
 */
import type { ProductStyle } from '@/core/catalogue/styles'
import { aStyle } from '@/core/catalogue/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { fieldsOf, fieldsProblem, inputOf, renamingNotes, type StyleFields, typedForNone } from './styleForm'

const setting = { first: undefined, decimals: 3, seeCost: true }

/**
 * Filled from no style, which is where the `lowAt` of 1 expected below comes from.
 */
const typed = { ...fieldsOf(undefined, setting), name: 'قميص', sizes: 'S إلى L', price: '85' }

it('reads what was typed for a new style', () => {
  const input = inputOf({ ...typed, colours: 'أزرق، أبيض', cost: '50.5' }, setting)
  expect(input).toEqual({
    name: 'قميص',
    sizes: ['S', 'M', 'L'],
    colours: ['أزرق', 'أبيض'],
    price: 85_000,
    cost: 50_500,
    lowAt: 1,
  })
})

it('gives back what it was filled with, though the form shows less of it', () => {
  const first = aProduct({ salePrice: 12_345, costPrice: 6_789 })
  // At one decimal 12,345 is shown as "12.3", which alone would read as 12,300. `first` is what
  // lets the exact figure come back.
  const coarse = { first, decimals: 1, seeCost: true }
  const style = aStyle({ sizes: ['S', 'M'], colours: ['أزرق فاتح', 'بني'], season: 'شتوي', lowAt: 0 })
  const fields = fieldsOf(style, coarse)
  expect(fields).toMatchObject({ sizes: 'S M', colours: 'أزرق فاتح، بني', price: '12.3', lowAt: '0' })
  const { name, sizes, colours, season, lowAt } = style
  expect(inputOf(fields, coarse)).toEqual({ name, sizes, colours, season, lowAt, price: 12_345, cost: 6_789 })
})

it('shows the usual level only for a new style', () => {
  expect(typed.lowAt).toBe('1')
  expect(inputOf(fieldsOf(aStyle(), setting), setting).lowAt).toBeUndefined()
})

it('keeps a cost that is finer than a thousandth', () => {
  const first = aProduct({ costPrice: 8.333 })
  const fields = fieldsOf(aStyle(), { ...setting, first })
  expect(fields.cost).toBe('0.008333')
  expect(inputOf({ ...fields, cost: '0.0125' }, { ...setting, first }).cost).toBe(12.5)
})

it('leaves out the cost that a user may not see, and a level that was cleared', () => {
  const input = inputOf({ ...typed, cost: '50', lowAt: ' ' }, { ...setting, seeCost: false })
  // The key itself must be missing; `toEqual` would let an undefined cost pass.
  expect(input).not.toHaveProperty('cost')
  expect(input.lowAt).toBeUndefined()
})

it('tells what becomes of the goods whose size or colour is typed anew', () => {
  const notes = (style: Partial<ProductStyle>, change: Partial<StyleFields>) => {
    const opened = aStyle({ sizes: ['S'], ...style })
    return renamingNotes(opened, { ...fieldsOf(opened, setting), ...change })
  }
  expect(notes({}, { sizes: 'S M' })).toEqual([])
  // Only the corrected colour gets a note, as the other keeps its name. The dots in the patterns
  // stand for the marks that `isolate` puts around a name.
  expect(notes({ colours: ['أرزق', 'بيج'] }, { colours: 'أزرق، بيج' })).toMatchObject([
    expect.stringMatching(/^اللون .أرزق. يصبح .أزرق.، ببضاعته/),
  ])
  expect(notes({}, { colours: 'أزرق، بيج' })).toMatchObject([
    expect.stringMatching(/^البضاعة الموجودة يصبح لونها .أزرق.\./),
  ])
  expect(notes({ colours: ['أزرق'] }, { colours: '' })).toEqual(['البضاعة الموجودة تبقى بلا لون.'])
})

// `forNone` lists only what should be true. "S L" renames M and adds no cell, so a new price has
// nowhere to go; "S M L" adds one that takes it.
it.each([
  { what: 'nothing', change: {}, forNone: {} },
  { what: 'a price', change: { price: '95' }, forNone: { price: true } },
  { what: 'a price for all', change: { price: '95', priceAll: true }, forNone: {} },
  { what: 'a cost', change: { cost: '55' }, forNone: { cost: true } },
  {
    what: 'a price beside a size put right',
    change: { price: '95', sizes: 'S L' },
    forNone: { price: true },
  },
  {
    what: 'a price and a cost for a new size',
    change: { price: '95', cost: '55', sizes: 'S M L' },
    forNone: {},
  },
])('knows whether $what was typed for sizes that are not there', ({ change, forNone }) => {
  const sizes = ['S', 'M']
  const opened = aStyle({ sizes, variants: sizes.map((size) => ({ productId: size, size })) })
  // The form shows less of them.
  const shown = { ...setting, decimals: 0, first: aProduct({ salePrice: 85_250, costPrice: 50_125.5 }) }
  // Without decimals the text of the price loses the 250 of 85,250, so the first row also shows
  // that an untouched price isn't taken for a new one.
  const fields = { ...fieldsOf(opened, shown), ...change }
  expect(typedForNone(opened, fields, shown)).toEqual({ price: false, cost: false, ...forNone })
})

// A price needs a digit, which "0" has and " . " lacks. The range from 30 to 50 makes 21 sizes,
// one too many.
it.each([
  { problem: null, change: {} },
  { problem: null, change: { price: '0' } },
  { problem: 'اكتب سعر البيع.', change: { price: ' . ' } },
  { problem: 'أضف مقاسًا أو لونًا واحدًا على الأقل.', change: { sizes: '' } },
  { problem: 'الحد الأقصى 20 مقاسًا للصنف الواحد.', change: { sizes: '30 إلى 50' } },
])('says $problem of $change', ({ problem, change }) => {
  expect(fieldsProblem({ ...typed, ...change })).toBe(problem)
})
