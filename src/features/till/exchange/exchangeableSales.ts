/** The sales from which a customer at the till may bring a piece back. */
import { NO_ROWS, perRecord, type Rows } from '@/core/records/lists'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { ReturnableLine } from '@/core/sales/returns'
import { linesLeftOn } from '@/core/sales/voidPlan'
import { compareText, normalizeArabic } from '@/core/values/arabicText'
import { addDays, type IsoDay } from '@/core/values/days'
import { digitsOnly, toLatinDigits } from '@/core/values/typedNumbers'

export type ExchangeableSale = {
  readonly sale: InvoiceRecord
  readonly lines: readonly ReturnableLine[]
}

/** How far back a sale is found without its number, today included. */
export const DAYS_BACK = 30

const MOST_SHOWN = 20

/** A search asks about the same sales at every keystroke. */
const nameKeys = perRecord(({ customerName = '', items }: InvoiceRecord) => ({
  customer: normalizeArabic(customerName),
  lines: items.map(({ name }) => normalizeArabic(name)),
}))

/** The newest first. A number finds its sale however old it is; a name only those of the last days. */
export function exchangeableSales(
  invoices: Rows<InvoiceRecord>,
  query: string,
  today: IsoDay,
): ExchangeableSale[] {
  const number = toLatinDigits(query.trim())
  const isNumber = /^\d+$/.test(number)
  const name = isNumber ? '' : normalizeArabic(query)
  const candidates = isNumber
    ? salesNumbered(number, invoices)
    : salesSince(addDays(today, 1 - DAYS_BACK), today, invoices)

  const found: ExchangeableSale[] = []
  for (const sale of candidates.sort((a, b) => compareText(b.createdAt, a.createdAt))) {
    const keys = nameKeys(sale)
    const isNamed = keys.customer.includes(name)
    if (!isNamed && !keys.lines.some((key) => key.includes(name))) continue

    // What was added to a dish comes back with it.
    const lines = linesLeftOn(sale, invoices).filter(
      ({ productId, lineIndex }) => productId && !sale.items[lineIndex]?.addOn,
    )
    const isMeant = isNamed || lines.some(({ lineIndex }) => keys.lines[lineIndex]?.includes(name))
    if (lines.length > 0 && isMeant) found.push({ sale, lines })
    if (found.length === MOST_SHOWN) break
  }
  return found
}

function salesSince(from: IsoDay, to: IsoDay, invoices: Rows<InvoiceRecord> = NO_ROWS): InvoiceRecord[] {
  return invoices.filter(({ type, date }) => type === 'sale' && date >= from && date <= to)
}

/** Its digits alone count: "A-112" is 112. */
function salesNumbered(digits: string, invoices: Rows<InvoiceRecord> = NO_ROWS): InvoiceRecord[] {
  return invoices.filter(
    ({ type, number }) =>
      type === 'sale' && number.length >= digits.length && digitsOnly(toLatinDigits(number)) === digits,
  )
}
