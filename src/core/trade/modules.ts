/**
 * Feature modules: the sections of the app that a business sees. Its type brings a set of them,
 * and it may switch on those of other trades, one by one.
 */
import { type BusinessType, businessTypeOf, isPersonal } from './businessTypes'

// biome-ignore format: one module to a row
const MODULES = [
  { id: 'pos', label: 'نقطة البيع', hint: 'بيع سريع بالباركود، وورديات للدرج' },
  { id: 'stock', label: 'المخزون', hint: 'كميات الأصناف وتكلفتها' },
  { id: 'purchases', label: 'المشتريات', hint: 'استلام البضاعة من المورّدين', requires: ['stock'] },
  { id: 'purchaseReturns', label: 'مرتجعات المشتريات', hint: 'إرجاع البضاعة للمورّد', requires: ['purchases'] },
  { id: 'packs', label: 'العبوات', hint: 'البيع والشراء بالكرتونة والعلبة', requires: ['stock'] },
  { id: 'batches', label: 'تواريخ الانتهاء', hint: 'ما ينتهي أولًا يُباع أولًا', requires: ['stock'] },
  { id: 'variants', label: 'المقاسات والألوان', hint: 'موديل واحد بكل مقاساته وألوانه', requires: ['purchases'] },
  { id: 'promotions', label: 'التخفيضات', hint: 'نسبة على موسم أو تصنيف لمدة محددة', requires: ['pos'] },
  { id: 'serials', label: 'الأرقام التسلسلية والضمان', hint: 'رقم كل جهاز ومدة ضمانه', requires: ['stock'] },
  { id: 'repairs', label: 'الصيانة', hint: 'استلام الأجهزة وتتبّعها حتى تسليمها' },
  { id: 'menu', label: 'المنيو والإضافات', hint: 'أطباق بأحجامها وإضافاتها', requires: ['pos'] },
  { id: 'kitchen', label: 'المطبخ', hint: 'طلبات نقطة البيع على شاشة المطبخ', requires: ['pos'] },
  { id: 'delivery', label: 'التوصيل', hint: 'الطلبات والسائقون والمناطق', requires: ['pos'] },
  { id: 'deliveryApps', label: 'تطبيقات التوصيل', hint: 'ما لك على كل تطبيق بعد عمولته', requires: ['pos'] },
  { id: 'priceTiers', label: 'قوائم الأسعار', hint: 'سعر لكل فئة، وأسعار خاصة لبعض الزبائن' },
  { id: 'salesReps', label: 'المندوبون والخطوط', hint: 'خطوط التوزيع وحمولة السيارة', requires: ['stock'] },
  { id: 'collections', label: 'التحصيل', hint: 'متابعة الديون، الأقدم أولًا' },
  { id: 'memberships', label: 'الاشتراكات', hint: 'خطط ومشتركون وتسجيل دخولهم' },
  { id: 'rentals', label: 'العقارات', hint: 'الوحدات وعقود الإيجار' },
  { id: 'projects', label: 'المشاريع', hint: 'ما فُوتر وما صُرف على كل مشروع' },
  { id: 'paymentPlans', label: 'دفعات المشاريع', hint: 'جدول الدفعات وعهدة العميل', requires: ['projects'] },
  { id: 'dailyLabour', label: 'اليومية', hint: 'عمال اليومية وأجورهم', requires: ['projects'] },
  { id: 'equipment', label: 'المعدات', hint: 'أيام المعدات وساعات عملها', requires: ['projects'] },
  { id: 'subcontractors', label: 'المقاولون الفرعيون', hint: 'عقودهم ومستخلصاتهم', requires: ['projects'] },
  { id: 'cheques', label: 'الصكوك', hint: 'الصكوك المؤجلة ومواعيد صرفها' },
  { id: 'staff', label: 'الموظفون', hint: 'الرواتب والسلف' },
  { id: 'attendance', label: 'الحضور والانصراف', hint: 'دوام الموظفين وأجهزة البصمة', requires: ['staff'] },
] as const

export type ModuleId = (typeof MODULES)[number]['id']

