/** What was bought in a period: the goods, what came on top of their price, and what was paid at once. */

import { expenseNature } from '@/core/money/chart'
import { isHome } from '@/core/money/currencies'
import type { Purchase } from '@/core/purchases/purchase'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { cleanText } from '@/core/records/record'
import { monthLabel } from '@/core/reports/reportPeriods'
import { unitsNowIn } from '@/core/stock/recounts'
import { compareText } from '@/core/values/arabicText'
import { monthOf } from '@/core/values/days'
import { type MoneyAmount, roundUnitCost } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { isInWindow } from '@/core/values/periods'
import { roundQty } from '@/core/values/units'
import { finish } from '@/features/reports/finish'
import { delta, isRefusal, link, type Refusal, type Report, type ReportKit } from '@/features/reports/kit'
import { columnsFor, NOTHING, type Table, tableOf } from '@/features/reports/table'
import { findParty } from '@/features/reports/target'
import { groupOf } from './trade'

type Bills = readonly Purchase[]

/**
 * These three sums take any list of bills, so the headline totals and the rows of bySupplier and
 * byMonth come from the same arithmetic and agree with each other. An empty list gives 0.
 */
const goodsOf = (bills: Bills) => sumOf(bills, ({ goodsTotal }) => goodsTotal)
const landedOf = (bills: Bills) => sumOf(bills, ({ total }) => total)
const paidOf = (bills: Bills) => sumOf(bills, ({ paid }) => paid)

/** What is still owed of them, after later payments and returns. */
function owedOf(kit: ReportKit, bills: Bills): MoneyAmount {
  // openBills is looked up by the purchase's id, and a bill that has no entry there counts as 0
  // owed. The figure is the debt as it stands now, not as it stood at the end of the period.
  return sumOf(bills, ({ id }) => kit.openBills().get(id)?.home ?? 0)
}

/**
 * Picks the bills of the period, adds up their totals, and leaves the table to one of the builders
 * in GROUPS. The view gets amounts written out by kit.money, the second object the same amounts
 * through kit.num, so a figure added to one usually belongs in the other too.
 */
