/** What a period cost to run. Paying a supplier's account or buying goods is no cost, so either is only mentioned. */
import type { Expense } from '@/core/expenses/expense'
import { expenseNature } from '@/core/money/chart'
import { addTo, NO_ROWS } from '@/core/records/lists'
import { monthLabel } from '@/core/reports/reportPeriods'
import { expensesByCategory, paidWithPurchases, spendSplit } from '@/core/reports/spending'
import { arabicIncludes, compareText, normalizeArabic } from '@/core/values/arabicText'
import { monthOf } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { finish } from '@/features/reports/finish'
import {
  delta,
  isRefusal,
  link,
  qty,
  type Refusal,
  type Report,
  type ReportKit,
  row,
} from '@/features/reports/kit'
import { columnsFor, tableOf } from '@/features/reports/table'
import { findParty } from '@/features/reports/target'
import { groupOf } from './trade'

/**
 * Sums the costs of a period by category, month, payment method or supplier. buildExpenses first
 * resolves the optional target, and a refusal ends the report there. The accepted expenses are cut
 * to the period, and those whose nature is 'cost' make up the total and the table, while
 * spendSplit and paidWithPurchases measure the money that only gets a note. The Grouping chosen
 * from GROUPS gives partsOf its keys and the table its names and links.
 */
type Target = { readonly name: string; accepts(expense: Expense): boolean }

type Part = { readonly key: string; readonly amount: MoneyAmount }

/**
 * keyOf puts an expense in a part, and nameOf and hrefOf work from that key alone, so it must
 * carry all they need. isByTime makes partsOf order by key instead of by amount.
 */
type Grouping = {
  readonly heading: string
  keyOf(expense: Expense, kit: ReportKit): string
  nameOf(key: string, kit: ReportKit): string
  hrefOf?(key: string): string | undefined
  readonly isByTime?: true
}

const GROUPS = {
  category: {
    heading: 'البند',
    keyOf: ({ categoryId = '' }) => categoryId,
    // Tells two cases apart: an expense without a category is unclassified, while an id whose
    // category has no name on record is shown as other expenses.
    nameOf: (key, kit) => (key ? (kit.names().category(key) ?? 'مصروفات أخرى') : 'غير مصنّف'),
    hrefOf: (key) => (key ? `/expenses?category=${encodeURIComponent(key)}` : '/expenses'),
  },
  month: {
    heading: 'الشهر',
    keyOf: ({ date }) => monthOf(date),
    nameOf: (key) => monthLabel(`${key}-01`),
    isByTime: true,
  },
  method: { heading: 'طريقة الدفع', keyOf: ({ method }, kit) => kit.method(method), nameOf: (key) => key },
  supplier: {
    heading: 'الجهة',
    keyOf: ({ paidToSupplierId = '' }) => paidToSupplierId,
    nameOf: (key, kit) => (key ? (kit.names().supplier(key) ?? 'مورّد محذوف') : 'بدون جهة'),
    hrefOf: (key) => (key ? link.supplier(key) : undefined),
  },
} satisfies Record<string, Grouping>

/**
 * Derived from GROUPS, so the groupings on offer cannot drift from those that exist.
 */
export const EXPENSE_GROUPS = Object.keys(GROUPS) as readonly (keyof typeof GROUPS)[]

