/** The sales from which a customer at the till may bring a piece back. */
import { underNameNow } from '@/core/parties/nameNow'
import type { CustomerRecord } from '@/core/parties/parties'
import { NO_ROWS, perRecord, type Rows } from '@/core/records/lists'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { ReturnableLine } from '@/core/sales/returns'
import { linesLeftOn } from '@/core/sales/voidPlan'
import {
  normalizeSerial,
  numbersOf,
  type SerialUnit,
  type SoldUnitRef,
  unitByScan,
} from '@/core/stock/serials'
import { arabicIncludes, compareText, normalizeArabic, searchKey } from '@/core/values/arabicText'
import { addDays, formatDay, type IsoDay } from '@/core/values/days'
import { digitsOnly, toLatinDigits } from '@/core/values/typedNumbers'

export type ExchangeableSale = {
  readonly sale: InvoiceRecord
  /** As he is called now. */
  readonly customerName?: string
  readonly lines: readonly ReturnableLine[]
}

/** Tells it from the others that have the same goods. */
export const saleHead = ({ sale, customerName }: Omit<ExchangeableSale, 'lines'>) =>
  [`فاتورة ${sale.number}`, formatDay(sale.date), customerName].filter(Boolean).join(' · ')

/** How far back a sale is found without its number, today included. */
export const DAYS_BACK = 30

const MOST_SHOWN = 20

/** A search asks about the same sales at every keystroke. */
const nameKeys = perRecord(({ customerName = '', items }: InvoiceRecord) => ({
  customer: searchKey(customerName),
  lines: items.map(({ name }) => searchKey(name)),
}))

/** A number as it is copied from a receipt: in any digits, perhaps without its dash or its hamza. */
const numberKey = (text: string) => normalizeArabic(toLatinDigits(text)).replace(/[\s-]/g, '')

/** The newest first. Its number, or that of a device on it, finds a sale however old it is; a name only those of the last days. */
export function exchangeableSales(
  invoices: Rows<InvoiceRecord>,
  query: string,
  today: IsoDay,
  customers: Rows<CustomerRecord>,
  units?: Rows<SerialUnit>,
): ExchangeableSale[] {
  const number = numberKey(query)
  const isNumber = /^\d+$/.test(number)
  const name = searchKey(query)
  const numbered = new Set([...salesNumbered(number, invoices), ...salesOfDevice(query, invoices, units)])
  // With letters, it may as well be the name of a piece.
  const named = isNumber ? NO_ROWS : salesSince(addDays(today, 1 - DAYS_BACK), today, invoices)
  const candidates = [...new Set([...numbered, ...named])]

  const found: ExchangeableSale[] = []
  for (const sale of candidates.sort((a, b) => compareText(b.createdAt, a.createdAt))) {
    const keys = nameKeys(sale)
    const { customerName } = underNameNow(sale, customers)
    const isRenamed = customerName !== sale.customerName
    const isHis = keys.customer.includes(name) || (isRenamed && arabicIncludes(customerName, name))
    const isNamed = numbered.has(sale) || isHis
    if (!isNamed && !keys.lines.some((key) => key.includes(name))) continue

    // What was added to a dish comes back with it.
    const lines = linesLeftOn(sale, invoices).filter(
      ({ productId, lineIndex }) => productId && !sale.items[lineIndex]?.addOn,
    )
    const isMeant = isNamed || lines.some(({ lineIndex }) => keys.lines[lineIndex]?.includes(name))
    if (lines.length > 0 && isMeant) found.push({ sale, customerName, lines })
    if (found.length === MOST_SHOWN) break
  }
  return found
}

function salesSince(from: IsoDay, to: IsoDay, invoices: Rows<InvoiceRecord> = NO_ROWS): InvoiceRecord[] {
  return invoices.filter(({ type, date }) => type === 'sale' && date >= from && date <= to)
}

/** Its digits alone count, "A-112" is 112, unless letters were typed with them. */
function salesNumbered(typed: string, invoices: Rows<InvoiceRecord> = NO_ROWS): InvoiceRecord[] {
  const digits = digitsOnly(typed)
  if (!digits) return []
  return invoices.filter(
    ({ type, number }) =>
      type === 'sale' &&
      number.length >= digits.length &&
      digitsOnly(toLatinDigits(number)) === digits &&
      (typed === digits || numberKey(number) === typed),
  )
}

/** By the number on the receipt, or by the one that was put right since. */
function salesOfDevice(
  typed: string,
  invoices: Rows<InvoiceRecord> = NO_ROWS,
  units: Rows<SerialUnit>,
): InvoiceRecord[] {
  const number = normalizeSerial(typed)
  const registered = unitByScan(typed, units)
  const isMeant = (unit: SoldUnitRef) => unit.id === registered?.id || numbersOf(unit).includes(number)
  return invoices.filter(
    ({ type, items }) => type === 'sale' && items.some(({ units }) => units?.some(isMeant)),
  )
}
