/*
 * Builds the first steps of a shop and lends its small checks on the books to the other
 * checklists. The trade itself changes only some wording for a pharmacy; the modules decide which
 * steps appear, what they say and where some of them lead. Each `done` comes from whether the
 * matching list holds a fitting row, so a step can open again if that row goes.
 */
import type { Books } from '@/core/books'
import type { Rows } from '@/core/records/lists'
import type { BusinessType } from '@/core/trade/businessTypes'
import type { ModuleId } from '@/core/trade/modules'
import { type ChecklistStep, offeredSteps, path } from './step'

/**
 * hasChecklist reads this list, but retailChecklist does not check its type against it.
 */
export const RETAIL_CHECKLIST_TYPES: readonly BusinessType[] = [
  'retail',
  'grocery',
  'pharmacy',
  'electronics',
  'clothing',
]

type RetailBooks = Pick<
  Books,
  'catalog' | 'invoices' | 'purchases' | 'batches' | 'priceLists' | 'workOrders' | 'styles' | 'promotions'
> & { readonly type: BusinessType; readonly modules: readonly ModuleId[] }

/**
 * Undefined and empty both give false. A caller that must tell loading from empty has to test for
 * undefined first, as timeChecklist does.
 */
export const hasAny = (rows: Rows<unknown>) => Boolean(rows?.length)

/**
 * Only the type 'sale' counts, so a shop that has written nothing but quotes has not sold yet.
 */
export function hasSale(invoices: Books['invoices']): boolean {
  return Boolean(invoices?.some(({ type }) => type === 'sale'))
}

/**
 * One product with one pack is enough. A product with no pack list, or an empty one, does not
 * count.
 */
export function hasPack(catalog: Books['catalog']): boolean {
  return Boolean(catalog?.some(({ packs }) => hasAny(packs)))
}

/**
 * The order matters when both modules are on: the expiry dates win and the serial numbers go
 * unmentioned.
 */
function purchaseHint(has: (id: ModuleId) => boolean): string {
  if (has('batches')) return 'ما وصل من المورّد، وتاريخ انتهاء كل صنف في سطره.'
  if (has('serials')) return 'ما وصل من المورّد، وIMEI كل جهاز في سطره.'
  return 'ما وصل من المورّد، فتزيد الكميات وتُعرف التكلفة.'
}

/** For a business with shelves. */
export function retailChecklist(books: RetailBooks): ChecklistStep[] {
  // These lists may be undefined while the books load. Their steps then show as not done.
  const { type, modules, catalog, invoices, purchases, batches, priceLists, workOrders, styles } = books
  const has = (id: ModuleId) => modules.includes(id)
  const isPharmacy = type === 'pharmacy'
  // 'style' and 'product' have opposite conditions, so exactly one of them opens the list. Steps
  // without a `when`, such as 'purchase' and 'sale', are offered to every shop.
  return offeredSteps([
    {
      id: 'style',
      when: has('variants'),
      label: 'أضف أول صنف بمقاساته وألوانه',
      hint: 'موديل واحد، ولكل مقاس ولون كميته وباركوده.',
      done: hasAny(styles),
      go: path('/style/new', '/style?new=1'),
    },
    {
      id: 'product',
      when: !has('variants'),
      label: isPharmacy ? 'أضف أدويتك' : 'أضف أصنافك',
      hint: isPharmacy
        ? 'الاسم التجاري والعلمي والسعر، أو استوردها من Excel.'
        : 'الاسم والسعر والباركود، أو استوردها من Excel.',
      done: hasAny(catalog),
      go: path('/product'),
    },
    {
      id: 'serials',
      when: has('serials'),
      label: 'اجعل الهواتف تُباع برقم تسلسلي',
      hint: 'يُطلب IMEI كل جهاز عند البيع، ويُعرف ضمانه.',
      done: Boolean(catalog?.some(({ serialized }) => serialized)),
      go: path('/products'),
    },
    {
      id: 'packs',
      when: has('packs'),
      label: isPharmacy ? 'أضف العلبة والشريط' : 'أضف الكرتونة لصنف يُباع بها',
      hint: 'عبوة بسعرها وباركودها، والمخزون يبقى بالحبة.',
      done: hasPack(catalog),
      go: path('/products'),
    },
    {
      id: 'purchase',
      label: 'سجّل أول فاتورة شراء',
      hint: purchaseHint(has),
      done: hasAny(purchases),
      go: path(has('variants') ? '/size-run' : '/purchase'),
    },
    {
      id: 'batches',
      when: has('batches'),
      label: 'اكتب تواريخ انتهاء ما على الرف',
      hint: 'من صفحة كل صنف، بـ«أضف تاريخ انتهاء».',
      done: hasAny(batches),
      go: path('/products'),
    },
    {
      id: 'priceLists',
      when: has('priceTiers'),
      label: 'أنشئ قوائم الأسعار',
      hint: 'جملة ونصف جملة وتجزئة، وأسعار خاصة لبعض الزبائن.',
      done: Boolean(priceLists?.some(({ archived }) => !archived)),
      go: path('/price-lists'),
    },
    {
      id: 'sale',
      label: has('pos') ? 'بِع أول صنف من نقطة البيع' : 'أصدر أول فاتورة بيع',
      hint: has('pos') ? 'امسح الباركود أو اضغط الصنف، ثم «الدفع».' : 'بالأصناف، نقدًا أو على الحساب.',
      done: hasSale(invoices),
      go: path(has('pos') ? '/pos' : '/new'),
    },
    {
      id: 'repair',
      when: has('repairs'),
      label: 'استلم أول جهاز للصيانة',
      hint: 'تذكرة بالعطل والعربون، وإيصال لصاحب الجهاز.',
      done: hasAny(workOrders),
      go: path('/repair/new', '/repair?new=1'),
    },
    {
      id: 'promotion',
      when: has('promotions'),
      label: 'جهّز أول تخفيض',
      hint: 'نسبة على موسم أو تصنيف، تُطبَّق في نقطة البيع وحدها.',
      done: hasAny(books.promotions),
      go: path('/promotions'),
    },
  ])
}
