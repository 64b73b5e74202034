/** What the stock is worth, how one product moved, what doesn't sell, and what runs out. */
import { type Product, roundStock } from '@/core/catalogue/product'
import { siteMoveLabel } from '@/core/projects/site/siteMaterials'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { lowStock, negativeStock, stockValue } from '@/core/reports/stockFigures'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { isFirstQuantity, movesGoods, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { listedMoves } from '@/core/stock/trueSizes'
import { compareText } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import { daysBetween, type IsoDay } from '@/core/values/days'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import { finish } from '@/features/reports/finish'
import {
  goodsQty,
  isRefusal,
  link,
  qty,
  type Refusal,
  type Report,
  type ReportKit,
  row,
  unitQty,
} from '@/features/reports/kit'
import { type Column, columnsFor, NOTHING, tableOf } from '@/features/reports/table'
import { findProduct } from '@/features/reports/target'

const stockText = (product: Product) => unitQty(product.stock, product)

/**
 * A stock column serves two readers: text gives the quantity with its unit for the view, value the
 * bare rounded number for the digest. The label heads the first, the name the second.
 */
const stockColumn = (label: string, name: string): Column<Product> => ({
  label,
  name,
  kind: 'number',
  text: stockText,
  value: ({ stock }) => roundStock(stock),
})

const productHref = (kit: ReportKit, { id }: Product) => kit.href(link.product(id))

/**
 * Values the tracked goods at their present quantity, whatever period was asked for. The cost
 * total comes from stockValue, while the rows and the retail total come from held, so a change to
 * which products count has to be made on both sides.
 */
export function buildStockValue(kit: ReportKit): Report {
  const products = kit.products()
  const cost = stockValue(products)
  // Only zero is dropped, so stock below zero keeps its row. Its value is negative too, and the
  // sort by falling value puts it under the goods that are worth something: -2 at 1_500 gives
  // -3_000.
  const held = products
    .filter(({ trackStock, stock }) => trackStock && stock !== 0)
    .map((product) => ({
      ...product,
      value: roundHalfUp(product.costPrice * product.stock),
      retail: roundHalfUp(product.salePrice * product.stock),
    }))
    .sort((a, b) => b.value - a.value)
  // Adds the amounts already rounded per product, negative ones included, so 2 missing pieces that
  // sell at 2_000 lower it by 4_000.
  const retail = sumOf(held, (product) => product.retail)
  // Counts fewer products than the table has rows when some are below zero; those are counted in
  // below.
  const inStock = held.filter(({ stock }) => stock > 0).length
  const negative = negativeStock(products)
  const below = negative.items.length
  const untracked = products.filter(({ trackStock }) => !trackStock).length

  const { text, money, unitCost } = columnsFor<(typeof held)[number]>(kit)
  const list = tableOf(
    held,
    [
      text('الصنف', 'product', ({ name }) => name),
      stockColumn('الكمية', 'qty'),
      unitCost('متوسط التكلفة', 'unit_cost', ({ costPrice }) => costPrice),
      money('القيمة', 'value', ({ value }) => value),
    ],
    (product) => ({ tone: product.stock < 0 ? 'warn' : undefined, href: productHref(kit, product) }),
  )

  // The total row repeats cost rather than adding up the rows. Entries guarded by a condition
  // become false when they don't apply, and the negative figures then stay out of the digest
  // altogether.
  return finish(
    kit,
    {
      title: 'قيمة المخزون',
      headline: [
        { label: 'بالتكلفة', value: kit.money(cost) },
        { label: 'بسعر البيع', value: kit.money(retail) },
        { label: 'أصناف في المخزون', value: qty(inStock) },
      ],
      sections: [{ ...list.view, total: row(['الإجمالي', '', '', kit.money(cost)], { strong: true }) }],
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
      ...list.digest,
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

/**
 * Tries the most specific origin first, because a move can carry several marks at once: one with a
 * productionId and the reason 'sale' is production, not a sale. Only when no mark is set does the
 * reason decide, and a reason that the map doesn't know is shown as it is written.
 */
export function moveLabel(move: StockMove): string {
  const atSite = siteMoveLabel(move)
  if (atSite) return atSite
  if (move.writeOff) return move.writeOff === 'damaged' ? 'إتلاف (تالف)' : 'إتلاف (منتهي الصلاحية)'
  if (move.purchaseReturnId) return 'راجع للمورّد'
  if (move.productionId) return 'إنتاج'
  if (move.mergeId) return 'دمج'
  return MOVE_LABEL.get(isFirstQuantity(move) ? 'initial' : move.reason) ?? move.reason
}

/**
 * Returns a refusal instead of a report when no product was named, or when findProduct refuses the
 * name; that refusal is passed on unchanged with its candidates.
 */
export function buildStockMoves(kit: ReportKit): Report | Refusal {
  const named = findProduct(kit)
  if (!named) return { error: 'target_required' }
  if (isRefusal(named)) return named
  // Prefers the product as kit.products() has it, the list that the other stock reports read too,
  // and keeps the found one if its id isn't there.
  const product = kit.products().find(({ id }) => id === named.id) ?? named

  const { stockMoves } = kit.ledger
  // listedMoves gets the product's own moves and the whole list beside them, so the period is
  // applied only afterwards. Moves of the same day are ordered by the time they were recorded,
  // newest first.
  const moves = listedMoves(movesOfProduct(product.id, stockMoves), stockMoves)
    .filter((move) => movesGoods(move) && kit.within(move.date))
    .sort((a, b) => compareText(b.date, a.date) || compareText(b.createdAt, a.createdAt))
  // Each move counts on one side only: quantities of 5 and -3 give 5 in and 3 out. Rounding comes
  // after the sum, so the small errors of single moves don't pile up.
  const received = roundQty(sumOf(moves, (move) => Math.max(0, move.qty)))
  const taken = roundQty(sumOf(moves, (move) => Math.max(0, -move.qty)))
  // Called with the quantity for the in column and with its negative for the out column, so one of
  // the two cells always shows NOTHING.
  const told = (moved: number) => (moved > 0 ? goodsQty(moved, product) : NOTHING)
  const { text, day, money } = columnsFor<StockMove>(kit)
  // A column with only a label is seen by the reader, and one with only a name goes to the digest.
  // That is why the two columns for in and out become one signed qty there. The cost column is
  // left out entirely for those who may not see cost.
  const list = tableOf(
    moves,
    [
      day('التاريخ', 'date', ({ date }) => date),
      text('الحركة', 'move', moveLabel),
      { label: 'وارد', kind: 'number', text: (move) => told(move.qty) },
      { label: 'صادر', kind: 'number', text: (move) => told(-move.qty) },
      { name: 'qty', value: (move) => roundQty(move.qty) },
      kit.can.seeCost && {
        ...money('تكلفة الوحدة', 'unit_cost', ({ unitCost = 0 }) => unitCost),
        // Overrides what money would write, since its default of 0 would make an unknown cost look
        // like goods that were free.
        text: ({ unitCost }) => (unitCost === undefined ? NOTHING : kit.unitMoney(unitCost)),
        value: ({ unitCost }) => (unitCost === undefined ? '' : kit.unitNum(unitCost)),
      },
      text('ملاحظة', undefined, ({ note = '' }) => note.trim()),
    ],
    (move) => ({ href: kit.href(documentPage(move)) }),
  )

  // The balance is that of now, while in and out cover the period asked for, so the two need not
  // add up to it.
  return finish(
    kit,
    {
      title: `حركة صنف: ${product.name}`,
      headline: [
        {
          label: 'الرصيد الحالي',
          value: stockText(product),
          tone: product.stock < 0 ? 'warn' : undefined,
        },
        { label: 'وارد', value: goodsQty(received, product), tone: 'paid' },
        { label: 'صادر', value: goodsQty(taken, product), tone: 'debt' },
      ],
      sections: [list.view],
      notes: [
        !product.trackStock && 'الصنف هذا بدون تتبع مخزون.',
        moves.length === 0 && 'لا توجد حركات مسجّلة لهذا الصنف في هذه الفترة.',
      ],
      href: link.product(product.id),
    },
    {
      figures: { stock: roundStock(product.stock), in: received, out: taken, moves: moves.length },
      ...list.digest,
    },
  )
}

/**
 * The invoice wins when a move names both documents. A move with neither, such as a count, gives
 * no page to link to.
 */
function documentPage({ invoiceId, purchaseId }: StockMove): string | undefined {
  if (invoiceId) return link.invoice(invoiceId)
  return purchaseId && link.purchase(purchaseId)
}

/**
 * Fixed lengths, not the days that have really passed: 'this_month' asks for 30 days without a
 * sale even on the second of the month. The key type admits null and undefined so that a missing
 * period can be looked up without a check.
 */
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
  // A period with a known length wins over a first day. Otherwise the days since from count, at
  // least 1 so that a from of today or later still gives a usable threshold, and 60 when there is
  // no from either.
  return DAYS_OF_PERIOD.get(period) ?? (from ? Math.max(1, daysBetween(from, today)) : 60)
}

/**
 * Keeps the latest sale day of each product; one that never sold has no entry. Returns and quotes
 * are passed over, as are lines without a product. The days compare as text, which works because
 * ISO days sort by date, and '' is before them all.
 */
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

/**
 * The earliest day on which goods of a product came in. buildSlowStock falls back on it for a
 * product with neither a sale nor a creation date.
 */
function firstReceipts(moves: Rows<StockMove>): ReadonlyMap<RecordId, IsoDay> {
  const days = new Map<RecordId, IsoDay>()
  for (const move of moves ?? NO_ROWS) {
    const known = days.get(move.productId)
    if (move.qty > 0 && movesGoods(move) && (!known || move.date < known)) days.set(move.productId, move.date)
  }
  return days
}

/**
 * Finds the tracked goods in stock whose last sale is at least slowDays ago. The whole ledger is
 * searched for that sale, not just the period, since the period only sets the threshold.
 */
export function buildSlowStock(kit: ReportKit): Report {
  const { seeCost } = kit.can
  const threshold = slowDays(kit)
  const sold = lastSaleDates(kit.ledger.invoices)
  const received = firstReceipts(kit.ledger.stockMoves)
  const slow = kit
    .products()
    .filter(({ trackStock, stock }) => trackStock && stock > 0)
    .map((product) => {
      const lastSale = sold.get(product.id)
      // A product that never sold is counted from the day it was created, so a new one isn't
      // called slow at once. The || lets an empty creation date fall through to the first receipt
      // as well.
      const since = lastSale ?? (product.createdAt?.slice(0, 10) || received.get(product.id))
      return {
        ...product,
        lastSale,
        // Without a day to count from, it has stood there for ever.
        idleDays: since ? daysBetween(since, kit.today) : Number.POSITIVE_INFINITY,
        value: roundHalfUp(product.costPrice * product.stock),
      }
    })
    .filter(({ idleDays }) => idleDays >= threshold)
    // The order tells no cost to those who may not see it.
    .sort((a, b) => soldLast(a, b) || (seeCost ? b.value - a.value : b.stock - a.stock))
  const value = sumOf(slow, (each) => each.value)
  const { text, number, money, day } = columnsFor<(typeof slow)[number]>(kit)
  const list = tableOf(
    slow,
    [
      text('الصنف', 'product', ({ name }) => name),
      stockColumn('الكمية', 'qty'),
      {
        ...day('آخر بيع', 'last_sale', ({ lastSale }) => lastSale),
        text: ({ lastSale }) => (lastSale ? kit.day(lastSale) : 'لم يُبع'),
        // The digest gets the word 'never', so that a missing sale can't be taken for a missing
        // value.
        value: ({ lastSale = 'never' }) => lastSale,
      },
      {
        ...number('أيام بدون بيع', undefined, ({ idleDays }) => idleDays),
        // For a product that never sold, idleDays runs from its creation or is infinite, neither
        // of which is a number of days since a sale, so the cell stays empty.
        text: ({ lastSale, idleDays }) => (lastSale ? qty(idleDays) : NOTHING),
      },
      seeCost && money('القيمة', 'value', (product) => product.value),
    ],
    (product) => ({ href: productHref(kit, product) }),
  )

  return finish(
    kit,
    {
      title: 'الأصناف الراكدة',
      headline: [
        {
          label: `بدون بيع من ${counted(threshold, NOUNS.day)}`,
          value: qty(slow.length),
          tone: slow.length > 0 ? 'warn' : undefined,
        },
        seeCost && { label: 'قيمتها بالتكلفة', value: kit.money(value) },
      ],
      sections: [list.view],
      href: '/products',
    },
    {
      figures: { days: threshold, items: slow.length, value: seeCost ? kit.num(value) : undefined },
      ...list.digest,
    },
  )
}

type Idle = { readonly lastSale?: IsoDay; readonly idleDays: number }

/** What never sold comes first. */
function soldLast(a: Idle, b: Idle): number {
  // Turns "has sold" into 0 or 1, so never sold against sold gives -1 and comes first. Two that
  // never sold give 0, which leaves them to the next sort key and keeps infinite idle days out of
  // the subtraction below, where they would give NaN.
  if (!a.lastSale || !b.lastSale) return Number(!!a.lastSale) - Number(!!b.lastSale)
  return b.idleDays - a.idleDays
}

/**
 * lowStock decides both which products are short and in what order; nothing is sorted again here.
 * Those at or below zero are also counted apart as sold out and get the stronger tone.
 */
export function buildLowStock(kit: ReportKit): Report {
  const low = lowStock(kit.products())
  const out = low.filter(({ stock }) => stock <= 0).length
  const { text, number } = columnsFor<Product>(kit)
  const list = tableOf(
    low,
    [
      text('الصنف', 'product', ({ name }) => name),
      stockColumn('الموجود', 'stock'),
      number('حد الطلب', 'reorder_at', ({ lowStockAt = 0 }) => lowStockAt),
    ],
    (product) => ({ tone: product.stock <= 0 ? 'debt' : 'warn', href: productHref(kit, product) }),
  )

  return finish(
    kit,
    {
      title: 'الناقص',
      headline: [
        { label: 'أصناف ناقصة', value: qty(low.length), tone: low.length > 0 ? 'warn' : 'paid' },
        out > 0 && { label: 'منها نفدت', value: qty(out), tone: 'debt' },
      ],
      sections: [list.view],
      notes: [low.length === 0 && 'لا توجد أصناف ناقصة.'],
      href: '/products',
    },
    { figures: { low: low.length, out_of_stock: out }, ...list.digest },
  )
}