export function buildExpenses(kit: ReportKit): Report | Refusal {
  const target = targetOf(kit)
  if (isRefusal(target)) return target

  const { ledger, args, period } = kit
  // Not yet cut to the period, because the comparison below needs the same expenses for the
  // previous one.
  const own = (ledger.expenses ?? NO_ROWS).filter((expense) => !target || target.accepts(expense))
  const spent = own.filter(({ date }) => kit.within(date))
  const costs = spent.filter((expense) => expenseNature(expense) === 'cost')
  const total = sumOf(costs, ({ amount }) => amount)
  // Taken from spent and not from costs, where supplier payments and goods have already been
  // filtered out.
  const split = spendSplit(spent)
  const withPurchases = paidWithPurchases(
    target ? NO_ROWS : ledger.purchases?.filter(({ date }) => kit.within(date)),
  )
  // Without the seeReports permission, or with a target, the salaries come to 0 and the note about
  // them is left out.
  const payroll = !target && kit.can.seeReports ? ledger.payroll : NO_ROWS
  const salaries = sumOf(payroll ?? NO_ROWS, ({ kind, date, amount }) =>
    kind === 'salary' && kit.within(date) ? amount : 0,
  )
  const suppliers = split.suppliers + withPurchases.suppliers
  const goods = split.goods + withPurchases.goods
  const { previous } = period
  // Undefined means that no comparison was asked for or possible, which differs from a previous
  // period that cost 0.
  const before =
    args.compare === true && previous
      ? sumOf(expensesByCategory(own, previous.from, previous.to), ({ amount }) => amount)
      : undefined

  // With a target and no group_by the table goes by month, since a single category split by
  // category would be one row.
  const group = groupOf(kit, EXPENSE_GROUPS, target && !args.group_by ? 'month' : 'category')
  const { heading, nameOf, hrefOf }: Grouping = GROUPS[group]
  // Grouped by category whatever the table shows, because the headline names the largest category.
  // It is undefined when there are no costs.
  const [largest] = partsOf(kit, costs, GROUPS.category)
  const { text, money, share } = columnsFor<Part>(kit)
  // Shares are fractions of the total: 50 of 200 gives 0.25. A total of 0 gives 0 instead of a
  // division by zero.
  const { view, digest } = tableOf(
    partsOf(kit, costs, GROUPS[group]),
    [
      text(heading, group, ({ key }) => nameOf(key, kit)),
      money('المبلغ', 'amount', ({ amount }) => amount),
      share('النسبة', undefined, ({ amount }) => (total === 0 ? 0 : amount / total)),
    ],
    ({ key }) => ({ href: kit.href(hrefOf?.(key)) }),
  )

  return finish(
    kit,
    {
      title: target ? `المصروفات: ${target.name}` : 'المصروفات',
      headline: [
        {
          label: 'إجمالي المصروفات',
          value: kit.money(total),
          tone: 'debt',
          delta: delta(kit, total, before),
        },
        { label: 'عدد المصروفات', value: qty(costs.length) },
        !target &&
          largest && {
            label: `أكبر بند: ${GROUPS.category.nameOf(largest.key, kit)}`,
            value: kit.money(largest.amount),
          },
      ],
      sections: [
        {
          ...view,
          total: row(['الإجمالي', kit.money(total), costs.length > 0 ? '100%' : ''], { strong: true }),
        },
      ],
      notes: [
        (suppliers !== 0 || goods !== 0) &&
          `دفعات الموردين (${kit.money(suppliers)}) وشراء البضاعة (${kit.money(goods)}) ليست مصروفات، ولم تدخل في المجموع.`,
        salaries !== 0 && `الرواتب (${kit.money(salaries)}) في تقرير «الرواتب والسلف»، ولم تدخل في المجموع.`,
      ],
      href: '/expenses',
    },
    {
      figures: {
        total: kit.num(total),
        count: costs.length,
        ...(suppliers !== 0 && { supplier_payments: kit.num(suppliers) }),
        ...(goods !== 0 && { stock_purchases: kit.num(goods) }),
      },
      previous: before === undefined ? undefined : { total: kit.num(before) },
      ...digest,
    },
  )
}

function partsOf(kit: ReportKit, costs: readonly Expense[], { keyOf, isByTime }: Grouping): Part[] {
  const sums = new Map<string, MoneyAmount>()
  for (const expense of costs) addTo(sums, keyOf(expense, kit), expense.amount)
  const parts = Array.from(sums, ([key, amount]) => ({ key, amount }))
  // Month keys start with the year, so comparing them in reverse as text puts the latest month
  // first. Other groupings put the largest amount first.
  return parts.sort((a, b) => (isByTime ? compareText(b.key, a.key) : b.amount - a.amount))
}

/** A category, or a supplier who was paid apart from his account. The whole name goes before a part of one. */
function targetOf(kit: ReportKit): Target | Refusal | undefined {
  const { target, ledger } = kit
  if (!target) return undefined
  const categories = (ledger.categories ?? NO_ROWS).filter(({ kind }) => kind === 'expense')
  const named = categories.filter(
    ({ id, name }) => id === target || normalizeArabic(name) === normalizeArabic(target),
  )
  // One whole match settles it, so a category is found even if its name is also part of a longer
  // one. With none, or with several, the search widens to names that contain the target.
  const matches = named.length === 1 ? named : categories.filter(({ name }) => arabicIncludes(name, target))
  const [category] = matches
  if (category && matches.length === 1) {
    return { name: category.name, accepts: ({ categoryId }) => categoryId === category.id }
  }
  // Several categories are left, so their names go back as candidates instead of one being chosen.
  if (category) return { error: 'ambiguous', candidates: matches.map(({ name }) => name) }

  // Suppliers are tried only once no category has matched. A refusal from findParty is answered as
  // not_found, with up to six category names as candidates.
  const supplier = findParty(kit, 'supplier')
  if (!supplier || isRefusal(supplier)) {
    return { error: 'not_found', candidates: categories.slice(0, 6).map(({ name }) => name) }
  }
  return {
    name: supplier.name,
    accepts: ({ paidToSupplierId }) => paidToSupplierId === supplier.id,
  }
}
