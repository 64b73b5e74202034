/** The menu of the demo restaurant, with its ingredients, stations and zones. Costs and prices are in dinars. */
import type { MenuEntry, ModifierGroup } from '@/core/catalogue/menu'
import type { ChoiceOption } from '@/core/food/dishChoice'
import type { KitchenStation } from '@/core/settings/areaSettings'
import { d } from '@/features/demo/toolbox/amounts'
import type { Dish } from './foodHistory'
import type { Ingredient } from './weeklyBuying'

// biome-ignore format: one ingredient to a line
export const INGREDIENTS: readonly Ingredient[] = [
  { id: 'i-lamb', name: 'لحم ضأن', unit: 'كيلو', cost: 52, supplierId: 's-meat', step: 5, lowAt: 6 },
  { id: 'i-mince', name: 'لحم مفروم', unit: 'كيلو', cost: 42, supplierId: 's-meat', step: 5, lowAt: 5, runsOut: true },
  { id: 'i-chicken', name: 'دجاج', unit: 'كيلو', cost: 16, supplierId: 's-meat', step: 10, lowAt: 10 },
  { id: 'i-tomato', name: 'طماطم', unit: 'كيلو', cost: 3.5, supplierId: 's-market', step: 10, lowAt: 6 },
  { id: 'i-onion', name: 'بصل', unit: 'كيلو', cost: 2.5, supplierId: 's-market', step: 10, lowAt: 5 },
  { id: 'i-potato', name: 'بطاطا', unit: 'كيلو', cost: 3, supplierId: 's-market', step: 20, lowAt: 15 },
  { id: 'i-greens', name: 'خيار وخس وفلفل', unit: 'كيلو', cost: 5, supplierId: 's-market', step: 5, lowAt: 4, runsOut: true },
  { id: 'i-couscous', name: 'كسكسي', unit: 'كيلو', cost: 5.5, supplierId: 's-dry', step: 10, lowAt: 5 },
  { id: 'i-barley', name: 'دقيق شعير', unit: 'كيلو', cost: 4, supplierId: 's-dry', step: 10, lowAt: 4 },
  { id: 'i-pasta', name: 'مكرونة', unit: 'كيلو', cost: 4.5, supplierId: 's-dry', step: 10, lowAt: 5 },
  { id: 'i-rice', name: 'أرز', unit: 'كيلو', cost: 6, supplierId: 's-dry', step: 25, lowAt: 8 },
  { id: 'i-paste', name: 'معجون طماطم', unit: 'كيلو', cost: 9, supplierId: 's-dry', step: 6, lowAt: 3 },
  { id: 'i-spice', name: 'بهارات ليبية', unit: 'كيلو', cost: 38, supplierId: 's-dry', step: 1, lowAt: 0.5 },
  { id: 'i-oil', name: 'زيت قلي', unit: 'لتر', cost: 8, supplierId: 's-dry', step: 18, lowAt: 9 },
  { id: 'i-tea', name: 'شاهي', unit: 'كيلو', cost: 26, supplierId: 's-dry', step: 1, lowAt: 0.5 },
  { id: 'i-sugar', name: 'سكر', unit: 'كيلو', cost: 3.2, supplierId: 's-dry', step: 10, lowAt: 3 },
  { id: 'i-wrap', name: 'خبز شاورما', unit: 'حبة', cost: 0.4, supplierId: 's-bread', step: 50, lowAt: 60 },
  { id: 'i-bun', name: 'خبز برغر', unit: 'حبة', cost: 0.6, supplierId: 's-bread', step: 24, lowAt: 30 },
  { id: 'i-cheese', name: 'جبن شرائح', unit: 'شريحة', cost: 0.5, supplierId: 's-drinks', step: 84, lowAt: 60 },
  { id: 'i-soda', name: 'علب مشروب غازي', unit: 'حبة', cost: 1.3, supplierId: 's-drinks', step: 24, lowAt: 48 },
  { id: 'i-water', name: 'قوارير ماء 0.5', unit: 'حبة', cost: 0.45, supplierId: 's-drinks', step: 24, lowAt: 48 },
  { id: 'i-box', name: 'علب تغليف', unit: 'حبة', cost: 0.35, supplierId: 's-drinks', step: 100, lowAt: 80 },
]

