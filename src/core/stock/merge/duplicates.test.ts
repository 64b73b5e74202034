/*
 * Checks which products count as one thing entered twice. `nameKey` decides when two spellings are
 * the same name, and `duplicateGroups` builds on it and on trimmed barcodes to list the groups
 * with their order and members.
 */
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { duplicateGroups, nameKey } from './duplicates'

// Marks are dropped at the end of a name only: the plus in 2+1 has to stay, or it would read as
// 21.
it.each([
  { one: 'أرز مصري', other: 'ارز  مصرى.', isSame: true },
  { one: 'شاي (', other: 'شاي — ', isSame: true },
  { one: 'بلاط ٦٠×٦٠', other: 'بلاط 60*60', isSame: true },
  { one: 'شاي 5*', other: 'شاي 5', isSame: true },
  { one: 'شاي 2+1', other: 'شاي 21', isSame: false },
  { one: 'شاي، أخضر', other: 'شاي أخضر', isSame: false },
])('takes "$one" and "$other" for one name: $isSame', ({ one, other, isSame }) => {
  expect(nameKey(one) === nameKey(other)).toBe(isSame)
})

const tea = { name: 'شاي', barcode: '1' }
const soap = { name: 'صابون', barcode: undefined }

it('shows each set of duplicates once, the largest first, and proposes the most used to stay', () => {
  const catalog = [
    aProduct({ ...soap, id: 'soap' }),
    aProduct({ ...soap, id: 'soap.', name: 'صابون.', lastUsedAt: '2024-06-01T08:00:00.000Z' }),
    aProduct({ ...tea, id: 'tea' }),
    aProduct({ ...tea, id: 'tea again', barcode: ' 1 ', usageCount: 3 }),
    aProduct({ id: 'other', name: 'قهوة', barcode: '  ' }),
  ]
  // Usage decides first, 3 against none. The name group of the same two is left out, as this one
  // shows both.
  const byBarcode = { key: 'barcode:1', by: 'barcode', ids: ['tea again', 'tea'] }
  expect(duplicateGroups(catalog)).toEqual([
    byBarcode,
    { key: 'name:صابون', by: 'name', ids: ['soap.', 'soap'] },
  ])

  // A third one of that name has no barcode, so the group by barcode does not show it.
  const third = aProduct({ id: 'loose tea', name: 'شاي' })
  expect(duplicateGroups([...catalog.slice(2), third])).toEqual([
    { key: 'name:شاي', by: 'name', ids: ['tea again', 'loose tea', 'tea'] },
    byBarcode,
  ])
})

it('takes a drink for no double of what it is made of, unless one of the two is there twice', () => {
  const milk = (id: string, fields = {}) => aProduct({ id, name: 'حليب', ...fields })
  // The glass uses the carton, so these two alone are no doubles; a second carton makes a pair
  // that is.
  const pair = [milk('carton'), milk('glass', { recipe: aRecipe({ carton: 0.2 }) })]
  expect(duplicateGroups(pair)).toEqual([])
  expect(duplicateGroups([...pair, milk('carton again')])).toHaveLength(1)
})