export function buildPurchases(kit: ReportKit): Report | Refusal {
  const supplier = findParty(kit, 'supplier')
  // A refusal is handed back as it is, before any sum is made. Past this line an absent supplier
  // means that the report covers all suppliers.
  if (isRefusal(supplier)) return supplier

  const { ledger, period, args } = kit
  // Filtered by supplier but not yet by date, because the bills of the period and those of the
  // previous period are both cut from this list.
  const own = (ledger.purchases ?? NO_ROWS).filter(
    ({ supplierId }) => !supplier || supplierId === supplier.id,
  )
  // The filter has already made a new array, so sorting in place leaves the ledger's order alone.
  // Newest comes first, and byMonth and byBill rely on that, since neither sorts again.
  const bills = own.filter(({ date }) => kit.within(date)).sort((a, b) => compareText(b.date, a.date))
  const { previous } = period
  // Stays undefined unless a comparison was asked for and there is a previous period. A previous
  // period without bills gives an empty list, which still counts as present in the "before &&"
  // checks, so it is compared as 0.
  const before =
    args.compare === true && previous ? own.filter(({ date }) => isInWindow(date, previous)) : undefined
  const goods = goodsOf(bills)
  const extras = sumOf(bills, ({ extrasTotal }) => extrasTotal)
  const paid = paidOf(bills)
  const owedNow = owedOf(kit, bills)
  // What was settled after the bills were written is not stored here but found by subtraction.
  // With goods of 100, 40 paid at once and 25 still owed, 35 was covered since. It starts from the
  // goods and not from the landed cost, so the extras take no part in it. The note appears only
  // for a result above 0.
  const coveredSince = goods - paid - owedNow
  // Goods that were entered as an expense have no bill, so they are told in a note and a figure of
  // their own and are not added to the goods total. With one supplier chosen the sum is skipped
  // and stays 0, which drops both.
  const asExpense = supplier
    ? 0
    : sumOf(ledger.expenses, (expense) =>
        kit.within(expense.date) && expenseNature(expense) === 'goods' ? expense.amount : 0,
      )
  // Reads GROUPS, which is declared further down. That works because the module has finished
  // loading by the time a report is built. 'supplier' is the grouping to fall back on.
  const { view, digest } = GROUPS[groupOf(kit, PURCHASE_GROUPS, 'supplier')](kit, bills)

  return finish(
    kit,
    {
      title: supplier ? `المشتريات: ${supplier.name}` : 'المشتريات',
      headline: [
        {
          label: 'قيمة البضاعة',
          value: kit.money(goods),
          delta: delta(kit, goods, before && goodsOf(before)),
        },
        extras !== 0 && { label: 'المصاريف الإضافية', value: kit.money(extras) },
        { label: 'التكلفة الواصلة', value: kit.money(landedOf(bills)) },
        { label: 'المدفوع', value: kit.money(paid), tone: 'paid' },
      ],
      sections: [view],
      notes: [
        coveredSince > 0 &&
          `سُدِّد منها بعد تسجيلها ${kit.money(coveredSince)}، بدفعات للمورّدين أو ببضاعة راجعة.`,
        bills.some(({ currency }) => !isHome(currency)) &&
          'توجد فواتير بعملة أجنبية، والمبالغ بالدينار حسب سعر كل فاتورة.',
        asExpense !== 0 && `وفيه بضاعة مسجّلة كمصروف بقيمة ${kit.money(asExpense)}.`,
      ],
      href: '/purchases',
    },
    {
      figures: {
        purchases: bills.length,
        goods: kit.num(goods),
        ...(extras !== 0 && { extras: kit.num(extras) }),
        landed: kit.num(landedOf(bills)),
        paid: kit.num(paid),
        owed: kit.num(owedNow),
        ...(asExpense !== 0 && { stock_bought_as_expense: kit.num(asExpense) }),
      },
      previous: before && { goods: kit.num(goodsOf(before)), purchases: before.length },
      ...digest,
    },
  )
}

/**
 * The keys are the words that a grouping is asked for by. "satisfies" checks each builder's
 * signature but keeps the exact keys, which the type of PURCHASE_GROUPS needs.
 */
const GROUPS = {
  supplier: bySupplier,
  product: byProduct,
  month: byMonth,
  invoice: byBill,
} satisfies Record<string, (kit: ReportKit, bills: Bills) => Table>

/**
 * Taken from the keys, so a new entry in GROUPS is offered without a second list to keep in step.
 * It has to stay below GROUPS, which must exist when this line runs.
 */
export const PURCHASE_GROUPS = Object.keys(GROUPS) as readonly (keyof typeof GROUPS)[]

/**
 * Expects bills of one supplier, as it looks up the id of the first bill alone. The name on record
 * wins, then the first name written on one of the bills that is not blank, then the words for "no
 * supplier".
 */
function supplierOf(kit: ReportKit, bills: Bills): string {
  const written = bills.find(({ supplierName }) => cleanText(supplierName))?.supplierName
  return kit.names().supplier(bills[0]?.supplierId) ?? cleanText(written) ?? 'بدون مورّد'
}

function bySupplier(kit: ReportKit, bills: Bills): Table {
  // Bills without a supplierId share one key and so make a single row, even when different names
  // were written on them. That row shows the first such name and gets no link.
  const groups = [...groupBy(bills, ({ supplierId = '' }) => supplierId).values()]
  const { text, number, money, owed } = columnsFor<Bills>(kit)
  return tableOf(
    groups.sort((a, b) => goodsOf(b) - goodsOf(a)),
    [
      text('المورّد', 'supplier', (own) => supplierOf(kit, own)),
      number('الفواتير', 'count', (own) => own.length),
      money('البضاعة', 'goods', goodsOf),
      money('التكلفة الواصلة', 'landed', landedOf),
      owed('الباقي لهم', 'owed', (own) => owedOf(kit, own)),
    ],
    ([bill]) => ({ href: bill?.supplierId && kit.href(link.supplier(bill.supplierId)) }),
  )
}

