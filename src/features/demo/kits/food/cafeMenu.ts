/** What a café has on its shelves and on its menu. Costs and prices are in dinars. */
import type { ModifierGroup } from '@/core/catalogue/menu'
import type { RecordId } from '@/core/records/record'
import { d } from '@/features/demo/toolbox/amounts'

/**
 * Holds the café's fixed data as plain tables, with no state and no calls into a kit. Ingredients
 * are what is bought, dishes say how much of each ingredient one serving uses, and the menu adds
 * sizes and extras to some dishes. The order list is unrolled from counts into 37 entries, so the
 * small cappuccino fills 6 of them. Everything is joined by id, and so an id changed in one table
 * has to change in the others.
 */
type Ingredient = readonly [id: RecordId, name: string, unit: string, cost: number]

/**
 * Amounts are for one serving, in the unit of the ingredient. A small cappuccino costs 0.54 for
 * coffee, 0.675 for milk, 0.15 for the cup and 0.03 for sugar, about 1.4 in total against a price
 * of 5.
 */
type Dish = readonly [
  id: RecordId,
  name: string,
  price: number,
  categoryId: RecordId,
  uses: readonly (readonly [productId: RecordId, qty: number])[],
]

/**
 * The cost is for one unit as named, so cheese is priced by the slice and tuna by the can. Half a
 * can in a wrap is thus 2 dinars.
 */
export const CAFE_INGREDIENTS: readonly Ingredient[] = [
  ['coffee', 'بن', 'كيلو', 60],
  ['milk', 'حليب', 'لتر', 4.5],
  ['sugar', 'سكر', 'كيلو', 3],
  ['tea', 'شاهي', 'كيلو', 25],
  ['cup-s', 'كوب ورق صغير', 'حبة', 0.15],
  ['cup-l', 'كوب ورق كبير', 'حبة', 0.2],
  ['orange', 'برتقال', 'كيلو', 4],
  ['banana', 'موز', 'كيلو', 6],
  ['strawberry', 'فراولة', 'كيلو', 12],
  ['bread', 'خبز صاج', 'حبة', 0.5],
  ['chicken', 'دجاج', 'كيلو', 22],
  ['cheese', 'جبن شرائح', 'شريحة', 0.3],
  ['tuna', 'تونة', 'علبة', 4],
  ['egg', 'بيض', 'حبة', 0.5],
  ['oil', 'زيت', 'لتر', 8],
  ['chocolate', 'شوكولاتة', 'كيلو', 30],
  ['cream', 'كريمة', 'لتر', 14],
  ['ice', 'ثلج', 'كيس', 2],
  ['water', 'مياه 0.5', 'حبة', 0.5],
  ['cola', 'كولا علبة', 'حبة', 1.2],
]

