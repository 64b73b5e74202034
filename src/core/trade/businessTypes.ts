/**
 * The kinds of business that the app serves. The type decides the words on screen and the modules
 * that are on, and nothing else: changing it touches no record.
 */

/** In the order of the pickers. */
const TRADES = {
  retail: { label: 'محل تجاري', example: 'أدوات منزلية، مواد بناء، قطع غيار، قرطاسية' },
  grocery: { label: 'مواد غذائية', example: 'بقالة، سوق، خضار وفواكه' },
  restaurant: { label: 'مطعم', example: 'وجبات سريعة، مشويات، بيتزا' },
  cafe: { label: 'مقهى', example: 'قهوة، عصائر، مثلجات' },
  bakery: { label: 'مخبز وحلويات', example: 'خبز، معجنات، حلويات' },
  pharmacy: { label: 'صيدلية', example: 'أدوية، مستلزمات طبية، مواد تجميل' },
  clothing: { label: 'ملابس وأحذية', example: 'موديلات بمقاساتها وألوانها' },
  electronics: { label: 'هواتف وإلكترونيات', example: 'بيع الأجهزة وصيانتها' },
  wholesale: { label: 'جملة وتوزيع', example: 'مخازن، مندوبون، خطوط توزيع' },
  contracting: { label: 'مقاولات', example: 'بناء، تشطيب، صيانة مبانٍ' },
  services: { label: 'مكتب وخدمات', example: 'هندسة، محاماة، محاسبة، استشارات' },
  freelance: { label: 'عمل حر', example: 'تصميم، برمجة، تصوير، ترجمة' },
  rentals: { label: 'تأجير عقارات', example: 'شقق، محال، مخازن' },
  gym: { label: 'نادٍ رياضي', example: 'صالة رياضة، مسبح، أكاديمية' },
} as const

export type BusinessType = keyof typeof TRADES | 'personal'

export type BusinessTypeRow = { readonly id: BusinessType; readonly label: string; readonly example: string }

/** What these rules read of the settings. The stored type may be one that only a later version knows. */
export type TypedSettings = { readonly businessType?: string } | null | undefined

/**
 * What the pickers offer. The personal space is not among them: it has an entry of its own,
 * and a shop that picked it by mistake would lose sight of all its books.
 */
export const BUSINESS_TYPES: readonly BusinessTypeRow[] = Object.entries(TRADES).map(([id, row]) => ({
  id: id as BusinessType,
  ...row,
}))

export function isBusinessType(value: unknown): value is BusinessType {
  return value === 'personal' || (typeof value === 'string' && Object.hasOwn(TRADES, value))
}

/** A business that has not chosen yet is a shop. */
export function businessTypeOf(settings?: TypedSettings): BusinessType {
  const stored = settings?.businessType
  return isBusinessType(stored) ? stored : 'retail'
}

export function isPersonal(settings?: TypedSettings): boolean {
  return businessTypeOf(settings) === 'personal'
}

export function businessTypeLabel(type: BusinessType): string {
  return type === 'personal' ? 'مالية شخصية' : TRADES[type].label
}

/** An office bills a few clients and waits for them; a shop sells all day. */
export type HomeShape = 'shop' | 'office'

const OFFICE_TYPES: readonly BusinessType[] = ['services', 'freelance', 'rentals']

export function homeShapeOf(settings?: TypedSettings): HomeShape {
  return OFFICE_TYPES.includes(businessTypeOf(settings)) ? 'office' : 'shop'
}
