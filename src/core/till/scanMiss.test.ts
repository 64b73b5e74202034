/*
 * Checks the wording for a code that names nothing, and the link that starts a new product from
 * it.
 */
import { newProductHref, SCAN_NOT_FOUND, scanMiss } from './scanMiss'

// An absent `typed` marks a camera read, which counts as a barcode however short.
it.each([
  { what: 'a camera read', code: 'AB', typed: undefined, title: `${SCAN_NOT_FOUND}: AB`, offerAdd: true },
  { what: 'six digits', code: '123456', typed: '١٢٣٤٥٦', title: `${SCAN_NOT_FOUND}: 123456`, offerAdd: true },
  { what: 'five digits', code: '12345', typed: '12345', title: 'لا يوجد صنف باسم «12345»', offerAdd: false },
])('words $what, and offers to add what is a barcode', ({ code, typed, title, offerAdd }) => {
  expect(scanMiss(code, { typed, canAdd: true })).toMatchObject({ title, offerAdd })
  expect(scanMiss(code, { typed, canAdd: false }).offerAdd).toBe(false)
})

// Encoding keeps "&x=1" inside the barcode instead of starting another parameter.
it('writes the code into the address of the new product', () => {
  expect(newProductHref(' ١٢ ٣&x=1 ')).toBe('/product?barcode=12%203%26x%3D1')
})