// biome-ignore format: one dish to a line
export const CAFE_DISHES: readonly Dish[] = [
  ['esp', 'إسبريسو', 3, 'hot', [['coffee', 0.009], ['cup-s', 1], ['sugar', 0.01]]],
  ['cap-s', 'كابتشينو صغير', 5, 'hot', [['coffee', 0.009], ['milk', 0.15], ['cup-s', 1], ['sugar', 0.01]]],
  ['cap-l', 'كابتشينو كبير', 7, 'hot', [['coffee', 0.018], ['milk', 0.25], ['cup-l', 1], ['sugar', 0.015]]],
  ['latte', 'لاتيه', 6, 'hot', [['coffee', 0.009], ['milk', 0.25], ['cup-l', 1]]],
  ['macchiato', 'ماكياتو', 4, 'hot', [['coffee', 0.009], ['milk', 0.05], ['cup-s', 1]]],
  ['tea-cup', 'شاهي', 1.5, 'hot', [['tea', 0.005], ['sugar', 0.02], ['cup-s', 1]]],
  ['hot-choc', 'شوكولاتة ساخنة', 6, 'hot', [['chocolate', 0.03], ['milk', 0.25], ['cup-l', 1]]],
  ['oj', 'عصير برتقال', 6, 'juice', [['orange', 0.6], ['ice', 0.05], ['cup-l', 1]]],
  ['banana-milk', 'موز بالحليب', 7, 'juice', [['banana', 0.25], ['milk', 0.25], ['sugar', 0.02], ['cup-l', 1]]],
  ['straw', 'عصير فراولة', 8, 'juice', [['strawberry', 0.25], ['sugar', 0.02], ['ice', 0.05], ['cup-l', 1]]],
  ['iced-latte', 'لاتيه بارد', 7, 'juice', [['coffee', 0.009], ['milk', 0.2], ['ice', 0.08], ['cup-l', 1]]],
  ['chick-wrap', 'ساندويتش دجاج', 9, 'food', [['bread', 1], ['chicken', 0.12], ['cheese', 1], ['oil', 0.01]]],
  ['tuna-wrap', 'ساندويتش تونة', 7, 'food', [['bread', 1], ['tuna', 0.5], ['cheese', 1]]],
  ['egg-wrap', 'ساندويتش بيض', 5, 'food', [['bread', 1], ['egg', 2], ['cheese', 1], ['oil', 0.01]]],
  ['croissant', 'كرواسون جبن', 4, 'food', [['cheese', 2], ['oil', 0.005]]],
  ['cake', 'كيكة شوكولاتة', 6, 'sweet', [['chocolate', 0.04], ['cream', 0.05], ['egg', 1]]],
]

/**
 * The kitchen stations refer to these ids. No dish in the table above is in the canned drinks; the
 * café's setup adds water and cola there itself. The kind matters as well: finishedBooks replaces
 * the base ledger's product categories with these.
 */
export const CAFE_CATEGORIES = [
  { id: 'hot', name: 'مشروبات ساخنة', kind: 'product' },
  { id: 'juice', name: 'عصائر وبارد', kind: 'product' },
  { id: 'cold', name: 'مشروبات معلبة', kind: 'product' },
  { id: 'food', name: 'ساندويتشات', kind: 'product' },
  { id: 'sweet', name: 'حلويات', kind: 'product' },
] as const

/**
 * With a minimum of 0 a guest may take none. The extra shot uses 0.009 kilo of coffee, as much as
 * a whole espresso, so it draws on stock as well as adding to the price. Leaving out the sugar
 * names the ingredient to omit and changes no price.
 */
export const CAFE_EXTRAS: ModifierGroup = {
  id: 'g-extra',
  name: 'الإضافات',
  min: 0,
  max: 3,
  options: [
    { id: 'o-shot', label: 'شوت إضافي', price: d(1.5), productId: 'coffee', qty: 0.009 },
    { id: 'o-nosugar', label: 'بدون سكر', price: 0, omit: 'sugar' },
    { id: 'o-hot', label: 'حار جدًا', price: 0 },
  ],
}

/**
 * Both cappuccino sizes sit under the small one's entry, so the large one has none of its own. The
 * extras are offered on these three entries, and the other dishes need no entry to be sold.
 */
export const CAFE_MENU = [
  {
    id: 'cap-s',
    sizes: [
      { label: 'صغير', productId: 'cap-s' },
      { label: 'كبير', productId: 'cap-l' },
    ],
    groups: [CAFE_EXTRAS.id],
  },
  { id: 'esp', groups: [CAFE_EXTRAS.id] },
  { id: 'latte', groups: [CAFE_EXTRAS.id] },
] as const

/** Each as often as it is asked for, so that a random entry is a likely order. */
export const CAFE_ORDERS: readonly RecordId[] = Object.entries({
  'cap-s': 6,
  esp: 4,
  'tea-cup': 4,
  'cap-l': 3,
  latte: 3,
  macchiato: 1,
  'hot-choc': 1,
  oj: 2,
  'banana-milk': 1,
  straw: 1,
  'iced-latte': 2,
  'chick-wrap': 2,
  'tuna-wrap': 1,
  'egg-wrap': 1,
  croissant: 2,
  cake: 1,
  'water-sale': 1,
  'cola-sale': 1,
}).flatMap(([id, times]) => Array.from({ length: times }, () => id))
