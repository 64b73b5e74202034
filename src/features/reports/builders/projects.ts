/** What each contracting project sold, and what its goods cost. */
import { onAccount } from '@/core/parties/balances'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { netBeforeTax, summarise } from '@/core/reports/salesSummary'
import { sumOf } from '@/core/values/numbers'
import { finish } from '@/features/reports/finish'
import { link, qty, type Report, type ReportKit } from '@/features/reports/kit'
import { columnsFor, tableOf } from '@/features/reports/table'
import { tradeRows } from './trade'

export function buildProjects(kit: ReportKit): Report {
  // A blank projectId becomes undefined, so sales outside any project never land under a project's
  // id.
  const rowsOf = groupBy(tradeRows(kit), ({ projectId }) => projectId || undefined)
  // Open projects stay even with no sales, closed ones only if they have a sale or a return among
  // the rows. Open ones come first, then the larger net sales. map() and filter() build new
  // arrays, so the ledger's order is untouched.
  const projects = (kit.ledger.projects ?? NO_ROWS)
    .map((project) => {
      // Undefined for a project without rows, which then goes through the same summary as the
      // others. The cost is derived backwards from the profit: 1,000 before tax with a profit of
      // 300 means goods that cost 700.
      const own = rowsOf.get(project.id)
      const summary = summarise(own, [], kit.decimals, kit.holds(), kit.costScope())
      return {
        ...project,
        summary,
        cost: netBeforeTax(summary) - summary.profit,
        owed: sumOf(own, ({ type, due }) => onAccount(type, due)),
      }
    })
    .filter(({ summary, closedAt }) => summary.saleCount > 0 || summary.returns !== 0 || !closedAt)
    .sort((a, b) => Number(!!a.closedAt) - Number(!!b.closedAt) || b.summary.net - a.summary.net)
  // The filter above drops closed projects only, so this counts every open one. Sales and profit
  // below also include the closed projects that are listed.
  const open = projects.filter(({ closedAt }) => !closedAt).length
  const sales = sumOf(projects, ({ summary }) => summary.net)
  const profit = sumOf(projects, ({ summary }) => summary.profit)

  const { text, money, owed } = columnsFor<(typeof projects)[number]>(kit)
  const list = tableOf(
    projects,
    [
      {
        ...text('المشروع', 'project', ({ name }) => name),
        // The closed mark is added to the displayed text alone; the value keeps the plain name.
        text: ({ name, closedAt }) => (closedAt ? `${name} (مقفل)` : name),
      },
      text('الزبون', 'customer', ({ customerName }) => customerName),
      money('المبيعات', 'net', ({ summary }) => summary.net),
      money('التكلفة', 'cost', ({ cost }) => cost),
      money('الربح', 'profit', ({ summary }) => summary.profit),
      owed('الباقي', 'outstanding', (project) => project.owed),
    ],
    ({ id, summary }) => ({
      tone: summary.profit < 0 ? 'debt' : undefined,
      href: kit.href(link.project(id)),
    }),
  )

  // A loss is shown under its own label as a positive amount, so -200 reads as a loss of 200,
  // while the digest keeps the negative profit. The note on costs is left out when no project is
  // listed.
  return finish(
    kit,
    {
      title: 'المشاريع',
      headline: [
        { label: 'مشاريع مفتوحة', value: qty(open) },
        { label: 'مبيعاتها', value: kit.money(sales) },
        profit < 0
          ? { label: 'خسارتها', value: kit.money(-profit), tone: 'debt' }
          : { label: 'ربحها', value: kit.money(profit), tone: 'paid' },
      ],
      sections: [list.view],
      notes: [projects.length > 0 && 'التكلفة هنا تكلفة البضاعة فقط، ولا تُوزَّع المصروفات على المشاريع.'],
      href: '/reports',
    },
    {
      figures: { projects: projects.length, open, sales: kit.num(sales), profit: kit.num(profit) },
      ...list.digest,
    },
  )
}