export type FeatureModule = {
  readonly id: ModuleId
  readonly label: string
  readonly hint: string
  /** On whenever this one is. */
  readonly requires?: readonly ModuleId[]
}

/** What these rules read of the settings. Stored ids may be ones that only a later version knows. */
export type ModuleSettings =
  { readonly businessType?: string; readonly modules?: readonly string[] } | null | undefined

const MODULE_TABLE: readonly FeatureModule[] = MODULES

const REQUIRED_BY_ID = new Map<string, readonly ModuleId[]>(
  MODULE_TABLE.map((row) => [row.id, row.requires ?? []]),
)

/** These come with a trade or with another module. A switch of their own would open no section. */
const WITHOUT_SWITCH: readonly ModuleId[] = ['stock', 'purchases', 'cheques', 'staff']

const OPTIONAL_MODULES = MODULE_TABLE.filter(({ id }) => !WITHOUT_SWITCH.includes(id))

const OFFICE: readonly ModuleId[] = ['cheques', 'staff']
const GOODS: readonly ModuleId[] = [...OFFICE, 'stock', 'purchases']
const SHOP: readonly ModuleId[] = [...GOODS, 'pos', 'purchaseReturns']
const FOOD_SERVICE: readonly ModuleId[] = [
  ...GOODS,
  'pos',
  'packs',
  'menu',
  'kitchen',
  'delivery',
  'deliveryApps',
]

const DEFAULT_MODULES: Readonly<Record<BusinessType, readonly ModuleId[]>> = {
  retail: [...SHOP, 'packs'],
  grocery: [...SHOP, 'packs', 'batches'],
  pharmacy: [...SHOP, 'packs', 'batches'],
  clothing: [...SHOP, 'variants', 'promotions'],
  electronics: [...SHOP, 'serials', 'repairs'],
  wholesale: [...SHOP, 'packs', 'priceTiers', 'salesReps', 'collections'],
  restaurant: FOOD_SERVICE,
  cafe: FOOD_SERVICE,
  bakery: [...GOODS, 'pos', 'menu', 'packs'],
  gym: [...GOODS, 'pos', 'memberships', 'attendance'],
  contracting: [...GOODS, 'projects', 'paymentPlans', 'dailyLabour', 'equipment', 'subcontractors'],
  services: [...OFFICE, 'projects', 'paymentPlans'],
  freelance: ['projects', 'paymentPlans'],
  rentals: [...OFFICE, 'rentals'],
  personal: [],
}

function withRequired(ids: readonly string[]): Set<string> {
  const all = new Set(ids)
  // A set's walk also visits what is added on the way, so requirements of requirements come too.
  for (const id of all) {
    for (const required of REQUIRED_BY_ID.get(id) ?? []) all.add(required)
  }
  return all
}

/** The modules that are on, in the order of the table. */
export function modulesFor(settings?: ModuleSettings): ModuleId[] {
  const stored = new Set(settings?.modules)
  const switchedOn = OPTIONAL_MODULES.map(({ id }) => id).filter((id) => stored.has(id))
  const on = withRequired([...DEFAULT_MODULES[businessTypeOf(settings)], ...switchedOn])
  return MODULE_TABLE.map(({ id }) => id).filter((id) => on.has(id))
}

export function hasModule(settings: ModuleSettings, id: ModuleId): boolean {
  return modulesFor(settings).includes(id)
}

/** The switches of the settings: the sections of other trades, whether they are on or not. */
export function extraModulesFor(settings: ModuleSettings): Omit<FeatureModule, 'requires'>[] {
  if (isPersonal(settings)) return []
  const own = withRequired(DEFAULT_MODULES[businessTypeOf(settings)])
  return OPTIONAL_MODULES.filter(({ id }) => !own.has(id)).map(({ id, label, hint }) => ({ id, label, hint }))
}

/** The settings' new list. What needs a module goes off with it, or its switch would spring back. */
export function toggleModule(modules: readonly string[] | undefined, id: ModuleId, on: boolean): string[] {
  const stored = modules ?? []
  return on ? [...new Set([...stored, id])] : stored.filter((other) => !withRequired([other]).has(id))
}
