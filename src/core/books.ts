/**
 * The books of one business: which collections there are, and which record each holds.
 * The store's snapshot, the write primitives and the tests all take their types from here.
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
import type { SalesRoute } from '@/core/wholesale/reps'
import type { VanLoad } from '@/core/wholesale/vanLoads'

type RecordByCollection = {
  invoices: InvoiceRecord
  payments: Payment
  catalog: Product
  customers: CustomerRecord
  categories: Category
  expenses: Expense
  stockMoves: StockMove
  entries: PartyEntry
  suppliers: SupplierRecord
  stamps: StampRecord
  closings: AccountClosing
  projects: Project
  shifts: Shift
  manualEntries: ManualEntry
  purchases: Purchase
  settlements: CardSettlement
  transfers: MoneyTransfer
  voids: VoidRecord
  employees: Employee
  payroll: PayrollEntry
  cheques: Cheque
  recurring: RecurringInvoice
  trail: TrailEntry
  expenseSchedules: ExpenseSchedule
  documents: Attachment
  tranches: Tranche
  workers: Worker
  labourDays: LabourDay
  contracts: ContractTerms
  projectHolds: ProjectHold
  subcontracts: Subcontract
  subClaims: SubClaim
  equipment: Machine
  equipmentDays: EquipmentDay
  fundStatements: FundStatement
  siteIssues: SiteIssue
  menu: MenuEntry
  modifierGroups: ModifierGroup
  batches: StockBatch
  purchaseReturns: PurchaseReturn
  memberPlans: MemberPlan
  memberSubs: MemberSubscription
  checkIns: MemberCheckIn
  serialUnits: SerialUnit
  workOrders: WorkOrder
  styles: ProductStyle
  promotions: Promotion
  properties: RentalProperty
  units: RentalUnit
  leases: Lease
  priceLists: PriceList
  routes: SalesRoute
  vanLoads: VanLoad
  hrFiles: HrFile
  punches: Punch
  attendanceFixes: AttendanceFix
  schedules: WorkSchedule
  attendanceDevices: AttendanceDevice
  priorSales: PriorSale
  staffCustodies: StaffCustody
  siteDiary: SiteDiaryEntry
  pfAccounts: PersonalAccount
  pfTxns: PersonalTxn
  pfCategories: PersonalCategory
  pfBudgets: PersonalBudget
  pfBills: PersonalBill
  pfGoals: PersonalGoal
  pfRates: PersonalRate
}

export type CollectionName = keyof RecordByCollection

/** These grow without end, so the store keeps only a window of each, outside its snapshot. */
type RecordByWindowedCollection = { orders: CounterOrder }

/** Any collection that a business's records are written to: those of the snapshot and the windowed ones. */
export type BusinessCollection = CollectionName | keyof RecordByWindowedCollection

export type RecordOf<Name extends BusinessCollection> = (RecordByCollection &
  RecordByWindowedCollection)[Name]

/** One list for each collection: absent while it loads, empty when it holds nothing. */
export type Books = { readonly [Name in CollectionName]?: readonly RecordOf<Name>[] }

/** Every collection, in the order in which the store starts to listen. */
export const COLLECTIONS = [
  'invoices',
  'payments',
  'catalog',
  'customers',
  'categories',
  'expenses',
  'stockMoves',
  'entries',
  'suppliers',
  'stamps',
  'closings',
  'projects',
  'shifts',
  'manualEntries',
  'purchases',
  'settlements',
  'transfers',
  'voids',
  'employees',
  'payroll',
  'cheques',
  'recurring',
  'trail',
  'expenseSchedules',
  'documents',
  'tranches',
  'workers',
  'labourDays',
  'contracts',
  'projectHolds',
  'subcontracts',
  'subClaims',
  'equipment',
  'equipmentDays',
  'fundStatements',
  'siteIssues',
  'menu',
  'modifierGroups',
  'batches',
  'purchaseReturns',
  'memberPlans',
  'memberSubs',
  'checkIns',
  'serialUnits',
  'workOrders',
  'styles',
  'promotions',
  'properties',
  'units',
  'leases',
  'priceLists',
  'routes',
  'vanLoads',
  'hrFiles',
  'punches',
  'attendanceFixes',
  'schedules',
  'attendanceDevices',
  'priorSales',
  'staffCustodies',
  'siteDiary',
  'pfAccounts',
  'pfTxns',
  'pfCategories',
  'pfBudgets',
  'pfBills',
  'pfGoals',
  'pfRates',
] as const satisfies readonly CollectionName[]

export const WINDOWED_COLLECTIONS = ['orders'] as const satisfies readonly BusinessCollection[]

export const BUSINESS_COLLECTIONS: readonly BusinessCollection[] = [...COLLECTIONS, ...WINDOWED_COLLECTIONS]

/** What a personal space keeps. An ordinary business never listens to these. */
export const PERSONAL_COLLECTIONS: readonly CollectionName[] = [
  'pfAccounts',
  'pfTxns',
  'pfCategories',
  'pfBudgets',
  'pfBills',
  'pfGoals',
  'pfRates',
]

/** The collections of a business that a personal space keeps as well. */
export const PERSONAL_ALSO: readonly CollectionName[] = ['documents']

/** Staff files, which only members with the right may read. */
export const PRIVATE_COLLECTIONS: readonly CollectionName[] = [
  'hrFiles',
  'punches',
  'attendanceFixes',
  'schedules',
  'attendanceDevices',
]
