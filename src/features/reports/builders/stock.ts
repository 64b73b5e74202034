/** What the stock is worth, how one product moved, what doesn't sell, and what runs out. */
import type { Product } from '@/core/catalogue/product'
import { siteMoveLabel } from '@/core/projects/site/siteMaterials'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { lowStock, negativeStock, stockValue } from '@/core/reports/stockFigures'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { compareText } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import { daysBetween, type IsoDay } from '@/core/values/days'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import {
  col,
  findProduct,
  finish,
  isRefusal,
  link,
  NEGATIVE,
  qty,
  type Refusal,
  type Report,
  type ReportKit,
  row,
} from '@/features/reports/kit'

const NOTHING = '·'

function stockText({ stock, unit }: Pick<Product, 'stock' | 'unit'>): string {
  if (!unit) return qty(stock)
  return stock < 0 ? `${qty(-stock)} ${unit} ${NEGATIVE}` : `${qty(stock)} ${unit}`
}

const productHref = (kit: ReportKit, { id }: Product) => kit.href(link.product(id))

export function buildStockValue(kit: ReportKit): Report {
  const products = kit.products()
  const cost = stockValue(products)
  const held = products
    .filter(({ trackStock, stock }) => trackStock && stock !== 0)
    .map((product) => ({
      product,
      value: roundHalfUp(product.costPrice * product.stock),
      retail: roundHalfUp(product.salePrice * product.stock),
    }))
    .sort((a, b) => b.value - a.value)
  const retail = sumOf(held, (each) => each.retail)
  const inStock = held.filter(({ product }) => product.stock > 0).length
  const negative = negativeStock(products)
  const below = negative.items.length
  const untracked = products.filter(({ trackStock }) => !trackStock).length

  return finish(
    kit,
    {
      title: 'قيمة المخزون',
      headline: [
        { label: 'بالتكلفة', value: kit.money(cost) },
        { label: 'بسعر البيع', value: kit.money(retail) },
        { label: 'أصناف في المخزون', value: qty(inStock) },
      ],
      sections: [
        {
          columns: [
            col('الصنف'),
            col('الكمية', 'number'),
            col('متوسط التكلفة', 'money'),
            col('القيمة', 'money'),
          ],
          rows: held.map(({ product, value }) =>
            row([product.name, stockText(product), kit.money(product.costPrice), kit.money(value)], {
              tone: product.stock < 0 ? 'warn' : undefined,
              href: productHref(kit, product),
            }),
          ),
          total: row(['الإجمالي', '', '', kit.money(cost)], { strong: true }),
        },
      ],
      notes: [
        below > 0 &&
          `كمية ${counted(below, NOUNS.product)} أقل من صفر، تُنقص القيمة ${kit.money(negative.value)}. القيمة هنا هي الكميات الحالية بسعر الشراء، أما «المخزون» في المركز المالي فيُحسب من فواتير الشراء وتكلفة ما بيع، فيختلفان حتى يُصحّحها الجرد.`,
        untracked > 0 && `${counted(untracked, NOUNS.product)} دون تتبع مخزون، ولم تدخل في القيمة.`,
      ],
      href: '/products',
    },
    {
      figures: {
        value: kit.num(cost),
        retail_value: kit.num(retail),
        items: inStock,
        ...(below > 0 && { negative_items: below, negative_value: kit.num(negative.value) }),
      },
      columns: ['product', 'qty', 'unit_cost', 'value'],
      rows: held.map(({ product, value }) => [
        product.name,
        product.stock,
        kit.num(product.costPrice),
        kit.num(value),
      ]),
    },
  )
}

/** Also knows what no version of ours writes any more. */
const MOVE_LABEL: ReadonlyMap<string, string> = new Map([
  ['sale', 'بيع'],
  ['return', 'راجع'],
  ['adjust', 'تعديل يدوي'],
  ['initial', 'رصيد أول المدة'],
  ['purchase', 'شراء'],
  ['count', 'جرد'],
])

export function moveLabel(move: StockMove): string {
  const atSite = siteMoveLabel(move)
  if (atSite) return atSite
  if (move.writeOff) return move.writeOff === 'damaged' ? 'إتلاف (تالف)' : 'إتلاف (منتهي الصلاحية)'
  if (move.purchaseReturnId) return 'راجع للمورّد'
  if (move.productionId) return 'إنتاج'
  if (move.mergeId) return 'دمج'
  return MOVE_LABEL.get(move.reason) ?? move.reason
}

