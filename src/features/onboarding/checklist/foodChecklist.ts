/*
 * Builds the first steps of a restaurant, cafe or bakery. One list of steps serves all three: the
 * modules and the bakery flag decide which are offered, and the hint tables supply the words for
 * each trade. Most `done` flags are read from the books, while zones, apps and produced arrive
 * already worked out by the caller. At the end a bakery's steps are put in an order of their own.
 */
import type { Books } from '@/core/books'
import type { BusinessType } from '@/core/trade/businessTypes'
import type { ModuleId } from '@/core/trade/modules'
import { hasAny, hasPack, hasSale } from './retailChecklist'
import { type ChecklistStep, offeredSteps, path } from './step'

/**
 * FoodType is derived from this list. A trade added here does not compile until each of the three
 * hint tables has a line for it.
 */
const FOOD_CHECKLIST_TYPES = ['restaurant', 'cafe', 'bakery'] as const

export type FoodType = (typeof FOOD_CHECKLIST_TYPES)[number]

/**
 * The cast widens the list, since `includes` on the narrow tuple would not accept any
 * BusinessType. A true answer narrows the type, so the caller may pass it to foodChecklist.
 */
export function isFoodChecklistType(type: BusinessType): type is FoodType {
  return (FOOD_CHECKLIST_TYPES as readonly BusinessType[]).includes(type)
}

type FoodBooks = Pick<
  Books,
  'catalog' | 'menu' | 'modifierGroups' | 'invoices' | 'purchases' | 'employees' | 'customers'
> & {
  readonly type: FoodType
  readonly modules: readonly ModuleId[]
  /** How many delivery zones and delivery apps the settings hold. */
  readonly zones: number
  /**
   * Zones and apps are set on the same settings page, yet each count ticks only its own step.
   */
  readonly apps: number
  /** Something has been baked from its ingredients. */
  readonly produced: boolean
}

const ITEM_HINTS: Readonly<Record<FoodType, string>> = {
  restaurant: 'كل طبق بسعره وتصنيفه، مثل المشويات والسندوتشات.',
  cafe: 'القهوة والعصائر والحلويات، كل صنف بسعره.',
  bakery: 'الخبز والمعجنات والحلويات، كل صنف بسعره.',
}

const PURCHASE_HINTS: Readonly<Record<FoodType, string>> = {
  restaurant: 'اللحم والخضار والخبز، فتُعرف تكلفة كل طبق.',
  cafe: 'البن والحليب والسكر، فتُعرف تكلفة كل كوب.',
  bakery: 'الدقيق والسكر والزبدة، فتُعرف تكلفة ما تخبزه.',
}

const STAFF_HINTS: Readonly<Record<FoodType, string>> = {
  restaurant: 'الكاشير والطبّاخ والسائق، برواتبهم.',
  cafe: 'الكاشير ومُعدّ القهوة، برواتبهم.',
  bakery: 'الخبّاز والبائع والموزّع، برواتبهم.',
}

/** A bakery buys and bakes before it sells. A step that is not named here comes first. */
const BAKERY_ORDER = ['items', 'packs', 'purchase', 'production', 'sale', 'customer', 'staff']

export function foodChecklist(books: FoodBooks): ChecklistStep[] {
  // A list that is undefined leaves its step undone and does not hold back the checklist.
  const { type, modules, catalog, menu, modifierGroups, zones, apps, produced } = books
  const has = (id: ModuleId) => modules.includes(id)
  const isBakery = type === 'bakery'
  // A bakery gets packs, production and the customer on account where the others get sizes and
  // extras. The written order is the one that restaurants and cafes see.
  const steps = offeredSteps([
    {
      id: 'items',
      label: isBakery ? 'أضف أصنافك بأسعارها' : 'أضف أصناف المنيو بأسعارها',
      hint: ITEM_HINTS[type],
      done: Boolean(catalog?.some(({ salePrice }) => salePrice > 0)),
      go: path('/product'),
    },
    {
      id: 'choices',
      when: has('menu') && !isBakery,
      label: 'رتّب الأحجام والإضافات',
      hint:
        type === 'cafe' ? 'صغير ووسط وكبير، وحليب إضافي بسعره.' : 'شاورما صغير وكبير، وجبنة إضافية بسعرها.',
      done: hasAny(modifierGroups) || Boolean(menu?.some(({ sizes }) => sizes && sizes.length > 1)),
      go: path('/menu'),
    },
    {
      id: 'packs',
      when: isBakery && has('packs'),
      label: 'بِع بالكيس أو العلبة',
      hint: 'كيس الخبز بعدد حباته، وعلبة الحلويات بسعرها.',
      done: hasPack(catalog),
      go: path('/products'),
    },
    {
      id: 'production',
      when: isBakery && has('stock'),
      label: 'سجّل أول إنتاج',
      hint: 'من صفحة الصنف: مكوناته، ثم كم خبزت منه اليوم.',
      done: produced,
      go: path('/products'),
    },
    {
      id: 'zones',
      when: has('delivery'),
      label: 'أضف مناطق التوصيل ورسومها',
      hint: 'كل منطقة برسمها، فيُضاف إلى فاتورة الطلب.',
      done: zones > 0,
      go: path('/settings/delivery'),
    },
    {
      id: 'apps',
      when: has('deliveryApps'),
      label: 'أضف تطبيق التوصيل وعمولته',
      hint: 'بريستو أو غيره، ليُعرف ما لك عليه من طلباته.',
      done: apps > 0,
      go: path('/settings/delivery'),
    },
    {
      id: 'sale',
      when: has('pos'),
      label: 'سجّل أول بيع من نقطة البيع',
      hint: has('kitchen') ? 'يذهب الطلب إلى المطبخ، والمبلغ إلى درج الوردية.' : 'يُحفظ البيع في درج الوردية.',
      done: hasSale(books.invoices),
      go: path('/pos'),
    },
    {
      id: 'customer',
      when: isBakery,
      label: 'أضف زبونًا يأخذ منك على الحساب',
      hint: 'مقهى أو بقالة تأخذ الخبز يوميًا وتدفع آخر الأسبوع.',
      done: hasAny(books.customers),
      go: path('/customers'),
    },
    {
      id: 'purchase',
      when: has('purchases'),
      label: 'سجّل أول فاتورة شراء',
      hint: PURCHASE_HINTS[type],
      done: hasAny(books.purchases),
      go: path('/purchase'),
    },
    {
      id: 'staff',
      when: has('staff'),
      label: 'أضف موظفيك',
      hint: STAFF_HINTS[type],
      done: hasAny(books.employees),
      go: path('/staff'),
    },
  ])
  if (!isBakery) return steps
  // Purchase has place 2 and sale has place 4, so 4 - 2 is positive and the purchase moves ahead,
  // though it is written later. Steps that are not in the order share -1, and the stable sort
  // keeps them as written: zones before apps.
  return steps.sort((a, b) => BAKERY_ORDER.indexOf(a.id) - BAKERY_ORDER.indexOf(b.id))
}
