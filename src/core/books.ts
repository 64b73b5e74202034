/**
 * The books of one business: which collections there are, and all that the app says of each.
 * The store's snapshot, the write primitives and the tests take their types from here, and every list of
 * collections derives from these rows. What has no row does not exist, and is closed to everybody.
 */

import type { ManualEntry } from '@/core/accounting/manualEntry'
import type { MenuEntry, ModifierGroup } from '@/core/catalogue/menu'
import type { PriceList } from '@/core/catalogue/priceLists'
import type { Product } from '@/core/catalogue/product'
import type { Promotion } from '@/core/catalogue/promotions'
import type { ProductStyle } from '@/core/catalogue/styles'
import type { Category } from '@/core/expenses/category'
import type { Expense } from '@/core/expenses/expense'
import type { ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import type { CounterOrder } from '@/core/food/order'
import type { MemberCheckIn, MemberPlan, MemberSubscription } from '@/core/memberships/memberships'
import type { Cheque } from '@/core/money/cheques'
import type { CardSettlement } from '@/core/money/settlement'
import type { Shift } from '@/core/money/shift'
import type { MoneyTransfer } from '@/core/money/transfer'
import type { AccountClosing } from '@/core/parties/closing'
import type { CustomerRecord, SupplierRecord } from '@/core/parties/parties'
import type { PartyEntry } from '@/core/parties/partyEntry'
import type { PersonalAccount } from '@/core/personal/accounts'
import type { PersonalBill } from '@/core/personal/bills'
import type { PersonalBudget } from '@/core/personal/budgets'
import type { PersonalCategory } from '@/core/personal/categories'
import type { PersonalGoal } from '@/core/personal/goals'
import type { PersonalRate } from '@/core/personal/rates'
import type { PersonalTxn } from '@/core/personal/transactions'
import type { ContractTerms } from '@/core/projects/contract/contract'
import type { ProjectHold } from '@/core/projects/contract/holds'
import type { Tranche } from '@/core/projects/contract/tranches'
import type { FundStatement } from '@/core/projects/fund/fundStatement'
import type { EquipmentDay, Machine } from '@/core/projects/machines/equipment'
import type { Project } from '@/core/projects/project'
import type { StaffCustody } from '@/core/projects/site/custody'
import type { LabourDay, Worker } from '@/core/projects/site/labour'
import type { SiteDiaryEntry } from '@/core/projects/site/siteDiary'
import type { SiteIssue } from '@/core/projects/site/siteMaterials'
import type { SubClaim } from '@/core/projects/subcontracts/subClaims'
import type { Subcontract } from '@/core/projects/subcontracts/subcontracts'
import type { Purchase, PurchaseReturn } from '@/core/purchases/purchase'
import type { Attachment } from '@/core/records/attachment'
import type { StoredRecord } from '@/core/records/record'
import type { TrailEntry } from '@/core/records/trail'
import type { Lease, RentalProperty, RentalUnit } from '@/core/rentals/leases'
import type { WorkOrder } from '@/core/repairs/workOrders'
import type { VoidRecord } from '@/core/sales/documentNumbers'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import type { PriorSale } from '@/core/sales/priorSale'
import type { RecurringInvoice } from '@/core/sales/recurring'
import type { StampRecord } from '@/core/settings/stamp'
import type { Employee } from '@/core/staff/employee'
import type { HrFile } from '@/core/staff/hrFile'
import type { PayrollEntry } from '@/core/staff/payroll'
import type { AttendanceDevice, AttendanceFix, Punch } from '@/core/staff/punches'
import type { WorkSchedule } from '@/core/staff/workSchedules'
import type { StockBatch } from '@/core/stock/batches'
import type { SerialUnit } from '@/core/stock/serials'
import type { StockMove } from '@/core/stock/stockMove'
import type { Access, SiteReach } from '@/core/team/accessWords'
import {
  ATTACHMENTS,
  CATALOGUE,
  CATEGORIES,
  CUSTOMERS,
  EMPLOYEES,
  EXPENSE_SCHEDULES,
  EXPENSES,
  INVOICES,
  MANUAL_ENTRIES,
  MEMBER_PLANS,
  MEMBER_TERMS,
  OFFICE,
  PAYMENTS,
  PAYROLL,
  PRICE_LISTS,
  PURCHASE_RETURNS,
  PURCHASES,
  RENTALS,
  SHIFTS,
  SITE_RECORDS,
  STAFF_FILES,
  STAMPS,
  SUPPLIERS,
  TICKETS,
  TRAIL,
  VAN_LOADS,
  VOIDS,
  WORK_SCHEDULES,
} from '@/core/team/bookAccess'
import type { SalesRoute } from '@/core/wholesale/reps'
import type { VanLoad } from '@/core/wholesale/vanLoads'

/** The parts of a first download that its user knows by name. */
export type LoadGroupName = 'customers' | 'catalogue' | 'sales' | 'purchases' | 'expenses'

/**
 * ROWS is checked against this shape with satisfies but keeps its own narrower type. A misspelled
 * part, or a row without its record, word, feed, space or access, therefore stops the build, while
 * CollectionsWith can still tell which rows lack an optional part. A new collection needs one row:
 * its name then appears in BusinessCollection and COLLECTION_ROWS and, unless it is windowed, in
 * CollectionName, Books and COLLECTIONS as well.
 */
type CollectionRow = {
  /** The type of its records, as `a<Lease>()`. It holds no value. */
  readonly record: object | undefined
  /** One record in a sentence, as in "حذف زبون". */
  readonly word: string
  /** What the activity feed calls them all; null where it passes them over. */
  readonly feed: string | null
  /**
   * Read by collectionsKeptBy, which takes the rows of the space asked for and those marked both.
   * Of the rows below only documents is marked both, so attachments are kept in a business and in
   * a personal space alike.
   */
  readonly space: 'business' | 'personal' | 'both'
  /** What a site engineer reads, and hence listens to. Without it: nothing. */
  readonly site?: SiteReach
  /**
   * Several collections may share one part: invoices, payments, entries, closings and voids all
   * belong to sales. A row without it, such as cheques or shifts, belongs to none of the named
   * parts.
   */
  readonly load?: LoadGroupName
  /** It grows without end, so the store keeps only a window of it, outside its snapshot. */
  readonly isWindowed?: true
  /**
   * Many rows point to the same rule, so a change to OFFICE reaches each collection that names it;
   * to change one collection alone, give its row another rule. The read part also decides more
   * than access: a row whose read equals that of STAFF_FILES lands in PRIVATE_COLLECTIONS.
   */
  readonly access: Access
}

/**
 * Carries a type into a row without a value: a<Lease>() is undefined when it runs, yet its type is
 * Lease or undefined, and RecordOf takes the type from there. The bound on Stored makes the build
 * fail for a type that does not fit StoredRecord. Nothing may read the record part of a row at run
 * time, since it is undefined in each of them.
 */
const a = <Stored extends StoredRecord>(): Stored | undefined => undefined

/** In the order in which the store starts to listen. */
// biome-ignore format: one collection to a line
const ROWS = {
  invoices: { record: a<InvoiceRecord>(), word: 'فاتورة', feed: 'الفواتير', space: 'business', load: 'sales', access: INVOICES },
  payments: { record: a<Payment>(), word: 'دفعة', feed: 'الدفعات', space: 'business', load: 'sales', access: PAYMENTS },
  catalog: { record: a<Product>(), word: 'صنف', feed: 'الأصناف', space: 'business', load: 'catalogue', access: CATALOGUE },
  customers: { record: a<CustomerRecord>(), word: 'زبون', feed: 'الزبائن', space: 'business', load: 'customers', access: CUSTOMERS },
  categories: { record: a<Category>(), word: 'تصنيف', feed: 'التصنيفات', space: 'business', site: 'all', load: 'catalogue', access: CATEGORIES },
  expenses: { record: a<Expense>(), word: 'مصروف', feed: 'المصروفات', space: 'business', site: ['projectId', 'custodyHolder'], load: 'expenses', access: EXPENSES },
  stockMoves: { record: a<StockMove>(), word: 'حركة مخزون', feed: 'الإتلاف', space: 'business', load: 'catalogue', access: OFFICE },
  entries: { record: a<PartyEntry>(), word: 'حركة على حساب', feed: 'القيود على الحسابات', space: 'business', load: 'sales', access: OFFICE },
  suppliers: { record: a<SupplierRecord>(), word: 'مورّد', feed: 'المورّدون', space: 'business', load: 'purchases', access: SUPPLIERS },
  stamps: { record: a<StampRecord>(), word: 'ختم أو توقيع', feed: 'الأختام والتواقيع', space: 'business', access: STAMPS },
  closings: { record: a<AccountClosing>(), word: 'إقفال حساب', feed: 'الفواتير النهائية', space: 'business', load: 'sales', access: OFFICE },
  projects: { record: a<Project>(), word: 'مشروع', feed: 'المشاريع', space: 'business', site: ['id'], access: OFFICE },
  shifts: { record: a<Shift>(), word: 'وردية', feed: 'الورديات', space: 'business', access: SHIFTS },
  manualEntries: { record: a<ManualEntry>(), word: 'قيد تسوية', feed: 'قيود التسوية', space: 'business', access: MANUAL_ENTRIES },
  purchases: { record: a<Purchase>(), word: 'فاتورة شراء', feed: 'فواتير الشراء', space: 'business', load: 'purchases', access: PURCHASES },
  settlements: { record: a<CardSettlement>(), word: 'استلام مستحقات بطاقات', feed: 'استلام المستحقات', space: 'business', access: OFFICE },
  transfers: { record: a<MoneyTransfer>(), word: 'تحويل بين الحسابات', feed: 'التحويلات', space: 'business', site: ['custodyHolder'], access: OFFICE },
  voids: { record: a<VoidRecord>(), word: 'رقم ملغى', feed: null, space: 'business', load: 'sales', access: VOIDS },
  employees: { record: a<Employee>(), word: 'موظف', feed: 'الموظفون', space: 'business', access: EMPLOYEES },
  payroll: { record: a<PayrollEntry>(), word: 'راتب أو سلفة', feed: 'الرواتب والسلف', space: 'business', access: PAYROLL },
  cheques: { record: a<Cheque>(), word: 'صك', feed: 'الصكوك', space: 'business', access: OFFICE },
  recurring: { record: a<RecurringInvoice>(), word: 'فاتورة دورية', feed: null, space: 'business', access: OFFICE },
  trail: { record: a<TrailEntry>(), word: 'سجل الحذف', feed: null, space: 'business', access: TRAIL },
  expenseSchedules: { record: a<ExpenseSchedule>(), word: 'مصروف دوري', feed: 'المصروفات الدورية', space: 'business', load: 'expenses', access: EXPENSE_SCHEDULES },
  documents: { record: a<Attachment>(), word: 'مرفق', feed: null, space: 'both', site: ['createdBy'], access: ATTACHMENTS },
  tranches: { record: a<Tranche>(), word: 'دفعة مشروع', feed: 'دفعات المشاريع', space: 'business', access: OFFICE },
  workers: { record: a<Worker>(), word: 'عامل', feed: 'عمال اليومية', space: 'business', site: 'all', access: OFFICE },
  labourDays: { record: a<LabourDay>(), word: 'يوم عمل', feed: 'اليومية', space: 'business', site: ['projectId'], access: SITE_RECORDS },
  contracts: { record: a<ContractTerms>(), word: 'عقد مشروع', feed: 'عقود المشاريع', space: 'business', access: OFFICE },
  projectHolds: { record: a<ProjectHold>(), word: 'مبلغ محجوز', feed: 'المبالغ المحجوزة والدفعات والعهد', space: 'business', access: OFFICE },
  subcontracts: { record: a<Subcontract>(), word: 'عقد مقاول فرعي', feed: 'المقاولون الفرعيون', space: 'business', access: OFFICE },
  subClaims: { record: a<SubClaim>(), word: 'مستخلص مقاول فرعي', feed: 'مستخلصات المقاولين الفرعيين', space: 'business', access: OFFICE },
  equipment: { record: a<Machine>(), word: 'معدة', feed: 'المعدات', space: 'business', access: OFFICE },
  equipmentDays: { record: a<EquipmentDay>(), word: 'يوم معدة', feed: 'أيام المعدات', space: 'business', access: OFFICE },
  fundStatements: { record: a<FundStatement>(), word: 'كشف عهدة', feed: 'كشوف العهدة', space: 'business', access: OFFICE },
  siteIssues: { record: a<SiteIssue>(), word: 'صرف مواد لمشروع', feed: 'صرف المواد للمشاريع', space: 'business', access: OFFICE },
  menu: { record: a<MenuEntry>(), word: 'طبق', feed: 'المنيو', space: 'business', access: OFFICE },
  modifierGroups: { record: a<ModifierGroup>(), word: 'مجموعة اختيارات', feed: 'مجموعات الاختيارات', space: 'business', access: OFFICE },
  orders: { record: a<CounterOrder>(), word: 'طلب', feed: 'الطلبات', space: 'business', isWindowed: true, access: OFFICE },
  batches: { record: a<StockBatch>(), word: 'تاريخ انتهاء', feed: 'تواريخ الانتهاء', space: 'business', access: OFFICE },
  purchaseReturns: { record: a<PurchaseReturn>(), word: 'راجع لمورّد', feed: 'الرواجع للموردين', space: 'business', access: PURCHASE_RETURNS },
  memberPlans: { record: a<MemberPlan>(), word: 'خطة اشتراك', feed: 'خطط الاشتراك', space: 'business', access: MEMBER_PLANS },
  memberSubs: { record: a<MemberSubscription>(), word: 'اشتراك', feed: 'الاشتراكات', space: 'business', access: MEMBER_TERMS },
  checkIns: { record: a<MemberCheckIn>(), word: 'تسجيل حضور', feed: 'تسجيل الحضور', space: 'business', access: OFFICE },
  serialUnits: { record: a<SerialUnit>(), word: 'جهاز برقم تسلسلي', feed: 'الأجهزة', space: 'business', access: OFFICE },
  workOrders: { record: a<WorkOrder>(), word: 'تذكرة صيانة', feed: 'تذاكر الصيانة', space: 'business', access: TICKETS },
  styles: { record: a<ProductStyle>(), word: 'موديل', feed: 'المقاسات والألوان', space: 'business', access: OFFICE },
  promotions: { record: a<Promotion>(), word: 'تخفيض', feed: 'التخفيضات', space: 'business', access: OFFICE },
  properties: { record: a<RentalProperty>(), word: 'عقار', feed: 'العقارات', space: 'business', access: RENTALS },
  units: { record: a<RentalUnit>(), word: 'وحدة إيجار', feed: 'الوحدات', space: 'business', access: RENTALS },
  leases: { record: a<Lease>(), word: 'عقد إيجار', feed: 'عقود الإيجار', space: 'business', access: RENTALS },
  priceLists: { record: a<PriceList>(), word: 'قائمة أسعار', feed: 'قوائم الأسعار', space: 'business', access: PRICE_LISTS },
  routes: { record: a<SalesRoute>(), word: 'خط توزيع', feed: 'خطوط التوزيع', space: 'business', access: OFFICE },
  vanLoads: { record: a<VanLoad>(), word: 'حمولة سيارة', feed: 'حمولة السيارات', space: 'business', access: VAN_LOADS },
  hrFiles: { record: a<HrFile>(), word: 'ملف موظف', feed: 'ملفات الموظفين', space: 'business', access: STAFF_FILES },
  punches: { record: a<Punch>(), word: 'بصمة حضور', feed: null, space: 'business', access: STAFF_FILES },
  attendanceFixes: { record: a<AttendanceFix>(), word: 'تصحيح حضور', feed: 'تصحيحات الحضور', space: 'business', access: STAFF_FILES },
  schedules: { record: a<WorkSchedule>(), word: 'جدول دوام', feed: 'جداول الدوام', space: 'business', access: WORK_SCHEDULES },
  attendanceDevices: { record: a<AttendanceDevice>(), word: 'جهاز بصمة', feed: 'أجهزة البصمة', space: 'business', access: STAFF_FILES },
  priorSales: { record: a<PriorSale>(), word: 'مبيعات مرحّلة', feed: 'المبيعات المرحّلة', space: 'business', access: OFFICE },
  staffCustodies: { record: a<StaffCustody>(), word: 'عهدة موظف', feed: 'عهدة الموظفين', space: 'business', site: ['holderUid'], access: OFFICE },
  siteDiary: { record: a<SiteDiaryEntry>(), word: 'يومية موقع', feed: 'يوميات الموقع', space: 'business', site: ['projectId'], access: SITE_RECORDS },
  pfAccounts: { record: a<PersonalAccount>(), word: 'حساب شخصي', feed: null, space: 'personal', access: OFFICE },
  pfTxns: { record: a<PersonalTxn>(), word: 'حركة شخصية', feed: null, space: 'personal', access: OFFICE },
  pfCategories: { record: a<PersonalCategory>(), word: 'تصنيف شخصي', feed: null, space: 'personal', access: OFFICE },
  pfBudgets: { record: a<PersonalBudget>(), word: 'ميزانية شخصية', feed: null, space: 'personal', access: OFFICE },
  pfBills: { record: a<PersonalBill>(), word: 'فاتورة شخصية', feed: null, space: 'personal', access: OFFICE },
  pfGoals: { record: a<PersonalGoal>(), word: 'هدف ادخار', feed: null, space: 'personal', access: OFFICE },
  pfRates: { record: a<PersonalRate>(), word: 'سعر صرف شخصي', feed: null, space: 'personal', access: OFFICE },
} as const satisfies { readonly [name: string]: CollectionRow }

/**
 * Taken from the value and not from CollectionRow, so that each name and each literal survives:
 * the row of orders has isWindowed as true, and the row of invoices has no such key at all. Were
 * ROWS annotated with an index type in place of satisfies, its keys would be plain strings or
 * numbers, and the types derived below would accept any name.
 */
type Rows = typeof ROWS

/** Any collection that a business's records are written to. */
export type BusinessCollection = keyof Rows

/** The collections whose row has this part. */
export type CollectionsWith<Part> = {
  /**
   * Each name maps to itself or to never, and the lookup with all names then joins the results
   * into a union, from which never drops out. With { isWindowed: true } the row of orders fits and
   * invoices becomes never, so the answer is orders alone. The value must fit as well as the key:
   * { site: 'all' } gives categories and workers, but not projects, whose site is a list.
   */
  [Name in BusinessCollection]: Rows[Name] extends Part ? Name : never
}[BusinessCollection]

/** The collections of the store's snapshot. */
export type CollectionName = Exclude<BusinessCollection, CollectionsWith<{ isWindowed: true }>>

/**
 * NonNullable removes the undefined that a() adds, so RecordOf<'leases'> is Lease. It accepts the
 * name of a windowed collection too: RecordOf<'orders'> is CounterOrder, although Books has no
 * list of orders. For a union of names it gives the union of their records, so a caller that needs
 * one exact type has to pass one exact name.
 */
export type RecordOf<Name extends BusinessCollection> = NonNullable<Rows[Name]['record']>

/** One list for each collection: absent while it loads, empty when it holds nothing. */
export type Books = { readonly [Name in CollectionName]?: readonly RecordOf<Name>[] }

/** By name, for whoever has it from a path or from storage. */
export const COLLECTION_ROWS: ReadonlyMap<string, CollectionRow> = new Map(Object.entries(ROWS))

/**
 * The test sees each row as a CollectionRow, so it may take an optional part from any of them;
 * where the row lacks the part it reads undefined. The names come back in the order of ROWS, in a
 * new array for each call. Its result is typed as BusinessCollection even where the test leaves
 * out the windowed ones, and a caller that wants a narrower type has to assert it.
 */
function collectionsWhere(holds: (row: CollectionRow) => boolean): BusinessCollection[] {
  // Object.keys is typed as plain strings; the assertion holds because ROWS is a literal whose
  // keys are just the names in its type. Keys come in the order in which they are written, which
  // is what lets the order of the rows set the order of COLLECTIONS. That is so for names made of
  // letters; a key that looks like a whole number would move to the front.
  return (Object.keys(ROWS) as BusinessCollection[]).filter((name) => holds(ROWS[name]))
}

/**
 * A row without isWindowed reads undefined here and is kept; orders has it and drops out. The
 * compiler can't see that this test removes the same names as the Exclude in CollectionName, hence
 * the assertion. The two must change together: if one of them left out other rows than the other,
 * the list would hold names that Books does not have, or lack some that it has.
 */
export const COLLECTIONS = collectionsWhere(({ isWindowed }) => !isWindowed) as readonly CollectionName[]

/**
 * The snapshot's collections come first and the windowed ones after them, so orders stands last
 * here although its row lies between modifierGroups and batches. A row has isWindowed as true or
 * not at all, so the two tests split the rows between them: each collection appears once, and none
 * is left out. Code that relies on the order of the rows should take COLLECTIONS or the keys of
 * ROWS, not this list.
 */
export const BUSINESS_COLLECTIONS: readonly BusinessCollection[] = [
  ...COLLECTIONS,
  ...collectionsWhere(({ isWindowed }) => isWindowed === true),
]

/** Staff files, which only members with the right may read. */
export const PRIVATE_COLLECTIONS = collectionsWhere(({ access }) => access.read === STAFF_FILES.read)

/** What a space keeps. A personal one has collections of its own, to which a business never listens. */
export function collectionsKeptBy(isPersonal: boolean): CollectionName[] {
  // These are the words that the rows use for space. The third, both, is no answer here, since a
  // space is one or the other; the filter below adds it.
  const space = isPersonal ? 'personal' : 'business'
  // For a personal space this gives documents and then the seven collections whose names begin
  // with pf, in the order of their rows. For a business it gives the rows marked business, and
  // documents among them. It starts from COLLECTIONS, so orders is missing from the answer
  // although its row says business; whoever needs the windowed collections as well has to take
  // them from BUSINESS_COLLECTIONS. The array is new each time, so a caller may change it without
  // touching COLLECTIONS.
  return COLLECTIONS.filter((name) => [space, 'both'].includes(ROWS[name].space))
}
