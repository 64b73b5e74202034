/** What older files lack, filled in as a restore reads them. It holds for every file, whatever its version. */
import type { BusinessCollection, RecordOf } from '@/core/books'
import type { Product } from '@/core/catalogue/product'
import type { CustomerRecord } from '@/core/parties/parties'
import { newId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import type { IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

/** A product of the oldest files: a name that was remembered from sales. */
type LegacyProduct = {
  readonly name: string
  readonly lastPrice: MoneyAmount
  readonly usageCount: number
  readonly lastUsedAt: IsoTime
}

export function isLegacyProduct(item: object): item is LegacyProduct {
  return 'lastPrice' in item && !('salePrice' in item)
}

type Upgrade = {
  readonly record: (name: BusinessCollection, record: object) => RecordOf<BusinessCollection>
  /** Those whom the invoices name, in their order, where the file itself holds no customers. Asked for last. */
  readonly customers: () => readonly CustomerRecord[]
}

export function createUpgrade(hasCustomers: boolean, at: IsoTime): Upgrade {
  const customers = new Map<string, CustomerRecord>()

  /** The first invoice that names somebody makes him; a later one may know his phone. */
  function customerOf({ customerName, customerPhone }: InvoiceRecord): CustomerRecord | undefined {
    const name = typeof customerName === 'string' && customerName.trim()
    if (!name) return undefined
    const known = customers.get(name) ?? { id: newId(), name, createdAt: at }
    const phone = known.phone || customerPhone
    const customer = phone ? { ...known, phone } : known
    customers.set(name, customer)
    return customer
  }

  function invoice(record: InvoiceRecord): InvoiceRecord {
    const { type = 'sale', items } = record
    const customerId = hasCustomers ? undefined : customerOf(record)?.id
    return {
      ...record,
      type,
      ...(Array.isArray(items) && { items: items.map((line) => ({ costAtSale: 0, ...line })) }),
      ...(customerId && { customerId }),
    }
  }

  return {
    record(name, record) {
      if (name === 'invoices') return invoice(record as InvoiceRecord)
      if (name === 'payments') return { method: 'cash', ...record } as Payment
      if (name === 'catalog' && isLegacyProduct(record)) return productFrom(record)
      return record as RecordOf<BusinessCollection>
    },
    customers: () => [...customers.values()],
  }
}

function productFrom({ name, lastPrice, usageCount, lastUsedAt }: LegacyProduct): Product {
  return {
    id: newId(),
    name,
    costPrice: 0,
    salePrice: lastPrice,
    stock: 0,
    trackStock: false,
    usageCount,
    lastUsedAt,
  }
}