/**
 * Adds up the lines of the bills product by product, in the product's present unit, at their
 * landed cost and with the largest value first.
 */
function byProduct(kit: ReportKit, bills: Bills): Table {
  const unitsOn = unitsNowIn(kit.ledger.stockMoves)
  // Each line is copied with its factor into the unit used now, worked out while its bill is still
  // at hand. After flatMap a line no longer knows which bill it came from.
  const lines = bills.flatMap((bill) => bill.items.map((line) => ({ ...line, units: unitsOn(bill, line) })))
  // Lines without a product are grouped by their cleaned name, so the same name written on two
  // bills adds up to one row.
  const products = Array.from(
    groupBy(lines, ({ productId, name }) => productId || cleanText(name)),
    ([key, own]) => {
      // The factor applies to the quantity and not to the value below, because landedUnitCost goes
      // with the quantity as the bill states it. A line of 2 at 6,000 with a factor of 12 gives a
      // quantity of 24, a value of 12,000 and a unit cost of 500.
      const qty = roundQty(sumOf(own, (line) => line.qty * line.units))
      // Rounded line by line before adding, so the value is a sum of whole amounts. A quantity of
      // 0 would make the unit cost below a division by zero, hence its check.
      const value = sumOf(own, (line) => roundHalfUp(line.landedUnitCost * line.qty))
      return {
        key,
        name: kit.names().product(key)?.name ?? own[0]?.name ?? '',
        qty,
        value,
        unitCost: qty === 0 ? 0 : roundUnitCost(value / qty),
      }
    },
  ).sort((a, b) => b.value - a.value)
  const { text, goods, money, unitCost } = columnsFor<(typeof products)[number]>(kit)
  // A key that is a written name finds no product, so such a row shows the name from its first
  // line and carries no link.
  return tableOf(
    products,
    [
      text('الصنف', 'product', ({ name }) => name),
      goods('الكمية', 'qty', ({ qty, key }) => ({ qty, product: kit.names().product(key) })),
      money('التكلفة الواصلة', 'landed', ({ value }) => value),
      unitCost('تكلفة الوحدة', 'unit_cost', (each) => each.unitCost),
    ],
    ({ key }) => ({ href: kit.names().product(key) && kit.href(link.product(key ?? '')) }),
  )
}

function byMonth(kit: ReportKit, bills: Bills): Table {
  // Months come out in the order of the bills, which arrive newest first. A month without a
  // purchase has no row.
  const months = [...groupBy(bills, ({ date }) => monthOf(date))]
  const { text, number, money } = columnsFor<(typeof months)[number]>(kit)
  // The month column shows a label but keeps the bare month as its value. monthLabel wants a whole
  // day, so "2024-05" is passed as "2024-05-01".
  return tableOf(months, [
    { ...text('الشهر', 'month', ([month]) => monthLabel(`${month}-01`)), value: ([month]) => month },
    number('الفواتير', 'count', ([, own]) => own.length),
    money('البضاعة', 'goods', ([, own]) => goodsOf(own)),
    money('التكلفة الواصلة', 'landed', ([, own]) => landedOf(own)),
  ])
}

function byBill(kit: ReportKit, bills: Bills): Table {
  const { text, day, money } = columnsFor<Purchase>(kit)
  return tableOf(
    bills,
    [
      day('التاريخ', 'date', ({ date }) => date),
      text('المورّد', 'supplier', (bill) => supplierOf(kit, [bill])),
      money('البضاعة', 'goods', ({ goodsTotal }) => goodsTotal),
      {
        ...money('المصاريف', 'extras', ({ extrasTotal }) => extrasTotal),
        // Replaces the shown text alone: extras of 0 read as NOTHING, while the value that money()
        // set up for the column stays a number.
        text: ({ extrasTotal }) => (extrasTotal === 0 ? NOTHING : kit.money(extrasTotal)),
      },
      money('المدفوع', 'paid', ({ paid }) => paid),
    ],
    ({ id }) => ({ href: kit.href(link.purchase(id)) }),
  )
}
