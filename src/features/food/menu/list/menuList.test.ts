/*
 * Checks which products the menu lists, under which heads, and what it says of a dish and of a
 * group. The helpers fill a small set of books, so that each case names just what matters to it.
 * `read` flattens the list to heads and ids, which makes the order visible, and `dishOf` takes the
 * first dish.
 */
import type { Category } from '@/core/expenses/category'
import { aMenuEntry, aModifierGroup, aModifierOption, aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { groupHint, type MenuBooks, menuItems } from './menuList'

const today = '2024-05-07'

const drinks: Category = { id: 'drinks', name: 'مشروبات', kind: 'product' }

/**
 * There is one station by default, and with one alone a dish does not name its station.
 */
const books = (fields: Partial<MenuBooks>): MenuBooks => ({
  products: [],
  menu: [],
  groups: [],
  categories: [drinks],
  stations: [{ id: 'main', name: 'المطبخ', categoryIds: [] }],
  today,
  ...fields,
})

const read = (fields: Partial<MenuBooks>, query = '') =>
  menuItems(books(fields), query).map((item) =>
    item.kind === 'category' ? `# ${item.name}` : item.dish.product.id,
  )

const dishOf = (fields: Partial<MenuBooks>) =>
  menuItems(books(fields), '').flatMap((item) => (item.kind === 'dish' ? item.dish : []))[0]

it('lists what is for sale under its category, and no size of another dish', () => {
  // Soup has a category that is not in the books and falls to the last head. Flour has no price,
  // no entry and no recipe, so it is not for sale. Of the two with a recipe and no price, only the
  // one without tracked stock is listed. The set has no price either, but its menu entry is
  // enough.
  const products = [
    aProduct({ id: 'soup', name: 'شوربة', categoryId: 'deleted' }),
    aProduct({ id: 'tea', name: 'شاي', categoryId: 'drinks' }),
    aProduct({ id: 'large', name: 'شاي كبير', categoryId: 'drinks' }),
    aProduct({ id: 'flour', salePrice: 0 }),
    aProduct({ id: 'baked', salePrice: 0, recipe: aRecipe({ flour: 1 }) }),
    aProduct({ id: 'free', salePrice: 0, trackStock: false, recipe: aRecipe({ flour: 1 }) }),
    aProduct({ id: 'set', salePrice: 0 }),
  ]
  // Tea is among its own sizes and is still listed; only the other size loses its row.
  const sizes = ['tea', 'large'].map((productId) => ({ label: productId, productId }))
  const menu = [aMenuEntry({ id: 'tea', sizes }), aMenuEntry({ id: 'set' })]
  expect(read({ products, menu })).toEqual(['# مشروبات', 'tea', '# بدون تصنيف', 'soup', 'free', 'set'])
  // The name of the large tea matches as well, but sizes are taken out before the search.
  expect(read({ products, menu }, 'شاي')).toEqual(['# مشروبات', 'tea'])
})

it('tells of a dish its sizes, its groups, its station and the lowest price', () => {
  // The dish itself costs 8000, so the 4000 expected below can come only from its second size.
  const products = [8_000, 4_000, 6_000].map((salePrice, at) => aProduct({ id: `p${at}`, salePrice }))
  const entry = aMenuEntry({
    id: 'p0',
    sizes: products.map(({ id }) => ({ label: id, productId: id })),
    groups: ['sauce', 'deleted'],
    station: 'grill',
    soldOutOn: today,
  })
  const groups = [aModifierGroup({ id: 'sauce', name: 'الصوص' })]
  const grill = { id: 'grill', name: 'الشواية', categoryIds: [] }
  const kitchen = { products, menu: [entry], groups }
  expect(dishOf({ ...kitchen, stations: [...books({}).stations, grill] })).toMatchObject({
    facts: 'p0، p1، p2 · الصوص · الشواية',
    price: 4_000,
    isLowest: true,
    isSoldOut: true,
  })
  // The entry still names the grill, but as the only station it is not told. A day later the dish
  // is no longer sold out.
  expect(dishOf({ ...kitchen, stations: [grill], today: '2024-05-08' })).toMatchObject({
    facts: 'p0، p1، p2 · الصوص',
    isSoldOut: false,
  })
})

// The rows cover the forms of the Arabic count: one, two, a few such as 5, and more such as 12. A
// max of 0 adds no word about a limit.
it.each([
  { min: 1, max: 1, options: 1, dishes: 2, hint: 'مطلوب، واحد فقط · اختيار واحد · في صنفين' },
  { min: 0, max: 0, options: 5, dishes: 0, hint: 'اختياري · 5 اختيارات · غير مربوطة بأي صنف' },
  { min: 0, max: 3, options: 12, dishes: 5, hint: 'اختياري، حتى 3 · 12 اختيارًا · في 5 أصناف' },
])('says of a group "$hint"', ({ min, max, options, dishes, hint }) => {
  const group = aModifierGroup({
    min,
    max,
    options: Array.from({ length: options }, () => aModifierOption()),
  })
  const menu = Array.from({ length: dishes }, (_, at) => aMenuEntry({ id: `dish ${at}`, groups: [group.id] }))
  // The extra entry is not linked to the group and must not raise the count.
  expect(groupHint(group, [...menu, aMenuEntry({ id: 'other' })])).toBe(hint)
})
