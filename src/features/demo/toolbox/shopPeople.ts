/** The people around a demo shop, and what they take without paying for all of it. Everybody is invented. */
import type { CustomerRecord, SupplierRecord } from '@/core/parties/parties'
import type { RecordId } from '@/core/records/record'
import { d } from './amounts'
import type { ShopKit } from './shopKit'

/** No number of a mobile line begins like this, so nobody gets a call. */
export const phone = (place: number) => `0910000${place}`

export function addCategories(kit: ShopKit, names: Readonly<Record<RecordId, string>>): void {
  const createdAt = kit.at(kit.day(-60), 9)
  for (const [id, name] of Object.entries(names)) {
    kit.categories.push({ id, name, kind: 'product', createdAt, ...kit.office })
  }
}

export function addSuppliers(kit: ShopKit, rows: readonly SupplierRecord[]): void {
  const createdAt = kit.at(kit.day(-60), 9)
  rows.forEach((row, place) => {
    kit.suppliers.push({ phone: phone(201 + place), billKind: 'goods', ...row, createdAt, ...kit.office })
  })
}

export function addCustomers(kit: ShopKit, rows: readonly CustomerRecord[]): void {
  const createdAt = kit.at(kit.day(-58), 10)
  rows.forEach((row, place) => {
    kit.customers.push({ phone: phone(301 + place), ...row, createdAt, ...kit.office })
  })
}

type AccountSale = {
  readonly customerId: RecordId
  readonly ago: number
  /** How many of each product. */
  readonly goods?: Readonly<Record<RecordId, number>>
  /** The same, in whole packs. */
  readonly packs?: Readonly<Record<RecordId, number>>
  /** In dinars, at once. */
  readonly paid: number
  /** In dinars, so many days ago. */
  readonly collected?: readonly (readonly [ago: number, amount: number | 'rest', method?: string])[]
  readonly notes?: string
}

export function sellOnAccount(kit: ShopKit, sales: readonly AccountSale[]): void {
  sales.forEach(({ customerId, ago, goods = {}, packs = {}, paid, collected = [], notes }, place) => {
    const id = `i-${place + 1}`
    const lines = [
      ...Object.entries(packs).map(([productId, qty]) => ({
        productId,
        qty,
        pack: kit.product(productId).packs?.[0]?.unit,
      })),
      ...Object.entries(goods).map(([productId, qty]) => ({ productId, qty })),
    ]
    const payments = [{ amount: d(paid), method: 'cash' }]
    kit.sale({ id, date: kit.day(-ago), hour: 17, minute: 30, customerId, lines, paid: payments, notes })
    for (const [later, amount, method] of collected) kit.collect(id, amount, kit.day(-later), 18, method)
  })
}
