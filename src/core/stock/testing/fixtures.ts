/** Complete stock records for tests. A test states only the fields it is about. */

import type { MenuEntry, ModifierGroup, ModifierOption } from '@/core/catalogue/menu'
import type { Product } from '@/core/catalogue/product'
import type { Recipe } from '@/core/catalogue/recipes'
import type { Purchase, PurchaseItem, PurchaseReturn } from '@/core/purchases/purchase'
import type { StockBatch } from '@/core/stock/batches'
import type { SerialUnit } from '@/core/stock/serials'
import type { StockMove } from '@/core/stock/stockMove'

/**
 * Builds whole records from fixed defaults and spreads the given fields last, so a given field
 * wins over its default, even when it is given as undefined. The default ids match across records:
 * moves, purchase lines, batches and units all point at the id "product", so records built apart
 * already belong together. Amounts that depend on others are worked out from the given fields
 * before the spread. Dates default to one day, so a test about order has to state its own.
 */
const DAY = '2024-05-01'
const CREATED_AT = '2024-05-01T08:00:00.000Z'

export function aProduct(fields: Partial<Product> = {}): Product {
  return {
    id: 'product',
    name: 'أرز',
    costPrice: 2_000,
    salePrice: 3_000,
    trackStock: true,
    stock: 10,
    usageCount: 0,
    lastUsedAt: CREATED_AT,
    createdAt: CREATED_AT,
    ...fields,
  }
}

/** `aRecipe({ rice: 2 })` takes 2 of the product whose id is "rice". */
export function aRecipe(quantities: Record<string, number>, fields: Partial<Recipe> = {}): Recipe {
  // Lines given in the second argument replace those made from the quantities.
  return { lines: Object.entries(quantities).map(([productId, qty]) => ({ productId, qty })), ...fields }
}

export function aStockMove(fields: Partial<StockMove> = {}): StockMove {
  return {
    id: 'move',
    productId: 'product',
    qty: 1,
    date: DAY,
    reason: 'adjust',
    createdAt: CREATED_AT,
    ...fields,
  }
}

export function aPurchaseItem(fields: Partial<PurchaseItem> = {}): PurchaseItem {
  // Read before the spread so that the landed cost follows it: a unit cost of 3_000 alone gives a
  // landed cost of 3_000 too.
  const unitCost = fields.unitCost ?? 2_000
  return { productId: 'product', name: 'أرز', qty: 5, unitCost, landedUnitCost: unitCost, ...fields }
}

/** Unpaid and in the home currency. The totals that are not given follow from those that are. */
export function aPurchase(fields: Partial<Purchase> = {}): Purchase {
  const extrasTotal = fields.extrasTotal ?? 0
  // A total of 12_000 with extras of 2_000 leaves goods of 10_000. The one default line holds 5
  // pieces, so a fifth of the goods as its unit cost makes the line add up to them.
  const goodsTotal = fields.goodsTotal ?? (fields.total === undefined ? 10_000 : fields.total - extrasTotal)
  return {
    id: 'purchase',
    serial: 1,
    date: DAY,
    supplierId: 'supplier',
    currency: 'LYD',
    rate: 1,
    items: [aPurchaseItem({ unitCost: goodsTotal / 5 })],
    goodsTotal,
    extrasTotal,
    total: goodsTotal + extrasTotal,
    owedForeign: goodsTotal,
    paid: 0,
    createdAt: CREATED_AT,
    ...fields,
  }
}

export function aPurchaseReturn(fields: Partial<PurchaseReturn> = {}): PurchaseReturn {
  // The single line has one piece, so its unit cost is the total. Items that a test gives do not
  // change the total.
  const total = fields.total ?? 2_000
  return {
    id: 'purchase-return',
    date: DAY,
    supplierId: 'supplier',
    supplierName: 'شركة الواحة',
    items: [{ productId: 'product', name: 'أرز', qty: 1, unitCost: total }],
    total,
    entryId: 'entry',
    createdAt: CREATED_AT,
    ...fields,
  }
}

export function aBatch(fields: Partial<StockBatch> = {}): StockBatch {
  return { id: 'batch', productId: 'product', code: 'B1', receivedOn: DAY, createdAt: CREATED_AT, ...fields }
}

/**
 * Has no purchase unless one is given, so its history begins as stock that was already there.
 */
export function aSerialUnit(fields: Partial<SerialUnit> = {}): SerialUnit {
  return {
    id: 'unit',
    productId: 'product',
    serial: 'SN1001',
    receivedOn: DAY,
    createdAt: CREATED_AT,
    ...fields,
  }
}

export function aMenuEntry(fields: Partial<MenuEntry> = {}): MenuEntry {
  return { id: 'product', createdAt: CREATED_AT, ...fields }
}

export function aModifierOption(fields: Partial<ModifierOption> = {}): ModifierOption {
  return { id: 'option', label: 'حار', price: 0, ...fields }
}

export function aModifierGroup(fields: Partial<ModifierGroup> = {}): ModifierGroup {
  return {
    id: 'group',
    name: 'الإضافات',
    min: 0,
    max: 0,
    options: [aModifierOption()],
    createdAt: CREATED_AT,
    ...fields,
  }
}
