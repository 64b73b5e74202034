/** The columns of a sheet of customers or suppliers. */
import { normalizeArabic } from '@/core/values/arabicText'
import { claimedColumns, type HeadingWords } from './headings'

/**
 * Each label is also among the words of its own field in HEADINGS, so a sheet headed with these
 * labels is matched to the same fields. Keep that so when a label changes.
 */
export const CUSTOMER_COLUMN_LABEL = {
  name: 'الاسم',
  phone: 'الهاتف',
  note: 'ملاحظة',
  city: 'المدينة',
  group: 'الفئة',
  opening: 'الرصيد الافتتاحي',
  owes: 'عليه',
  credit: 'له',
  direction: 'نوع الرصيد',
} as const

/**
 * Follows the keys above, so a field added there also widens the type that HEADINGS is keyed by.
 */
export type PartyField = keyof typeof CUSTOMER_COLUMN_LABEL

// biome-ignore format: one field to a row
const HEADINGS: HeadingWords<PartyField> = {
  name: ['الاسم', 'اسم الزبون', 'الزبون', 'العميل', 'اسم العميل', 'الاسم الكامل', 'اسم المورد', 'المورد', 'المورّد', 'name', 'customer', 'client', 'full name', 'supplier', 'vendor'],
  phone: ['الهاتف', 'رقم الهاتف', 'الجوال', 'الموبايل', 'رقم الجوال', 'رقم الموبايل', 'موبايل', 'هاتف', 'التلفون', 'رقم التلفون', 'الهاتف المحمول', 'phone', 'mobile', 'tel', 'telephone', 'phone number'],
  note: ['ملاحظة', 'ملاحظات', 'البيان', 'العنوان', 'note', 'notes', 'address', 'comment', 'remarks'],
  city: ['المدينة', 'city'],
  group: ['الفئة', 'فئة الزبون', 'فئة الزبائن', 'فئة العميل', 'فئة العملاء', 'التصنيف', 'المجموعة', 'group', 'segment'],
  opening: ['الرصيد', 'الرصيد الافتتاحي', 'رصيد افتتاحي', 'رصيد', 'المستحق', 'الدين', 'المديونية', 'الباقي', 'opening balance', 'opening', 'balance', 'debt', 'due', 'owed'],
  owes: ['عليه', 'مدين', 'عليه رصيد', 'المبلغ المستحق عليه', 'debit', 'dr', 'receivable'],
  credit: ['له', 'دائن', 'له رصيد', 'المبلغ المستحق له', 'credit', 'cr', 'payable'],
  direction: ['نوع الرصيد', 'الحالة', 'عليه او له', 'عليه/له', 'له/عليه', 'مدين/دائن', 'dr/cr', 'balance type'],
}

/** Goods have one, and would pass for customers by it. */
const SCIENTIFIC_NAME = normalizeArabic('الاسم العلمي')

/**
 * A heading that begins with the scientific name is blanked, not removed, so the columns after it
 * keep their index: ['الاسم العلمي', 'الهاتف'] goes on as ['', 'الهاتف'], with the phone still at
 * 1. Both sides of the comparison are normalized; other headings are passed on as typed.
 */
export const mapColumns = (header: readonly string[]) =>
  claimedColumns(
    header.map((heading) => (normalizeArabic(heading ?? '').startsWith(SCIENTIFIC_NAME) ? '' : heading)),
    HEADINGS,
  )
