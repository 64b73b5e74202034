/*
 * Checks the way from a stored product to the text fields of its form and back, where rounded
 * texts must not alter stored figures.
 */
import { aProduct } from '@/core/stock/testing/fixtures'
import { packRows, packsInput, productExtras, productExtrasInput } from './productForm'

it('takes packs into the form and back, and what is typed over one in its place', () => {
  const packs = [
    { unit: 'كرتونة', per: 12, price: 34_505, barcode: '622' },
    { unit: 'علبة', per: 2.5 },
    { unit: 'حبة', per: 1 / 49 },
    { unit: 'صينية', per: 0.375 },
  ]
  const rows = packRows(aProduct({ packs }), 2)
  expect(rows.map(({ per, price }) => [per, price])).toEqual([
    ['12', '34.51'],
    ['2.5', ''],
    ['49', ''],
    ['2.666667', ''],
  ])
  // The text 2.666667 would come back as slightly less than 0.375, and 34.51 as 34,510. Untouched
  // texts therefore yield the stored size and price.
  expect(packsInput(rows, 2)).toEqual(packs)
  const typed = rows.map((row) => ({ ...row, per: '24', price: '7' }))
  // The stored pack, not the typed text, decides what is a part, so 24 typed over the last two
  // means 1 / 24.
  expect(packsInput(typed, 2)).toMatchObject([24, 24, 1 / 24, 1 / 24].map((per) => ({ per, price: 7_000 })))
})

it('drops a pack without a name, and one of a single unit', () => {
  const row = { key: 'a', unit: ' علبة ', per: '٦', price: '0', barcode: ' ' }
  const rows = [row, { ...row, unit: ' ' }, { ...row, per: '1' }, { ...row, per: '' }]
  expect(packsInput(rows, 3)).toStrictEqual([{ unit: 'علبة', per: 6 }])
})

it('clears an emptied category, and leaves the supplier to those who may deal with him', () => {
  const form = { ...productExtras(aProduct({ supplierId: 's', categoryId: 'c' })), categoryId: '' }
  // Strict equality tells a key set to undefined, which clears the category, from the supplier's
  // key, which must be absent.
  expect(productExtrasInput(form, { supplier: false })).toStrictEqual({
    barcode: '',
    code: '',
    note: '',
    categoryId: undefined,
  })
  expect(productExtrasInput(form, { supplier: true })).toMatchObject({ supplierId: 's' })
})