// biome-ignore format: one dish to a line
export const DISHES: readonly Dish[] = [
  { id: 'r-shawarma', name: 'شاورما دجاج', price: 9, categoryId: 'g-sand', asked: 9, uses: { 'i-wrap': 1, 'i-chicken': 0.15, 'i-greens': 0.03, 'i-oil': 0.01 } },
  { id: 'r-shawarma-l', name: 'شاورما دجاج كبير', price: 13, categoryId: 'g-sand', asked: 4, uses: { 'i-wrap': 1, 'i-chicken': 0.24, 'i-greens': 0.05, 'i-oil': 0.015 } },
  { id: 'r-burger', name: 'برغر لحم', price: 15, categoryId: 'g-sand', asked: 5, uses: { 'i-bun': 1, 'i-mince': 0.14, 'i-cheese': 1, 'i-tomato': 0.03, 'i-onion': 0.02 } },
  { id: 'r-kefta', name: 'ساندويتش كفتة', price: 12, categoryId: 'g-sand', asked: 3, uses: { 'i-wrap': 1, 'i-mince': 0.12, 'i-onion': 0.02, 'i-spice': 0.002 } },
  { id: 'r-mixed', name: 'مشكّل مشويات', price: 48, categoryId: 'g-grill', asked: 2, uses: { 'i-lamb': 0.25, 'i-chicken': 0.3, 'i-mince': 0.15, 'i-wrap': 2, 'i-greens': 0.1 } },
  { id: 'r-chicken', name: 'نصف دجاجة مشوية', price: 20, categoryId: 'g-grill', asked: 5, uses: { 'i-chicken': 0.6, 'i-rice': 0.15, 'i-spice': 0.004 } },
  { id: 'r-chops', name: 'ريش ضأن', price: 42, categoryId: 'g-grill', asked: 1, uses: { 'i-lamb': 0.4, 'i-wrap': 1, 'i-greens': 0.05 } },
  { id: 'r-couscous', name: 'كسكسي باللحم', price: 26, categoryId: 'g-main', asked: 4, uses: { 'i-couscous': 0.2, 'i-lamb': 0.2, 'i-onion': 0.15, 'i-potato': 0.1, 'i-paste': 0.03, 'i-spice': 0.004 } },
  { id: 'r-bazin', name: 'بازين باللحم', price: 28, categoryId: 'g-main', asked: 2, uses: { 'i-barley': 0.3, 'i-lamb': 0.2, 'i-potato': 0.15, 'i-paste': 0.05, 'i-spice': 0.005 } },
  { id: 'r-mbakbaka', name: 'مبكبكة بالدجاج', price: 17, categoryId: 'g-main', asked: 3, uses: { 'i-pasta': 0.2, 'i-chicken': 0.25, 'i-paste': 0.05, 'i-onion': 0.05, 'i-spice': 0.005 } },
  { id: 'r-soup', name: 'شوربة ليبية', price: 7, categoryId: 'g-side', asked: 3, uses: { 'i-lamb': 0.04, 'i-paste': 0.02, 'i-onion': 0.03, 'i-pasta': 0.02, 'i-spice': 0.002 } },
  { id: 'r-fries', name: 'بطاطا مقلية', price: 5, categoryId: 'g-side', asked: 6, uses: { 'i-potato': 0.3, 'i-oil': 0.04 } },
  { id: 'r-salad', name: 'سلطة عربية', price: 5, categoryId: 'g-side', asked: 3, uses: { 'i-greens': 0.15, 'i-tomato': 0.12, 'i-onion': 0.02 } },
  { id: 'r-soda', name: 'مشروب غازي', price: 2.5, categoryId: 'g-drink', asked: 8, uses: { 'i-soda': 1 } },
  { id: 'r-water', name: 'ماء', price: 1, categoryId: 'g-drink', asked: 6, uses: { 'i-water': 1 } },
  { id: 'r-tea', name: 'شاهي بالنعناع', price: 2, categoryId: 'g-drink', asked: 4, uses: { 'i-tea': 0.005, 'i-sugar': 0.02 } },
  { id: 'r-meal', name: 'وجبة شاورما', price: 15, categoryId: 'g-sand', asked: 4, extra: 0.5, uses: { 'r-shawarma': 1, 'r-fries': 1, 'r-soda': 1, 'i-box': 1 } },
]

/**
 * The keys are what each dish names as its categoryId, and the stations list them again. A key
 * renamed here has to be renamed in both, or the dishes would point at a category that does not
 * exist. foodCategories turns each pair into a record in the order written here.
 */
