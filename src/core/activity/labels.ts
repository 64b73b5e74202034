/**
 * The words that name one record: in the activity feed, and in the trail and the trash once it is deleted.
 * A label never tells an amount, since every member who may read the feed reads all of it.
 */

import { CHEQUE_KIND_LABEL } from '@/core/money/cheques'
import { shiftTitle } from '@/core/money/shift'
import { closingTitle } from '@/core/parties/closing'
import { type EntryKind, entryLabel, isSupplierRefund } from '@/core/parties/partyEntry'
import { HOLD_KIND_LABEL } from '@/core/projects/contract/holds'
import { issueTitle } from '@/core/projects/site/siteMaterials'
import { SUB_HOLD_KIND_LABEL } from '@/core/projects/subcontracts/subHolds'
import { byId, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId } from '@/core/records/record'
import { numberInSeries } from '@/core/sales/documentNumbers'
import { docTypeLabel } from '@/core/sales/invoice'
import { PAYROLL_KIND_LABEL } from '@/core/staff/payroll'
import { wordsFor } from '@/core/trade/words'
import { formatDay } from '@/core/values/days'
import type { ActivityBooks, ListedRecord, ListName } from './kinds'

/**
 * What activityLabel returns. `detail` is missing rather than empty when there is no second line,
 * so a screen can test for its presence.
 */
export type ActivityWords = { readonly label: string; readonly detail?: string }

/**
 * The Record over EntryKind makes the compiler ask for a label whenever a kind is added. Supplier
 * refunds take their words from entryLabel instead; see the `entries` wording.
 */
export const ENTRY_KIND_LABEL: Readonly<Record<EntryKind, string>> = {
  opening: 'رصيد افتتاحي',
  adjustment: 'تسوية على الحساب',
  credit: 'رصيد دائن',
  bill: 'فاتورة مورّد',
  fx: 'فرق صرف',
}

/**
 * The raw pair before cleaning. Either part may be undefined or blank here; activityLabel settles
 * both.
 */
type Wording = readonly [label: string | undefined, detail?: string]

/**
 * Each wording receives the record type of its own list. The mapping is optional, so a list
 * without a wording compiles and gets the general label of activityLabel.
 */
type Wordings = {
  readonly [Name in ListName]?: (record: ListedRecord<Name>, books: ActivityBooks) => Wording
}

/** The number comes last: screens set all that follows the first "#" in figures. */
const numbered = (noun: string, number: string | number | undefined) => (number ? `${noun} #${number}` : noun)

/**
 * A blank name leaves the noun alone, without a trailing space: a supplier named " Ali " reads
 * "مورّد Ali", and one without a name just "مورّد".
 */
const named = (noun: string, name: string | undefined) => (cleanText(name) ? `${noun} ${name?.trim()}` : noun)

/**
 * An undefined or empty day passes through as it is, so formatDay is only called with some text.
 */
const dayText = (day: string | undefined) => day && formatDay(day)

/**
 * Gives undefined both for a missing id and for one whose record is no longer in the rows, for
 * example after a deletion. The callers rely on that: `named` then shows the bare noun, and a
 * detail is dropped.
 */
function nameIn(rows: Rows<{ readonly id: RecordId; readonly name: string }>, id: RecordId | undefined) {
  return id ? byId(rows).get(id)?.name : undefined
}

/** The fields by which the wordings below find another record's name. A new one belongs here too. */
// biome-ignore format: a long list of short names
const POINTERS = [
  'id', 'invoiceId', 'supplierId', 'categoryId', 'partyId', 'projectId', 'productId', 'propertyId', 'unitId', 'employeeId',
] as const

/**
 * Every field is optional so that a record of any list fits, whichever pointers it carries.
 */
type Pointing = { readonly [Field in (typeof POINTERS)[number]]?: RecordId }

/** Whether the record is one of these, or its words may name one of them. */
export function mayName(record: Pointing, ids: ReadonlySet<RecordId | undefined>): boolean {
  // `id` is among the pointers, which covers the record itself. With ids {p1}, an expense of
  // supplier p1 matches through supplierId, so mendActivity words it again after the supplier is
  // renamed. A pointer missing from the list would leave the old name in the mended feed. The
  // undefined check is needed because the set may itself hold undefined, which would match every
  // record lacking some field.
  return POINTERS.some((field) => record[field] !== undefined && ids.has(record[field]))
}