export function buildStockMoves(kit: ReportKit): Report | Refusal {
  const named = findProduct(kit)
  if (!named) return { error: 'target_required' }
  if (isRefusal(named)) return named
  const product = kit.products().find(({ id }) => id === named.id) ?? named

  const moves = movesOfProduct(product.id, kit.ledger.stockMoves)
    .filter(({ date }) => kit.within(date))
    .sort((a, b) => compareText(b.date, a.date) || compareText(b.createdAt, a.createdAt))
  const received = sumOf(moves, (move) => Math.max(0, move.qty))
  const taken = sumOf(moves, (move) => Math.max(0, -move.qty))
  const seesCost = kit.can.seeCost

  return finish(
    kit,
    {
      title: `حركة صنف: ${product.name}`,
      headline: [
        {
          label: 'الرصيد الحالي',
          value: stockText(product),
          ...(product.stock < 0 && { tone: 'warn' as const }),
        },
        { label: 'وارد', value: qty(received), tone: 'paid' },
        { label: 'صادر', value: qty(taken), tone: 'debt' },
      ],
      sections: [
        {
          columns: [
            col('التاريخ', 'date'),
            col('الحركة'),
            col('وارد', 'number'),
            col('صادر', 'number'),
            ...(seesCost ? [col('تكلفة الوحدة', 'money')] : []),
            col('ملاحظة'),
          ],
          rows: moves.map((move) =>
            row(
              [
                kit.day(move.date),
                moveLabel(move),
                move.qty > 0 ? qty(move.qty) : NOTHING,
                move.qty < 0 ? qty(-move.qty) : NOTHING,
                ...(seesCost ? [move.unitCost === undefined ? NOTHING : kit.money(move.unitCost)] : []),
                move.note?.trim() ?? '',
              ],
              { href: kit.href(documentPage(move)) },
            ),
          ),
        },
      ],
      notes: [
        !product.trackStock && 'الصنف هذا بدون تتبع مخزون.',
        moves.length === 0 && 'لا توجد حركات مسجّلة لهذا الصنف في هذه الفترة.',
      ],
      href: link.product(product.id),
    },
    {
      figures: { stock: product.stock, in: received, out: taken, moves: moves.length },
      columns: ['date', 'move', 'qty', ...(seesCost ? ['unit_cost'] : [])],
      rows: moves.map((move) => [
        move.date,
        moveLabel(move),
        move.qty,
        ...(seesCost ? [move.unitCost === undefined ? '' : kit.num(move.unitCost)] : []),
      ]),
    },
  )
}

function documentPage({ invoiceId, purchaseId }: StockMove): string | undefined {
  if (invoiceId) return link.invoice(invoiceId)
  return purchaseId && link.purchase(purchaseId)
}

const DAYS_OF_PERIOD: ReadonlyMap<string | null | undefined, number> = new Map([
  ['last_7_days', 7],
  ['last_30_days', 30],
  ['this_month', 30],
  ['last_month', 30],
  ['last_90_days', 90],
  ['this_quarter', 90],
  ['last_quarter', 90],
  ['this_year', 365],
  ['last_year', 365],
])

/** How long a product must have gone without a sale. */
export function slowDays({ args: { period, from }, today }: Pick<ReportKit, 'args' | 'today'>): number {
  return DAYS_OF_PERIOD.get(period) ?? (from ? Math.max(1, daysBetween(from, today)) : 60)
}

export function lastSaleDates(invoices: Rows<InvoiceRecord>): ReadonlyMap<RecordId, IsoDay> {
  const days = new Map<RecordId, IsoDay>()
  for (const { type, date, items } of invoices ?? NO_ROWS) {
    if (type !== 'sale') continue
    for (const { productId } of items) {
      if (productId && date > (days.get(productId) ?? '')) days.set(productId, date)
    }
  }
  return days
}