export const CATEGORIES = {
  'g-sand': 'ساندويتشات ووجبات',
  'g-grill': 'مشاوٍ',
  'g-main': 'أطباق ليبية',
  'g-side': 'مقبلات وسلطات',
  'g-drink': 'مشروبات',
}

/**
 * Together the stations cover all five categories, and no category is listed twice, so each dish
 * belongs to exactly one of them. A new category has to be added to a station as well. The
 * shawarma meal is in 'g-sand' and so falls under 'st-grill' as a whole, although fries and soda
 * sold alone belong to the other two.
 */
export const STATIONS: readonly KitchenStation[] = [
  { id: 'st-hot', name: 'المطبخ', categoryIds: ['g-main', 'g-side'] },
  { id: 'st-grill', name: 'الشواية والشاورما', categoryIds: ['g-sand', 'g-grill'] },
  { id: 'st-drink', name: 'المشروبات', categoryIds: ['g-drink'] },
]

/**
 * The ids are used by the addresses of the customers in restaurant.ts, so a zone cannot be renamed
 * here alone. Fees are converted here already, unlike the prices in DISHES, which stay in dinars
 * until addDishes hands them to the kit. Converting a fee again would multiply it twice.
 */
export const ZONES = [
  { id: 'z-near', name: 'حي الأندلس وقرقارش', fee: d(5) },
  { id: 'z-centre', name: 'وسط المدينة', fee: d(8) },
  { id: 'z-far', name: 'عين زارة وتاجوراء', fee: d(15) },
]

/**
 * Holds only the dishes that have something to choose; the others are sold as they stand in
 * DISHES. A size points at a product of its own rather than adding to a price: the large shawarma
 * costs 13 instead of 9 and takes 0.24 kilos of chicken instead of 0.15. Both products must
 * therefore exist in DISHES, and a change of price is made there. The groups refer to GROUPS by
 * id.
 */
export const MENU: readonly MenuEntry[] = [
  {
    id: 'r-shawarma',
    sizes: [
      { label: 'عادي', productId: 'r-shawarma' },
      { label: 'كبير', productId: 'r-shawarma-l' },
    ],
    groups: ['mg-extra', 'mg-heat'],
  },
  { id: 'r-burger', groups: ['mg-extra', 'mg-heat'] },
  { id: 'r-kefta', groups: ['mg-heat'] },
  { id: 'r-mbakbaka', groups: ['mg-heat'], kitchenName: 'مبكبكة' },
]

/**
 * A minimum of zero means that a guest may pass over either group. Up to three extras can be taken
 * together, which is all that the group has, but only one degree of heat, since mild and hot
 * exclude each other. Options work in different ways: the cheese names the ingredient that it uses
 * up, the onion names one to be left out, such as the 0.02 kilos in a burger, and the garlic has
 * only a price. Prices here are converted already.
 */
export const GROUPS: readonly ModifierGroup[] = [
  {
    id: 'mg-extra',
    name: 'الإضافات',
    min: 0,
    max: 3,
    options: [
      { id: 'mo-garlic', label: 'ثومية', price: d(1) },
      { id: 'mo-cheese', label: 'جبن زيادة', price: d(2), productId: 'i-cheese' },
      { id: 'mo-onion', label: 'بدون بصل', price: 0, omit: 'i-onion' },
    ],
  },
  {
    id: 'mg-heat',
    name: 'الحار',
    min: 0,
    max: 1,
    options: [
      { id: 'mo-mild', label: 'بدون حار', price: 0 },
      { id: 'mo-hot', label: 'حار زيادة', price: 0 },
    ],
  },
]

/**
 * The garlic option as it stands on an order line, ready to be put into a pick. Label, price and
 * both ids repeat what 'mg-extra' says in GROUPS, and nothing ties the two together, so a new
 * price has to be written in both places. As it names no product, it brings in money without
 * taking anything from stock: on two dishes it adds two dinars and no cost.
 */
export const GARLIC: ChoiceOption = {
  kind: 'add',
  label: 'ثومية',
  price: d(1),
  groupId: 'mg-extra',
  optionId: 'mo-garlic',
}

/**
 * A note tells the kitchen something and carries no price, in keeping with the zero that 'mo-hot'
 * has in GROUPS. The label and ids are copied from there and must change along with it. It suits
 * only dishes whose menu entry lists 'mg-heat', such as the shawarma or the burger.
 */
export const HOT: ChoiceOption = {
  kind: 'note',
  label: 'حار زيادة',
  groupId: 'mg-heat',
  optionId: 'mo-hot',
}
