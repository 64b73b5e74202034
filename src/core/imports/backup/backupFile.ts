/**
 * The backup file: one JSON object with the settings and all records of a business. A book of some years is larger
 * than the longest text that a browser can hold, so the file is written and read in pieces, never as a whole.
 */
import type { BusinessCollection, RecordOf } from '@/core/books'
import type { BusinessSettings } from '@/core/settings/settings'
import type { IsoTime } from '@/core/values/days'

/** Of the files that this build writes, and the highest that it reads. */
export const BACKUP_VERSION = 2

export const BACKUP_APP = 'sabrel'

export type BackupHead = {
  readonly app: typeof BACKUP_APP
  readonly version: number
  readonly exportedAt: IsoTime
  readonly settings: BusinessSettings
}

/** In the order of the file, with the noun for one record under which a restore names what it would delete. */
const LOSS_LABELS: Readonly<Record<BusinessCollection, string>> = {
  invoices: 'فاتورة ومستند',
  payments: 'دفعة',
  catalog: 'صنف',
  customers: 'زبون',
  categories: 'تصنيف',
  expenses: 'مصروف',
  stockMoves: 'حركة مخزون',
  entries: 'قيد على حساب',
  suppliers: 'مورّد',
  stamps: 'ختم وتوقيع',
  closings: 'إقفال حساب',
  projects: 'مشروع',
  purchases: 'فاتورة شراء',
  settlements: 'استلام مستحقات بطاقات',
  transfers: 'تحويل بين الحسابات',
  voids: 'رقم ملغى',
  manualEntries: 'قيد تسوية',
  shifts: 'وردية',
  employees: 'موظف',
  payroll: 'راتب وسلفة',
  cheques: 'صك',
  recurring: 'فوترة دورية',
  trail: 'سطر في سجل النشاط',
  expenseSchedules: 'مصروف دوري',
  documents: 'مرفق',
  tranches: 'دفعة مشروع',
  workers: 'عامل يومية',
  labourDays: 'يوم عمل',
  contracts: 'عقد مشروع',
  projectHolds: 'سطر مبلغ محجوز أو دفعة مقدمة أو عهدة',
  subcontracts: 'عقد مقاول فرعي',
  subClaims: 'مستخلص مقاول فرعي',
  equipment: 'معدة',
  equipmentDays: 'يوم معدة',
  fundStatements: 'كشف عهدة',
  siteIssues: 'صرف مواد لمشروع',
  menu: 'سطر في المنيو',
  modifierGroups: 'مجموعة اختيارات',
  orders: 'طلب',
  batches: 'تاريخ انتهاء صنف',
  purchaseReturns: 'راجع للمورّد',
  memberPlans: 'خطة اشتراك',
  memberSubs: 'اشتراك',
  checkIns: 'تسجيل حضور',
  serialUnits: 'جهاز برقم تسلسلي',
  workOrders: 'تذكرة صيانة',
  styles: 'صنف بمقاسات وألوان',
  promotions: 'تخفيض',
  properties: 'عقار',
  units: 'وحدة عقار',
  leases: 'عقد إيجار',
  priceLists: 'قائمة أسعار',
  routes: 'خط توزيع',
  vanLoads: 'حمولة سيارة مندوب',
  hrFiles: 'ملف موظف',
  punches: 'بصمة حضور',
  attendanceFixes: 'تصحيح حضور',
  schedules: 'جدول دوام',
  attendanceDevices: 'جهاز بصمة',
  priorSales: 'مبيعات مرحّلة',
  staffCustodies: 'عهدة موظف',
  siteDiary: 'يومية موقع',
  pfAccounts: 'حساب شخصي',
  pfTxns: 'عملية في ماليتي',
  pfCategories: 'تصنيف شخصي',
  pfBudgets: 'ميزانية',
  pfBills: 'فاتورة متكررة',
  pfGoals: 'هدف ادخار',
  pfRates: 'سعر صرف',
}

export const BACKUP_COLLECTIONS = Object.keys(LOSS_LABELS) as readonly BusinessCollection[]

/** The first files were written before the catalogue had its name. */
export function fileKeyOf(name: BusinessCollection): string {
  return name === 'catalog' ? 'products' : name
}

export const COLLECTION_BY_KEY: ReadonlyMap<string, BusinessCollection> = new Map(
  BACKUP_COLLECTIONS.map((name) => [fileKeyOf(name), name]),
)

/** Some records of one collection. A longer list comes as several, one after another. */
export type SomeRecords = {
  readonly name: BusinessCollection
  readonly records: readonly RecordOf<BusinessCollection>[]
}

/** The text of the file, as `JSON.stringify(file, null, indent)` would give it whole. */
export async function* backupText(
  head: BackupHead,
  lists: AsyncIterable<SomeRecords> | Iterable<SomeRecords>,
  indent = 0,
): AsyncGenerator<string> {
  const newLine = (depth: number) => (indent > 0 ? `\n${' '.repeat(indent * depth)}` : '')
  const textOf = (value: unknown, depth: number) =>
    JSON.stringify(value, null, indent).replaceAll('\n', newLine(depth))
  const nameOf = (key: string) => `${newLine(1)}"${key}":${indent > 0 ? ' ' : ''}`

  const { app, version, exportedAt, settings } = head
  const members = Object.entries({ app, version, exportedAt, settings })
  yield `{${members.map(([key, value]) => nameOf(key) + textOf(value, 1)).join()}`

  let open: BusinessCollection | undefined
  let isEmpty = true
  const listEnd = () => (open ? `${isEmpty ? '' : newLine(1)}]` : '')
  for await (const { name, records } of lists) {
    if (name !== open) {
      yield `${listEnd()},${nameOf(fileKeyOf(name))}[`
      open = name
      isEmpty = true
    }
    if (records.length === 0) continue
    const items = records.map((record) => newLine(2) + textOf(record, 2)).join()
    yield isEmpty ? items : `,${items}`
    isEmpty = false
  }
  yield `${listEnd()}${newLine(0)}}`
}

export type RecordCounts = { readonly [Name in BusinessCollection]?: number }

export type RestoreLoss = {
  readonly collection: string
  readonly label: string
  /** How many records the books hold now. */
  readonly rows: number
}

const LABELS: ReadonlyMap<string, string> = new Map(Object.entries(LOSS_LABELS))

/** What the books hold and the file has none of, the most first. */
export function restoreLosses(carries: RecordCounts, counts: RecordCounts): RestoreLoss[] {
  const carried: ReadonlyMap<string, number> = new Map(Object.entries(carries))
  return Object.entries(counts)
    .filter(([collection, rows]) => rows > 0 && !carried.get(collection))
    .map(([collection, rows]) => ({ collection, label: LABELS.get(collection) ?? collection, rows }))
    .sort((a, b) => b.rows - a.rows)
}