function firstReceipts(moves: Rows<StockMove>): ReadonlyMap<RecordId, IsoDay> {
  const days = new Map<RecordId, IsoDay>()
  for (const move of moves ?? NO_ROWS) {
    const known = days.get(move.productId)
    if (move.qty > 0 && (!known || move.date < known)) days.set(move.productId, move.date)
  }
  return days
}

export function buildSlowStock(kit: ReportKit): Report {
  const threshold = slowDays(kit)
  const sold = lastSaleDates(kit.ledger.invoices)
  const received = firstReceipts(kit.ledger.stockMoves)
  const slow = kit
    .products()
    .filter(({ trackStock, stock }) => trackStock && stock > 0)
    .map((product) => {
      const lastSale = sold.get(product.id)
      const since = lastSale ?? (product.createdAt?.slice(0, 10) || received.get(product.id))
      return {
        product,
        lastSale,
        // Without a day to count from, it has stood there for ever.
        idleDays: since ? daysBetween(since, kit.today) : Number.POSITIVE_INFINITY,
        value: roundHalfUp(product.costPrice * product.stock),
      }
    })
    .filter(({ idleDays }) => idleDays >= threshold)
    .sort((a, b) => soldLast(a, b) || b.value - a.value)
  const value = sumOf(slow, (each) => each.value)
  const seesCost = kit.can.seeCost

  return finish(
    kit,
    {
      title: 'الأصناف الراكدة',
      headline: [
        {
          label: `بدون بيع من ${counted(threshold, NOUNS.day)}`,
          value: qty(slow.length),
          ...(slow.length > 0 && { tone: 'warn' as const }),
        },
        seesCost && { label: 'قيمتها بالتكلفة', value: kit.money(value) },
      ],
      sections: [
        {
          columns: [
            col('الصنف'),
            col('الكمية', 'number'),
            col('آخر بيع', 'date'),
            col('أيام بدون بيع', 'number'),
            ...(seesCost ? [col('القيمة', 'money')] : []),
          ],
          rows: slow.map(({ product, lastSale, idleDays, ...each }) =>
            row(
              [
                product.name,
                stockText(product),
                lastSale ? kit.day(lastSale) : 'لم يُبع',
                lastSale ? qty(idleDays) : NOTHING,
                ...(seesCost ? [kit.money(each.value)] : []),
              ],
              { href: productHref(kit, product) },
            ),
          ),
        },
      ],
      href: '/products',
    },
    {
      figures: { days: threshold, items: slow.length, value: seesCost ? kit.num(value) : undefined },
      columns: ['product', 'qty', 'last_sale', ...(seesCost ? ['value'] : [])],
      rows: slow.map(({ product, lastSale = 'never', ...each }) => [
        product.name,
        product.stock,
        lastSale,
        ...(seesCost ? [kit.num(each.value)] : []),
      ]),
    },
  )
}

type Idle = { readonly lastSale?: IsoDay; readonly idleDays: number }

/** What never sold comes first. */
function soldLast(a: Idle, b: Idle): number {
  if (!a.lastSale || !b.lastSale) return Number(!!a.lastSale) - Number(!!b.lastSale)
  return b.idleDays - a.idleDays
}

export function buildLowStock(kit: ReportKit): Report {
  const low = lowStock(kit.products())
  const out = low.filter(({ stock }) => stock <= 0).length

  return finish(
    kit,
    {
      title: 'الناقص',
      headline: [
        { label: 'أصناف ناقصة', value: qty(low.length), tone: low.length > 0 ? 'warn' : 'paid' },
        out > 0 && { label: 'منها نفدت', value: qty(out), tone: 'debt' },
      ],
      sections: [
        {
          columns: [col('الصنف'), col('الموجود', 'number'), col('حد الطلب', 'number')],
          rows: low.map((product) =>
            row([product.name, stockText(product), qty(product.lowStockAt ?? 0)], {
              tone: product.stock <= 0 ? 'debt' : 'warn',
              href: productHref(kit, product),
            }),
          ),
        },
      ],
      notes: [low.length === 0 && 'لا توجد أصناف ناقصة.'],
      href: '/products',
    },
    {
      figures: { low: low.length, out_of_stock: out },
      columns: ['product', 'stock', 'reorder_at'],
      rows: low.map(({ name, stock, lowStockAt = 0 }) => [name, stock, lowStockAt]),
    },
  )
}
