import { aProduct } from '@/core/stock/testing/fixtures'
import { meantProduct } from './ingredientPicks'

const tea = aProduct({ id: 'tea', name: 'شاي ' })
const green = aProduct({ id: 'green', name: 'شاي أخضر', barcode: '629' })

it.each([
  { what: 'the exact name', typed: 'شاي', found: [green, tea], used: '', id: 'tea' },
  { what: 'the barcode', typed: '629', found: [tea, green], used: '', id: 'green' },
  { what: 'the only result', typed: 'أخ', found: [green], used: '', id: 'green' },
  { what: 'nothing of several', typed: 'شا', found: [tea, green], used: '', id: undefined },
  { what: 'nothing that another row uses', typed: 'شاي', found: [tea], used: 'tea', id: undefined },
])('the search key means $what', ({ typed, found, used, id }) => {
  expect(meantProduct(typed, found, new Set([used]))?.id).toBe(id)
})
