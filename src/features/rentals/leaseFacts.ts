/** The lines in which a lease is told on screen. */
import type { FactLine } from '@/core/parties/facts'
import { type LeaseSheet, unitDescription } from '@/core/rentals/leaseSheet'
import type { BusinessSettings } from '@/core/settings/settings'
import { leftToRight } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import { formatDay } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'

/**
 * Just the settings that wording needs, so callers can pass the whole business settings.
 */
type Written = Pick<BusinessSettings, 'decimals' | 'currencySymbol' | 'dateFormat'>

/**
 * The label doubles as the key, so labels within one list must differ.
 */
export const textLine = (label: string, value: string): FactLine => ({
  key: label,
  label,
  value,
  kind: 'text',
})

/**
 * The currency symbol goes into `unit`, apart from the formatted number, so `value` must not carry
 * it as well.
 */
export const moneyLine = (
  label: string,
  amount: MoneyAmount,
  { decimals, currencySymbol }: Written,
): FactLine => ({
  key: label,
  label,
  value: formatMoney(amount, decimals),
  unit: currencySymbol,
  kind: 'figure',
})

/** `title` names what is let. */
export function partyFacts(title: string, sheet: LeaseSheet): FactLine[] {
  const { tenantName, tenantPhone, address } = sheet
  // The phone joins the name when there is one, wrapped so that its digits keep their order inside
  // Arabic text. A missing address leaves out its line instead of showing an empty one.
  return [
    textLine('المستأجر', [tenantName, tenantPhone && leftToRight(tenantPhone)].filter(Boolean).join(' · ')),
    textLine('الوحدة', title),
    textLine('وصفها', unitDescription(sheet)),
    ...(address ? [textLine('العنوان', address)] : []),
  ]
}

export function termFacts(sheet: LeaseSheet, written: Written): FactLine[] {
  const { startOn, endOn, endedOn, increasePct } = sheet
  // A lease ended early shows the day it really ended: written to 31 December but ended on 30
  // June, it reads 30 June. The months are the sheet's own figure and are not recounted here. An
  // increase of zero reads the same as none.
  return [
    textLine('من', formatDay(startOn, written.dateFormat)),
    textLine('إلى', formatDay(endedOn ?? endOn, written.dateFormat)),
    textLine('مدة العقد', counted(sheet.months, NOUNS.month)),
    moneyLine('الإيجار الشهري', sheet.monthly, written),
    textLine('موعد الدفع', sheet.everyLabel),
    moneyLine('الإيجار كل مرة', sheet.perPayment, written),
    textLine('مهلة السداد', counted(sheet.graceDays, NOUNS.day)),
    textLine('الزيادة السنوية', increasePct ? `${increasePct}%` : 'لا توجد'),
  ]
}

export function depositFacts(
  { deposit, depositHeld }: Pick<LeaseSheet, 'deposit' | 'depositHeld'>,
  written: Written,
): FactLine[] {
  const agreed = 'المبلغ المتفق عليه'
  // No agreed deposit, or one of zero, is told in words. The held amount is a figure even at zero,
  // since it is counted separately from what was agreed.
  return [
    deposit ? moneyLine(agreed, deposit, written) : textLine(agreed, 'لا يوجد'),
    moneyLine('التأمين المحفوظ', depositHeld, written),
  ]
}
