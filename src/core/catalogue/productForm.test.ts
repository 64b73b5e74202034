import { aProduct } from '@/core/stock/testing/fixtures'
import { packRows, packsInput, productExtras, productExtrasInput } from './productForm'

it('takes packs into the form and back', () => {
  const packs = [
    { unit: 'كرتونة', per: 12, price: 34_500, barcode: '622' },
    { unit: 'علبة', per: 2.5 },
    { unit: 'حبة', per: 1 / 49 },
  ]
  const rows = packRows(aProduct({ packs }), 3)
  expect(rows).toEqual([
    { key: 'p0', unit: 'كرتونة', per: '12', price: '34.5', barcode: '622' },
    { key: 'p1', unit: 'علبة', per: '2.5', price: '', barcode: '' },
    { key: 'p2', unit: 'حبة', per: '49', isPart: true, price: '', barcode: '' },
  ])
  expect(packsInput(rows, 3)).toEqual(packs)
})

it('drops a pack without a name, and one of a single unit', () => {
  const row = { key: 'a', unit: ' علبة ', per: '٦', price: '0', barcode: ' ' }
  const rows = [row, { ...row, unit: ' ' }, { ...row, per: '1' }, { ...row, per: '' }]
  expect(packsInput(rows, 3)).toStrictEqual([{ unit: 'علبة', per: 6 }])
})

it('clears an emptied category, and leaves the supplier to those who may deal with him', () => {
  const form = { ...productExtras(aProduct({ supplierId: 's', categoryId: 'c' })), categoryId: '' }
  expect(productExtrasInput(form, { supplier: false })).toStrictEqual({
    barcode: '',
    code: '',
    note: '',
    categoryId: undefined,
  })
  expect(productExtrasInput(form, { supplier: true })).toMatchObject({ supplierId: 's' })
})
