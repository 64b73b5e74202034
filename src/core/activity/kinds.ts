/** The kinds of record that the activity feed tells of, and what it calls them. */
import type { Books } from '@/core/books'
import type { CounterOrder } from '@/core/food/order'
import type { TypedSettings } from '@/core/trade/businessTypes'

/** In the order of the filter on the screen. */
const KIND_LABEL = {
  invoices: 'الفواتير',
  payments: 'الدفعات',
  customers: 'الزبائن',
  suppliers: 'المورّدون',
  catalog: 'الأصناف',
  categories: 'التصنيفات',
  expenses: 'المصروفات',
  expenseSchedules: 'المصروفات الدورية',
  entries: 'القيود على الحسابات',
  purchases: 'فواتير الشراء',
  closings: 'الفواتير النهائية',
  projects: 'المشاريع',
  tranches: 'دفعات المشاريع',
  workers: 'عمال اليومية',
  labourDays: 'اليومية',
  contracts: 'عقود المشاريع',
  projectHolds: 'المبالغ المحجوزة والدفعات والعهد',
  subcontracts: 'المقاولون الفرعيون',
  subClaims: 'مستخلصات المقاولين الفرعيين',
  equipment: 'المعدات',
  equipmentDays: 'أيام المعدات',
  fundStatements: 'كشوف العهدة',
  siteIssues: 'صرف المواد للمشاريع',
  menu: 'المنيو',
  modifierGroups: 'مجموعات الاختيارات',
  orders: 'الطلبات',
  batches: 'تواريخ الانتهاء',
  stockMoves: 'الإتلاف',
  purchaseReturns: 'الرواجع للموردين',
  memberSubs: 'الاشتراكات',
  memberPlans: 'خطط الاشتراك',
  checkIns: 'تسجيل الحضور',
  serialUnits: 'الأجهزة',
  workOrders: 'تذاكر الصيانة',
  styles: 'المقاسات والألوان',
  promotions: 'التخفيضات',
  properties: 'العقارات',
  units: 'الوحدات',
  leases: 'عقود الإيجار',
  priceLists: 'قوائم الأسعار',
  routes: 'خطوط التوزيع',
  vanLoads: 'حمولة السيارات',
  shifts: 'الورديات',
  manualEntries: 'قيود التسوية',
  settlements: 'استلام المستحقات',
  transfers: 'التحويلات',
  employees: 'الموظفون',
  payroll: 'الرواتب والسلف',
  hrFiles: 'ملفات الموظفين',
  schedules: 'جداول الدوام',
  attendanceFixes: 'تصحيحات الحضور',
  attendanceDevices: 'أجهزة البصمة',
  priorSales: 'المبيعات المرحّلة',
  staffCustodies: 'عهدة الموظفين',
  siteDiary: 'يوميات الموقع',
  cheques: 'الصكوك',
  stamps: 'الأختام والتواقيع',
} as const

export type ActivityKind = keyof typeof KIND_LABEL

/** The books, with the kitchen's orders where the business has any. */
export type ActivityBooks = Books & {
  readonly orders?: readonly CounterOrder[]
  readonly settings?: TypedSettings
}

/** The name of any list of records, also of one that the feed passes over. */
export type ListName = keyof Books | 'orders'

export type ListedRecord<Name extends ListName> = NonNullable<ActivityBooks[Name]>[number]

export const ACTIVITY_KINDS: readonly { readonly value: ActivityKind; readonly label: string }[] =
  Object.entries(KIND_LABEL).map(([value, label]) => ({ value: value as ActivityKind, label }))

/** The order of gathering, which settles ties: a document stands before the payment made with it. */
// biome-ignore format: a long list of short names
export const ACTIVITY_COLLECTIONS: readonly ActivityKind[] = [
  'invoices', 'payments', 'catalog', 'customers', 'categories', 'expenses', 'entries', 'suppliers', 'stamps',
  'closings', 'projects', 'shifts', 'manualEntries', 'purchases', 'settlements', 'transfers', 'employees',
  'payroll', 'cheques', 'expenseSchedules', 'tranches', 'workers', 'labourDays', 'contracts', 'projectHolds',
  'subcontracts', 'subClaims', 'equipment', 'equipmentDays', 'fundStatements', 'siteIssues', 'menu',
  'modifierGroups', 'orders', 'batches', 'purchaseReturns', 'stockMoves', 'memberPlans', 'memberSubs',
  'checkIns', 'serialUnits', 'workOrders', 'styles', 'promotions', 'properties', 'units', 'leases',
  'priceLists', 'routes', 'vanLoads', 'hrFiles', 'schedules', 'attendanceFixes', 'attendanceDevices',
  'priorSales', 'staffCustodies', 'siteDiary',
]
