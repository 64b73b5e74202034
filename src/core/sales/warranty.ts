/** The warranty of what is sold: its last day is stamped on the line at the sale and never moves. */
import type { RecordId } from '@/core/records/record'
import { addMonths, daysBetween, type IsoDay, isoDay } from '@/core/values/days'
import { roundHalfUp } from '@/core/values/numbers'
import type { InvoiceLine, InvoiceRecord } from './invoice'

/** `days` are those left while it is active, else those since it ended. */
export type WarrantyReading = { readonly active: boolean; readonly days: number }

type Stamping = Pick<InvoiceRecord, 'type' | 'date'> & {
  readonly monthsOf: (productId: RecordId) => number | undefined
  /** The saved version of the invoice, when it is being edited. */
  readonly existing?: Pick<InvoiceRecord, 'items'>
}

export function warrantyEnd(soldOn: IsoDay, months: number | undefined): IsoDay | null {
  return months && months > 0 ? addMonths(soldOn, roundHalfUp(months)) : null
}

export function warrantyState(lastDay: IsoDay, today: IsoDay = isoDay()): WarrantyReading {
  const daysLeft = daysBetween(today, lastDay)
  return { active: daysLeft >= 0, days: Math.abs(daysLeft) }
}

/** `written` is the last day as the caller's date format shows it. */
export function warrantySentence(lastDay: IsoDay, written: string, today: IsoDay = isoDay()): string {
  const { active, days } = warrantyState(lastDay, today)
  if (!active) return `انتهى الضمان في ${written}`
  return days === 0
    ? `الضمان سارٍ حتى اليوم (${written})`
    : `الضمان سارٍ حتى ${written} (باقٍ ${daysWords(days)})`
}

function daysWords(days: number): string {
  if (days === 1) return 'يوم واحد'
  if (days === 2) return 'يومان'
  return `${days} ${days <= 10 ? 'أيام' : 'يومًا'}`
}

const SPOKEN_MONTHS = new Map([
  [1, 'شهر واحد'],
  [2, 'شهران'],
  [12, 'سنة واحدة'],
  [24, 'سنتان'],
])

export function monthsWords(months: number): string {
  return SPOKEN_MONTHS.get(months) ?? `${months} ${months <= 10 ? 'أشهر' : 'شهرًا'}`
}

/** Only a sale gives a warranty, and a quote does not hold on to devices either. */
export function linesWithWarranty(
  lines: readonly InvoiceLine[],
  { type, date, monthsOf, existing }: Stamping,
): InvoiceLine[] {
  if (type === 'quote') return lines.map(({ units: _units, warrantyUntil: _until, ...line }) => line)
  if (type === 'return') return lines.map(({ warrantyUntil: _until, ...line }) => line)

  return lines.map((line, at) => {
    if (line.warrantyUntil || !line.productId) return line
    const saved = existing?.items[at]
    const savedUntil = saved?.productId === line.productId ? saved.warrantyUntil : undefined
    const warrantyUntil = savedUntil ?? warrantyEnd(date, monthsOf(line.productId))
    return warrantyUntil ? { ...line, warrantyUntil } : line
  })
}