/**
 * Each wording gives the label first and the detail second. Some names are copies on the record,
 * such as customerName; others are looked up in `books` through a pointer, and that field must be
 * in POINTERS. Lookups go one step only.
 */
const WORDINGS: Wordings = {
  invoices: (invoice) => [numbered(docTypeLabel(invoice) ?? 'مستند', invoice.number), invoice.customerName],
  // The number and customer come from the invoice, not the payment. If the invoice is not in the
  // books, only the general word is left. Money paid against a return is worded as a refund.
  payments: ({ invoiceId }, books) => {
    const invoice = byId(books.invoices).get(invoiceId)
    if (!invoice) return ['دفعة']
    const noun = invoice.type === 'return' ? 'ردّ مبلغ راجع' : 'دفعة على فاتورة'
    return [numbered(noun, invoice.number), invoice.customerName]
  },
  // The noun comes from the settings of the business, as it does for catalog and projects.
  customers: ({ name }, books) => [named(wordsFor(books.settings).customer, name)],
  suppliers: ({ name }) => [named('مورّد', name)],
  catalog: ({ name }, books) => [named(wordsFor(books.settings).item, name)],
  categories: ({ name }) => [named('تصنيف', name)],
  // A supplier takes precedence: an expense with a supplierId shows that supplier and leaves out
  // its category and note.
  expenses: ({ supplierId, categoryId, note }, books) =>
    supplierId
      ? ['دفعة لمورّد', nameIn(books.suppliers, supplierId)]
      : [named('مصروف', nameIn(books.categories, categoryId)), note],
  expenseSchedules: ({ name }) => [named('مصروف دوري', name)],
  recurring: ({ customerName }) => ['فاتورة دورية', customerName],
  // The refund test comes first because a refund would otherwise get the plain label of its kind.
  // `partyId` points into suppliers or customers depending on `party`, so the list must be chosen
  // before the lookup.
  entries: (entry, books) => [
    isSupplierRefund(entry) ? entryLabel(entry) : ENTRY_KIND_LABEL[entry.kind],
    nameIn(entry.party === 'supplier' ? books.suppliers : books.customers, entry.partyId),
  ],
  // Without a serial there is nothing to number, and `numbered` gives the noun alone.
  purchases: ({ serial, series, supplierName }) => [
    numbered('فاتورة شراء', serial && numberInSeries(serial, series)),
    supplierName,
  ],
  purchaseReturns: ({ supplierName }) => ['راجع للمورّد', supplierName],
  closings: (closing) => [
    numbered(closingTitle(closing), closing.serial && numberInSeries(closing.serial, closing.series)),
    closing.partyName,
  ],
  // The fallback word covers a stored kind that has no label in the table.
  cheques: ({ kind, number, partyName }) => [numbered(CHEQUE_KIND_LABEL[kind] ?? 'صك', number), partyName],
  shifts: (shift) => [shiftTitle(shift), shift.openedByName],
  manualEntries: ({ number, memo }) => [numbered('قيد تسوية', number), memo],
  settlements: ({ date }) => ['استلام مستحقات', dayText(date)],
  transfers: ({ note }) => ['تحويل بين الحسابات', note],
  priorSales: ({ date }) => ['مبيعات مرحّلة', dayText(date)],
  stamps: ({ kind, name }) => [kind === 'signature' ? 'توقيع' : 'ختم', name],
  documents: ({ name }) => [named('مرفق', name)],

  projects: ({ name, customerName }, books) => [named(wordsFor(books.settings).project, name), customerName],
  tranches: ({ label, projectId }, books) => [cleanText(label) ?? 'دفعة', nameIn(books.projects, projectId)],
  // A contract has the id of its project, so its own id finds the project's name. OPENS in the
  // feed relies on the same rule.
  contracts: ({ id }, books) => ['شروط العقد', nameIn(books.projects, id)],
  // `party` picks the table of labels, since holds on suppliers have their own words.
  projectHolds: ({ party, kind, projectId }, books) => [
    (party === 'supplier' ? SUB_HOLD_KIND_LABEL : HOLD_KIND_LABEL)[kind],
    nameIn(books.projects, projectId),
  ],
  workers: ({ name }) => [named('عامل', name)],
  labourDays: ({ workerName, projectId }, books) => [
    named('يومية', workerName),
    nameIn(books.projects, projectId),
  ],
  subcontracts: ({ supplierName, projectId }, books) => [
    named('عقد المقاول الفرعي', supplierName),
    nameIn(books.projects, projectId),
  ],
  subClaims: ({ supplierId }, books) => ['مستخلص مقاول فرعي', nameIn(books.suppliers, supplierId)],
  equipment: ({ name }) => [named('معدّة', name)],
  equipmentDays: ({ name, projectId }, books) => [named('يوم عمل', name), nameIn(books.projects, projectId)],
  fundStatements: ({ number, projectName }) => [numbered('كشف عهدة', number), projectName],
  siteIssues: (issue, books) => [issueTitle(issue), nameIn(books.projects, issue.projectId)],
  staffCustodies: ({ holderName, title }) => [named('عهدة', holderName), title],
  siteDiary: ({ date, projectId }, books) => [
    named('يومية موقع', dayText(date)),
    nameIn(books.projects, projectId),
  ],

  // A menu record has the id of its catalog item and takes its name from there.
  menu: ({ id }, books) => [named('طبق', nameIn(books.catalog, id))],
  modifierGroups: ({ name }) => [named('مجموعة اختيارات', name)],
  orders: ({ number, customerName }) => [numbered('طلب', number), customerName],
  batches: ({ productId, expiresAt }, books) => [
    named('تاريخ انتهاء', nameIn(books.catalog, productId)),
    dayText(expiresAt),
  ],
  // The feed passes over moves without writeOff before it asks for a label, so among its created
  // and edited items only the write-off word appears.
  stockMoves: ({ productId, writeOff, note }, books) => [
    named(writeOff ? 'إتلاف' : 'حركة مخزون', nameIn(books.catalog, productId)),
    note,
  ],
  serialUnits: ({ productId, serial }, books) => [named('جهاز', nameIn(books.catalog, productId)), serial],
  workOrders: ({ number, customerName }) => [numbered('تذكرة صيانة', number), customerName],
  styles: ({ name }) => [named('موديل', name)],
  promotions: ({ name }) => [named('تخفيض', name)],
  memberPlans: ({ name }) => [named('خطة اشتراك', name)],
  memberSubs: ({ customerName, planName }) => [named('اشتراك', customerName), planName],
  checkIns: ({ customerName }) => [named('حضور', customerName)],
  properties: ({ name }) => [named('عقار', name)],
  units: ({ name, propertyId }, books) => [named('وحدة', name), nameIn(books.properties, propertyId)],
  leases: ({ customerName, unitId }, books) => [
    named('عقد إيجار', customerName),
    nameIn(books.units, unitId),
  ],
  // A customer's list is labelled by its name alone, without a noun. If that name is blank,
  // activityLabel supplies the general word.
  priceLists: ({ kind, name }) => [kind === 'customer' ? name : named('قائمة أسعار', name)],
  routes: ({ name, repName }) => [named('خط توزيع', name), repName],
  vanLoads: ({ repName, date }) => [named('حمولة سيارة', repName), dayText(date)],

  employees: ({ name }) => [named('موظف', name)],
  payroll: ({ kind, employeeName }) => [PAYROLL_KIND_LABEL[kind], employeeName],
  hrFiles: ({ employeeId }, books) => [named('ملف الموظف', nameIn(books.employees, employeeId))],
  schedules: ({ name }) => [named('جدول دوام', name)],
  attendanceFixes: ({ employeeId, day }, books) => [
    named('تصحيح حضور', nameIn(books.employees, employeeId)),
    dayText(day),
  ],
  attendanceDevices: ({ name }) => [named('جهاز بصمة', name)],
}

/** The label is never empty. `books` lends the names of the records that this one points to. */
export function activityLabel<Name extends ListName>(
  coll: Name,
  record: ListedRecord<Name>,
  books: ActivityBooks,
): ActivityWords {
  // A list without a wording gives an empty pair, so both parts are undefined and the label falls
  // back to "سجل".
  const [words, secondLine] = WORDINGS[coll]?.(record, books) ?? []
  const label = cleanText(words) ?? 'سجل'
  const detail = cleanText(secondLine)
  return detail ? { label, detail } : { label }
}
