/** The close of a period, for all projects or for one. */
import { type PeriodClose, type ProjectPeriod, periodClose } from '@/core/projects/close/periodClose'
import { resolveProject } from '@/core/projects/resolveProject'
import { NO_ROWS } from '@/core/records/lists'
import { MOST_CANDIDATES } from '@/core/records/lookup'
import type { RecordId } from '@/core/records/record'
import { wordsFor } from '@/core/trade/words'
import { finish } from '@/features/reports/finish'
import { link, type Refusal, type Report, type ReportKit } from '@/features/reports/kit'
import { periodCloseHref, periodCloseView, shownOf } from '@/features/reports/periodCloseView'
import { tableOf } from '@/features/reports/table'

/** Before anybody kept his books here. */
const FIRST_DAY = '2000-01-01'

export function buildPeriodClose(kit: ReportKit): Report | Refusal {
  // Three outcomes share this value: undefined means all projects, a string is the id of one, and
  // an object is a refusal, which the next line hands straight back.
  const target = projectIn(kit)
  if (target && typeof target === 'object') return target

  const { period, ledger, decimals } = kit
  // periodClose gets a start in any case: a period open at its beginning counts from FIRST_DAY.
  const window = { from: period.from ?? FIRST_DAY, to: period.to }
  const close: PeriodClose = periodClose(ledger, window, decimals, target)
  // The rows and totals of the digest both come from this one selection, so the projects figure
  // equals the number of rows.
  const { shown, figures } = shownOf(close, target)
  // Only the digest is taken from this table, so the columns need no heading or text; the view is
  // built by periodCloseView. Received is net of what went back to the client: 500 received and
  // 100 returned gives 400.
  const { digest } = tableOf<ProjectPeriod>(shown, [
    { name: 'project', value: ({ name }) => name },
    { name: 'client', value: ({ customerName }) => customerName },
    { name: 'received', value: ({ received, returned }) => kit.num(received - returned) },
    { name: 'spent', value: ({ spent }) => kit.num(spent) },
    { name: 'fee_or_revenue', value: ({ fee }) => kit.num(fee) },
    { name: 'profit', value: ({ profit }) => kit.num(profit) },
    { name: 'client_owes_at_end', value: ({ closing }) => kit.num(closing) },
  ])

  // The company's running costs and the net are added only when no project was asked for, as they
  // belong to the business as a whole; spreading the false of the other case adds nothing.
  // Grouping by project turns on the view's detail.
  return finish(
    kit,
    {
      ...periodCloseView(
        close,
        {
          money: kit.money,
          day: kit.day,
          words: wordsFor(kit.settings),
          projectHref: (id) => kit.href(link.project(id)),
        },
        { detail: kit.args.group_by === 'project', only: target },
      ),
      href: periodCloseHref(close, target),
    },
    {
      figures: {
        projects: shown.length,
        received_from_clients: kit.num(figures.received - figures.returned),
        spent_on_projects: kit.num(figures.spent),
        fee_and_revenue: kit.num(figures.fee),
        own_machines_charged: kit.num(figures.ownEquipment),
        profit_on_projects: kit.num(figures.profit),
        ...(!target && { company_running_costs: kit.num(close.overheadTotal), net: kit.num(close.net) }),
      },
      ...digest,
      notes: [
        'client_owes_at_end above 0 is what the client owes (عليه); below 0 is his money still held (له): say it in those words, never a sign.',
      ],
    },
  )
}

/**
 * The target is tried as an id first and as a name only if that finds nothing, so an exact id wins
 * over a similar name. Several matches are refused with their names rather than guessed at.
 */
function projectIn({ target, ledger }: ReportKit): RecordId | Refusal | undefined {
  if (!target) return undefined
  const byId = resolveProject(ledger.projects, { id: target })
  const answer = byId.status === 'found' ? byId : resolveProject(ledger.projects, { name: target })
  if (answer.status === 'found') return answer.item.id
  if (answer.status === 'ambiguous') {
    return { error: 'ambiguous', candidates: answer.candidates.map(({ name }) => name) }
  }
  // With no near match the list falls back to the ledger's projects, or to none if it has none,
  // and is cut to MOST_CANDIDATES either way.
  const near = answer.nearest.length > 0 ? answer.nearest : (ledger.projects ?? NO_ROWS)
  return { error: 'not_found', candidates: near.slice(0, MOST_CANDIDATES).map(({ name }) => name) }
}
