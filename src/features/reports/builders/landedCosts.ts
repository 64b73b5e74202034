/** How freight, customs and the like raised the cost of what was bought: bill by bill, or for one product. */
import type { Product } from '@/core/catalogue/product'
import { currencyInfo, isHome, writtenRate } from '@/core/money/currencies'
import {
  decimalsOn,
  type LandedCostSplit,
  type LandedLine,
  landedCost,
  lineValue,
} from '@/core/purchases/landedCost'
import type { Purchase, PurchaseExtra, PurchaseItem } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import { cleanText } from '@/core/records/record'
import { numberInSeries } from '@/core/sales/documentNumbers'
import { unitsNowIn } from '@/core/stock/recounts'
import { compareText } from '@/core/values/arabicText'
import { formatMoney, type MoneyAmount, roundUnitCost, SCALE, typedDecimals } from '@/core/values/money'
import { formatNumber, roundHalfUp, sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import { type BuiltSection, finish } from '@/features/reports/finish'
import {
  col,
  isRefusal,
  link,
  pct,
  type Refusal,
  type Report,
  type ReportKit,
  row,
  unitQty,
} from '@/features/reports/kit'
import { type Column, columnsFor, NOTHING, tableOf } from '@/features/reports/table'
import { findProduct } from '@/features/reports/target'

/**
 * Shares the extra costs of purchase bills out over their lines and reports what the goods cost on
 * arrival. Each bill in the period is split once, newest first, and the split carries its bill,
 * supplier and rate along. Without a product the splits become two sections for each bill, one for
 * the sums and one for the lines. With a product, its lines from all those bills form a single
 * table. Lines are restated in today's units for display, but the check against the recorded costs
 * needs them as they were bought.
 */
type SplitBill = LandedCostSplit & {
  readonly bill: Purchase
  readonly supplier: string
  readonly rate: number
  /** By how much the cost of a line may be off that was shared out in amounts as they were shown. */
  readonly roundings: MoneyAmount
}

/**
 * Keeps the line as recorded, the cost worked out anew and the bill it came from together, so that
 * a row can show its own currency, rate and supplier.
 */
type SplitLine = { readonly item: PurchaseItem; readonly cost: LandedLine; readonly from: SplitBill }

/**
 * A refusal from the product search is passed on as it is, while no product at all leads to the
 * report on all bills. The sort puts the newest bill first, and ofProduct relies on that to find
 * the latest cost.
 */
export function buildLandedCosts(kit: ReportKit): Report | Refusal {
  const product = findProduct(kit)
  if (isRefusal(product)) return product
  const bills = (kit.ledger.purchases ?? NO_ROWS)
    .filter(
      ({ date, items }) =>
        kit.within(date) && (!product || items.some(({ productId }) => productId === product.id)),
    )
    .sort((a, b) => compareText(b.date, a.date))
    .map((bill) => splitOf(kit, bill))
  return product ? ofProduct(kit, product, bills) : ofAll(kit, bills)
}

/**
 * Works the cost out again from the bill and does not read the recorded one, which isOff later
 * compares with it.
 */
function splitOf(kit: ReportKit, bill: Purchase): SplitBill {
  const { items, extras = [], currency, supplierId, supplierName } = bill
  const isDomestic = isHome(currency)
  // A bill in the home currency counts at 1, whatever rate is stored on it.
  const rate = isDomestic ? 1 : bill.rate
  const decimals = decimalsOn(bill, kit.decimals)
  // An extra without a rate, or with a rate of 0, is taken to be in home currency already. The
  // goods are rounded to the decimals of their own currency, which may differ from those of the
  // home currency.
  const split = landedCost(
    { lines: items, rate, extras: extras.map((extra) => ({ ...extra, rate: extra.rate || 1 })) },
    decimals,
    isDomestic ? decimals : currencyInfo(currency).decimals,
  )
  // The name in today's records comes first, then the one written on the bill, then a wording for
  // no supplier.
  const supplier = kit.names().supplier(supplierId) ?? cleanText(supplierName) ?? 'بدون مورّد'
  // Allows one unit of the last decimal for each line. With two decimals and three lines that is 3
  // × SCALE / 100, or 0.03.
  return { ...split, bill, supplier, rate, roundings: (items.length * SCALE) / 10 ** decimalsOn(bill, 0) }
}

/**
 * Items and split lines are matched by position, so the split must keep the order of the bill. An
 * item without a split line is left out.
 */
const linesOf = (from: SplitBill): SplitLine[] =>
  from.bill.items.flatMap((item, at) => {
    const cost = from.lines[at]
    return cost ? { item, cost, from } : []
  })

/** Older bills left what was over on their last line, and have the cost of a unit in whole thousandths. */
const isOff = ({ item: { qty, landedUnitCost }, cost, from }: SplitLine) =>
  Math.abs(landedUnitCost - cost.unitCost) * qty > from.roundings + qty / 2

/**
 * Puts the symbol before a foreign amount and leaves a home amount bare. The rate is not applied
 * here; the amount must already be in the given currency.
 */
export const amountIn = (currency: string, amount: MoneyAmount, places = currencyInfo(currency).decimals) => {
  const figure = formatMoney(amount, places)
  return isHome(currency) ? figure : `${currencyInfo(currency).symbol}${figure}`
}

/**
 * A unit cost can be finer than the currency's usual decimals, so the places are chosen from the
 * cost itself.
 */
const unitCostIn = (currency: string, cost: MoneyAmount) =>
  amountIn(currency, cost, typedDecimals(cost, currencyInfo(currency).decimals))

function ofAll(kit: ReportKit, bills: readonly SplitBill[]): Report {
  const goods = sumOf(bills, (split) => split.goods)
  const extras = sumOf(bills, (split) => split.extras)
  const landed = sumOf(bills, (split) => split.landed)
  // Extras of 150 on goods of 1000 give 15. With no goods there is nothing to divide by, and the
  // headline leaves the share out.
  const share = goods === 0 ? undefined : pct(extras / goods)

  // Used for its digest alone, since the reader gets the sections per bill instead. The value of
  // the goods stays in the currency of the bill and is scaled down directly, while the home
  // amounts go through the kit.
  const { digest } = tableOf<SplitBill>(bills, [
    { name: 'date', value: ({ bill }) => bill.date },
    { name: 'supplier', value: ({ supplier }) => supplier },
    { name: 'currency', value: ({ bill }) => bill.currency },
    { name: 'goods_foreign', value: (split) => goodsInCurrency(split) / SCALE },
    { name: 'rate', value: ({ rate }) => rate },
    { name: 'goods_lyd', value: (split) => kit.num(split.goods) },
    { name: 'extras_lyd', value: (split) => kit.num(split.extras) },
    { name: 'landed_lyd', value: (split) => kit.num(split.landed) },
  ])

  return finish(
    kit,
    {
      title: 'تكلفة البضاعة الواصلة',
      headline: [
        { label: 'البضاعة بالدينار', value: kit.money(goods) },
        { label: 'المصاريف الإضافية', value: kit.money(extras) },
        { label: 'التكلفة الواصلة', value: kit.money(landed) },
        share !== undefined && { label: 'المصاريف من البضاعة', value: `${formatNumber(share, 1)}%` },
      ],
      sections: bills.flatMap((split) => [billSection(kit, split), linesSection(kit, split)]),
      notes: [
        bills.length === 0 && 'لا توجد فواتير شراء في هذه الفترة.',
        bills.flatMap(linesOf).some(isOff) &&
          'التكلفة المحسوبة من جديد تختلف عن المسجّلة في بعض الفواتير. راجعها.',
      ],
      href: '/purchases',
    },
    {
      figures: {
        purchases: bills.length,
        goods_lyd: kit.num(goods),
        extras_lyd: kit.num(extras),
        landed_lyd: kit.num(landed),
        extras_pct: share,
      },
      ...digest,
    },
  )
}

/**
 * Each line is rounded to the decimals of the currency before it is added, so the sum agrees with
 * the line values as written.
 */
function goodsInCurrency({ bill }: SplitBill): MoneyAmount {
  return sumOf(bill.items, (item) => lineValue(item, currencyInfo(bill.currency).decimals))
}

function billSection(kit: ReportKit, split: SplitBill): BuiltSection {
  const { bill, supplier, rate, goods, landed } = split
  const serial = bill.serial ? ` ${numberInSeries(bill.serial, bill.series)}` : ''
  // A foreign bill shows how its home value came about, as the amount times the rate; a home bill
  // has nothing to convert.
  const goodsText = () =>
    isHome(bill.currency)
      ? kit.money(goods)
      : `${amountIn(bill.currency, goodsInCurrency(split))} × ${writtenRate(rate)}`
  // A missing rate and a rate of 1 both mean that no conversion took place, so the plain amount is
  // enough.
  const extraText = (extra: PurchaseExtra) =>
    !extra.rate || extra.rate === 1
      ? kit.money(extra.amount)
      : `${amountIn(bill.currency, extra.amount, 2)} × ${writtenRate(extra.rate)}`
  const { extras = NO_ROWS } = bill
  // Converts an extra with the same fallback rate of 1 that the split used, so the rows explain
  // the total beneath them.
  const rowsOf = () => [
    row(['البضاعة', goodsText(), kit.money(goods)]),
    ...extras.map((extra) =>
      row([
        cleanText(extra.label) ?? 'مصاريف',
        extraText(extra),
        kit.money(roundHalfUp(extra.amount * (extra.rate || 1))),
      ]),
    ),
  ]
  // The rows are written when a slice is asked for. The length is stated beforehand and must match
  // rowsOf: one row for the goods and one for each extra.
  return {
    title: `فاتورة شراء${serial}، ${supplier}، ${kit.day(bill.date)}`,
    columns: [col('البند'), col('القيمة'), col('بالدينار', 'money')],
    rows: { length: 1 + extras.length, slice: (start, end) => rowsOf().slice(start, end) },
    total: row(['التكلفة الواصلة', '', kit.money(landed)], { strong: true }),
  }
}

/** Between the price of one and what that one has cost in the end. */
const extraPerUnit = ({ item, cost }: SplitLine) =>
  item.qty === 0 ? 0 : roundUnitCost(cost.extraShare / item.qty)

/**
 * Shows prices in the currency of the bill but the share and the landed cost in home currency. A
 * line without a product gets no link.
 */
function linesSection(kit: ReportKit, split: SplitBill): BuiltSection {
  const { text, unitCost } = columnsFor<SplitLine>(kit)
  return tableOf(
    inUnitsNow(kit, linesOf(split)),
    [
      text('الصنف', undefined, ({ item }) => item.name),
      quantityColumn(kit),
      {
        label: 'سعر الوحدة',
        kind: 'money',
        text: ({ item }) => unitCostIn(split.bill.currency, item.unitCost),
      },
      unitCost('نصيبها من المصاريف', undefined, extraPerUnit),
      unitCost('الواصل للوحدة', undefined, ({ cost }) => cost.unitCost),
    ],
    ({ item }) => ({ href: item.productId && kit.href(link.product(item.productId)) }),
  ).view
}

/** The same goods in their product's unit of today, as its average cost is. */
function inUnitsNow(kit: ReportKit, lines: readonly SplitLine[]): SplitLine[] {
  const unitsOn = unitsNowIn(kit.ledger.stockMoves)
  return lines.map(({ item, cost, from }) => {
    const units = unitsOn(from.bill, item)
    // Quantity goes up by the factor and price goes down by it, so the value of the line holds: 2
    // cartons at 60 with 12 pieces each become 24 pieces at 5.
    const counted = { qty: roundQty(item.qty * units), unitCost: item.unitCost / units }
    // The extra share belongs to the whole line and stays as it is; extraPerUnit divides it by the
    // new quantity. The recorded landed cost is not restated either, so these lines must not be
    // given to isOff.
    return { item: { ...item, ...counted }, cost: { ...cost, unitCost: cost.unitCost / units }, from }
  })
}

/**
 * Shared by both tables. It carries no name, so the product report adds one to bring the quantity
 * into its digest.
 */
const quantityColumn = (kit: ReportKit): Column<SplitLine> => ({
  label: 'الكمية',
  kind: 'number',
  text: ({ item }) => unitQty(item.qty, kit.names().product(item.productId)),
  value: ({ item }) => item.qty,
})

function ofProduct(kit: ReportKit, product: Product, bills: readonly SplitBill[]): Report {
  // Kept apart from the restated lines because isOff compares the recorded and the computed cost
  // in the unit of purchase. The bill may hold other goods, hence the second filter by product.
  const bought = bills.flatMap(linesOf).filter(({ item }) => item.productId === product.id)
  const lines = inUnitsNow(kit, bought)
  const { text, unitCost, day } = columnsFor<SplitLine>(kit)
  const list = tableOf(
    lines,
    [
      day('التاريخ', 'date', ({ from }) => from.bill.date),
      text('المورّد', 'supplier', ({ from }) => from.supplier),
      { ...quantityColumn(kit), name: 'qty' },
      {
        label: 'سعر الوحدة بالعملة',
        kind: 'money',
        text: ({ item, from }) => unitCostIn(from.bill.currency, item.unitCost),
        name: 'unit_foreign',
        // In the currency of the bill, not in home currency; the currency and rate columns beside
        // it are needed to read it.
        value: ({ item }) => item.unitCost / SCALE,
      },
      { name: 'currency', value: ({ from }) => from.bill.currency },
      {
        label: 'سعر الصرف',
        kind: 'number',
        // A home bill shows no rate to the reader, though the digest still gets its 1.
        text: ({ from }) => (isHome(from.bill.currency) ? NOTHING : writtenRate(from.rate)),
        name: 'rate',
        value: ({ from }) => from.rate,
      },
      unitCost('نصيبها من المصاريف', undefined, extraPerUnit),
      unitCost('الواصل للوحدة', 'landed_unit', ({ cost }) => cost.unitCost),
    ],
    ({ from }) => ({ href: kit.href(link.purchase(from.bill.id)) }),
  )
  // The first line is the most recent, as the bills came in newest first. It is undefined when
  // nothing was bought, and its headline then falls away. The average beside it is the product's
  // own cost price and is not worked out from these lines.
  const [latest] = lines

  return finish(
    kit,
    {
      title: `تكلفة البضاعة الواصلة: ${product.name}`,
      headline: [
        { label: 'متوسط التكلفة الحالي', value: kit.unitMoney(product.costPrice) },
        latest && { label: 'آخر تكلفة واصلة للوحدة', value: kit.unitMoney(latest.cost.unitCost) },
      ],
      sections: [list.view],
      notes: [
        lines.length === 0 && 'لا توجد فواتير شراء لهذا الصنف في هذه الفترة.',
        bought.some(isOff) && 'التكلفة المحسوبة من جديد تختلف عن المسجّلة في الفاتورة. راجع الفاتورة.',
      ],
      href: link.product(product.id),
    },
    { figures: { avg_cost: kit.num(product.costPrice), receipts: lines.length }, ...list.digest },
  )
}
