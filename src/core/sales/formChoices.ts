/** What the forms for parties and products offer to choose from, and how long their texts may be. */
import type { Product } from '@/core/catalogue/product'
import type { Rows } from '@/core/records/lists'
import { counted, NOUNS } from '@/core/values/counted'
import { sameUnit } from '@/core/values/units'

/** In characters. The forms hold to these; the record builders cut nothing. */
export const LIMITS = {
  name: 120,
  tradeName: 120,
  address: 200,
  city: 60,
  taxNumber: 40,
  group: 40,
  unit: 20,
  code: 40,
  nationalId: 20,
  supplierRef: 40,
  note: 1000,
  bankDetails: 300,
} as const

export const PAYMENT_TERMS: readonly { readonly days: number; readonly label: string }[] = [
  { days: 0, label: 'نقدًا عند الاستلام' },
  ...[7, 15, 30, 45, 60, 90].map((days) => ({ days, label: `خلال ${counted(days, NOUNS.day)}` })),
]

export const CUSTOMER_GROUPS: readonly string[] = ['تجزئة', 'جملة', 'شركة', 'مقاول', 'جهة عامة']

// biome-ignore format: single words read better in rows
export const PRODUCT_UNITS: readonly string[] = [
  'قطعة', 'حبة', 'علبة', 'كرتونة', 'كيس', 'ربطة', 'دزينة',
  'كغ', 'غرام', 'طن', 'لتر', 'متر', 'متر مربع', 'لفة', 'طقم',
]

/** Further ones that a product's form offers: what medicines, drinks, building materials and shoes come in. */
const TRADE_UNITS: readonly string[] = ['شريط', 'زجاجة', 'أنبوب', 'قلم', 'متر مكعب', 'سيخ', 'زوج']

/** All that a product's form offers: behind the usual ones those that were typed for other products. */
export function unitsOffered(catalog: Rows<Product>): readonly string[] {
  const offered = [...PRODUCT_UNITS, ...TRADE_UNITS]
  for (const typed of new Set(catalog?.map(({ unit }) => unit?.trim()))) {
    if (typed && !offered.some((unit) => sameUnit(unit, typed))) offered.push(typed)
  }
  return offered
}

// biome-ignore format: single words read better in rows
export const LIBYAN_CITIES: readonly string[] = [
  'طرابلس', 'بنغازي', 'مصراتة', 'الزاوية', 'زليتن', 'الخمس', 'البيضاء', 'طبرق', 'درنة', 'أجدابيا',
  'سرت', 'سبها', 'غريان', 'صبراتة', 'زوارة', 'المرج', 'ترهونة', 'بني وليد', 'الكفرة',
]

export const SUPPLIER_COUNTRIES: readonly string[] = [
  'ليبيا',
  'تركيا',
  'الصين',
  'مصر',
  'تونس',
  'الإمارات',
  'إيطاليا',
]

export const PHARMACY_CATEGORIES: readonly string[] = [
  'مسكنات',
  'مضادات حيوية',
  'فيتامينات',
  'أدوية الضغط والسكري',
  'مستلزمات طبية',
  'العناية بالبشرة',
]
