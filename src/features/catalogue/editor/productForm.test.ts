/*
 * Lays typed edits over the form that `formOf` builds from a stored product and checks what
 * `inputToSave` would write. Both sides of its comparison go through the same texts, so a field
 * counts as changed when its parsed value differs from that of an untouched form. The helper
 * `saved` gives form and comparison the same product, with every field offered unless a test
 * switches one off. Three decimals apply throughout: a typed 1.5 is stored as 1_500.
 */
import { aProduct } from '@/core/stock/testing/fixtures'
import { formOf, inputToSave, type OfferedFields, type ProductEdits } from './productForm'

const ALL: OfferedFields = {
  cost: true,
  wholesale: true,
  expiry: true,
  packs: true,
  otherNames: true,
  serials: true,
  supplier: true,
}

const rice = aProduct({
  stock: 10,
  unit: 'كيس',
  costPrice: 2_000.4,
  wholesalePrice: 2_500,
  packs: [{ unit: 'كرتونة', per: 12 }],
  altNames: ['بسمتي'],
  warrantyMonths: 6,
  supplierId: 'supplier',
  lowStockAt: 3,
})

const saved = (edits: ProductEdits, offered: Partial<OfferedFields> = {}, product = rice) =>
  inputToSave({ ...formOf(product, 3), ...edits }, product, { offered: { ...ALL, ...offered }, decimals: 3 })

it('writes of a stored product only what was changed, and leaves its stock alone', () => {
  expect(saved({ name: 'أرز مصري' })).toEqual({ name: 'أرز مصري' })
  // Form and comparison both start from this newer product, so 7 and 9_000 stand on both sides and
  // drop out. The name is written even when unchanged.
  const soldMeanwhile = { ...rice, stock: 7, salePrice: 9_000 }
  expect(saved({ code: '12' }, {}, soldMeanwhile)).toEqual({ name: 'أرز', code: '12' })
})

it('claims no empty shelf for goods that are followed for the first time', () => {
  const mint = aProduct({ trackStock: false, stock: 0 })
  // An untracked product with nothing in stock opens with an empty quantity, and a blank quantity
  // adds no `stock` key.
  expect(saved({ trackStock: true }, {}, mint)).toEqual({ name: mint.name, trackStock: true })
})

it.each<{ why: string; edits: ProductEdits; input: object }>([
  { why: 'a counted shelf', edits: { stock: '٧' }, input: { stock: 7 } },
  { why: 'an emptied quantity is no zero', edits: { stock: '' }, input: {} },
  {
    why: 'a quantity typed before tracking was switched off',
    edits: { stock: '7', trackStock: false },
    input: { trackStock: false },
  },
  { why: 'an emptied level', edits: { lowStockAt: '' }, input: { lowStockAt: undefined } },
  { why: 'an emptied wholesale price', edits: { wholesalePrice: ' ' }, input: { wholesalePrice: undefined } },
  {
    why: 'names between both commas',
    edits: { altNames: 'بسمتي، هندي, طويل،' },
    input: { altNames: ['بسمتي', 'هندي', 'طويل'] },
  },
  { why: 'a rounded warranty', edits: { warrantyMonths: '12.6' }, input: { warrantyMonths: 13 } },
  { why: 'the cost of a gram', edits: { costPrice: '0.0185' }, input: { costPrice: 18.5 } },
  { why: 'no packs', edits: { packs: [] }, input: { packs: [] } },
])('reads $why', ({ edits, input }) => {
  const { name, ...changes } = saved(edits)
  expect(name).toBe('أرز')
  // Strict equality tells a missing key from one that holds undefined: an emptied level must be
  // written as undefined, an emptied quantity must not appear.
  expect(changes).toStrictEqual(input)
})

it('keeps a name whole that holds a comma of its own, until it is typed over', () => {
  const altNames = ['كبير', 'شاي أخضر، كبير', 'حليب 1,5 لتر']
  const namesTyped = (text: string) => saved({ altNames: text }, {}, { ...rice, altNames }).altNames
  const shown = formOf({ ...rice, altNames }, 3).altNames
  expect(namesTyped(`جديد، ${shown}، آخر`)).toEqual(['جديد', ...altNames, 'آخر'])
  expect(namesTyped(shown.replace('كبير، ', ''))).toEqual(altNames.slice(1))
  // The typed-over name no longer matches its stored pieces, so it falls apart at its comma, while
  // the milk is joined again from "حليب 1" and "5 لتر".
  expect(namesTyped(shown.replace('أخضر', 'أحمر'))).toEqual(['كبير', 'شاي أحمر', 'كبير', 'حليب 1,5 لتر'])
})

it('takes a typed 0 for the cost of what is not counted, and an empty field for none', () => {
  const copies = aProduct({ trackStock: false, costPrice: 0 })
  expect(saved({ costPrice: '0' }, {}, copies)).toMatchObject({ costsNothing: true })
  expect(saved({ costPrice: '' }, {}, { ...copies, costsNothing: true })).toHaveProperty(
    'costsNothing',
    undefined,
  )
  expect(saved({ code: '1' }, {}, { ...copies, costsNothing: true })).not.toHaveProperty('costsNothing')
  // Rice is tracked, so a typed 0 gives undefined, as in the untouched form.
  expect(saved({ costPrice: '0' })).not.toHaveProperty('costsNothing')
})

it('names nothing that was not offered', () => {
  const nothing = Object.fromEntries(Object.keys(ALL).map((field) => [field, false])) as OfferedFields
  const form = { ...formOf(undefined, 3), name: 'شاي', salePrice: '1.5', trackStock: true, stock: '5' }
  // Without a stored product the whole input comes back. `toEqual` passes over keys that are
  // undefined, such as the empty low-stock level.
  expect(inputToSave(form, undefined, { offered: nothing, decimals: 3 })).toEqual({
    name: 'شاي',
    unit: '',
    salePrice: 1_500,
    trackStock: true,
    stock: 5,
    barcode: '',
    code: '',
    note: '',
  })
})
