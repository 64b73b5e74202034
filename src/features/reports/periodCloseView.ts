/** The close of a period laid out for a page, for paper and for the assistant. */
import type { CustodyRound } from '@/core/projects/close/custodyRounds'
import { type PeriodClose, type ProjectPeriod, sumOfProjects } from '@/core/projects/close/periodClose'
import { COST_KINDS, costKindLabel } from '@/core/projects/costKinds'
import type { FundCostLine } from '@/core/projects/fund/fundCostLines'
import { cleanText, type RecordId } from '@/core/records/record'
import type { ReportFigure, ReportRow, ReportSection, ReportView } from '@/core/reports/reportView'
import type { BusinessWords } from '@/core/trade/words'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { col, row } from './kit'
import { NOTHING } from './table'

/**
 * What the caller supplies so that one layout can serve several places: how money and days are
 * written, and what this trade calls a project. Without projectHref the rows carry no link.
 */
export type CloseFormat = {
  readonly money: (amount: MoneyAmount) => string
  readonly day: (day: IsoDay) => string
  readonly words: Pick<BusinessWords, 'project' | 'projectThe' | 'projects'>
  readonly projectHref?: (id: RecordId) => string | undefined
}

export type CloseOptions = {
  /** With the rounds and the costs of each project. */
  readonly detail?: boolean
  /** One project alone, always in detail. */
  readonly only?: RecordId
}

/**
 * The part that does not depend on when the report was made. periodCloseReport adds the kind, the
 * period, the time and the link.
 */
type CloseView = Pick<ReportView, 'title' | 'sections'> & {
  readonly headline: readonly ReportFigure[]
  readonly notes: readonly string[]
}

/** The projects that are shown, and what they come to. */
export function shownOf({ projects }: PeriodClose, only?: RecordId) {
  // The figures are summed again from the projects that are left, so with one project the totals
  // are its own. An id that matches none gives an empty list, and not the whole close.
  const shown = only ? projects.filter(({ projectId }) => projectId === only) : projects
  return { shown, figures: sumOfProjects(shown) }
}

/** In the words of the contractor: the client owes, or his money is still held. */
export function balanceWords(amount: MoneyAmount, money: CloseFormat['money']): string {
  // Above 0 the client owes, below 0 his money is held. The word carries the sign, so the number
  // is written without it: -250 reads as 250 in his favour.
  if (amount === 0) return NOTHING
  return `${money(Math.abs(amount))} ${amount > 0 ? 'عليه' : 'له'}`
}

/**
 * Without a customer's name the heading is the project's name alone, with no dot left hanging.
 */
const headingOf = ({ name, customerName }: ProjectPeriod) =>
  [name, cleanText(customerName)].filter(Boolean).join(' · ')

export function periodCloseView(
  close: PeriodClose,
  format: CloseFormat,
  { detail = false, only }: CloseOptions = {},
): CloseView {
  const { money, words } = format
  const { shown, figures } = shownOf(close, only)
  // One project is judged by its own profit. The whole close takes its net, and the company's
  // overheads are shown with it; for one project both their figure and their section are left out.
  const result = only ? figures.profit : close.net
  // The label and the tone tell a loss from a gain, so the value is absolute: -300 appears as 300
  // under the word for loss. A result of exactly 0 takes the label for profit.
  const [gain, loss] = only ? ['الربح', 'الخسارة'] : ['صافي الربح', 'صافي الخسارة']

  return {
    title: 'تقرير إغلاق الفترة',
    headline: [
      { label: 'المستلم من العملاء', value: money(figures.received - figures.returned), tone: 'paid' },
      { label: `المصروف على ${words.projects}`, value: money(figures.spent), tone: 'debt' },
      ...(only ? [] : [{ label: 'مصاريف الشركة', value: money(close.overheadTotal) }]),
      {
        label: result < 0 ? loss : gain,
        value: money(Math.abs(result)),
        tone: result < 0 ? 'debt' : 'paid',
      },
    ],
    sections: [
      projectsSection(shown, figures, format),
      kindsSection(shown, figures, format),
      ...(only ? [] : [overheadsSection(close, format)]),
      ...(detail || only ? shown.flatMap((project) => detailSections(project, format)) : []),
    ],
    notes: [
      'الرصيد مع العميل في آخر يوم من الفترة: «عليه» ما يدين به، و«له» ما بقي من ماله عندك.',
      `في ${words.projects} بعهدة من العميل الأتعاب ما في كشوف الفترة ونسبتك على ما صُرف ولم يُكشف بعد. وفي السعر المقطوع الإيراد ما فُوتر بدون الضريبة.`,
      ...(figures.ownEquipment === 0
        ? []
        : [
            'معدات الشركة تحميل على ربح كل مشروع بساعاتها أو أيامها، ولا تخرج من الخزينة؛ وقودها وصيانتها في مصاريف الشركة.',
          ]),
    ],
  }
}

type Figures = ReturnType<typeof sumOfProjects>

const moneyCell = ({ money }: CloseFormat, amount: MoneyAmount) => (amount === 0 ? NOTHING : money(amount))

/**
 * The word for loss stands in for the minus sign, so -75 is written as 75 followed by that word.
 */
function profitCell({ money }: CloseFormat, profit: MoneyAmount): string {
  if (profit === 0) return NOTHING
  return profit < 0 ? `${money(-profit)} خسارة` : money(profit)
}

/**
 * Builds the rows and the total with the same cellsOf, which works because a project has the same
 * figures as the sum. The cells must come in the order of the section's columns after the first,
 * which is the heading. A project at a loss has its row marked as a debt.
 */
function perProject(
  shown: readonly ProjectPeriod[],
  figures: Figures,
  { projectHref }: CloseFormat,
  cellsOf: (figures: Figures) => string[],
): { readonly rows: readonly ReportRow[]; readonly total: ReportRow } {
  return {
    rows: shown.map((project) =>
      row([headingOf(project), ...cellsOf(project)], {
        tone: project.profit < 0 ? 'debt' : undefined,
        href: projectHref?.(project.projectId),
      }),
    ),
    total: row(['الإجمالي', ...cellsOf(figures)], { strong: true }),
  }
}

function projectsSection(
  shown: readonly ProjectPeriod[],
  figures: Figures,
  format: CloseFormat,
): ReportSection {
  // What was received is shown less what was returned, here as in the headline. The closing
  // balance goes to balanceWords as it is, since above 0 already means that the client owes.
  const { words, money } = format
  return {
    title: `إجمالي لكل ${words.project}`,
    columns: [
      col(words.projectThe),
      ...['المستلم من العميل', 'المصروف', 'الأتعاب والإيراد', 'الربح'].map((label) => col(label, 'money')),
      col('الرصيد مع العميل'),
    ],
    ...perProject(shown, figures, format, ({ received, returned, spent, fee, profit, closing }) => [
      moneyCell(format, received - returned),
      moneyCell(format, spent),
      moneyCell(format, fee),
      profitCell(format, profit),
      balanceWords(closing, money),
    ]),
  }
}

/**
 * Equipment is taken out of its usual place so that its column can stand right beside the charge
 * for the company's own equipment. The columns and the cells both go through this list, which
 * keeps them in step.
 */
const KINDS_APART_FROM_MACHINES = COST_KINDS.filter(({ value }) => value !== 'equipment')

function kindsSection(shown: readonly ProjectPeriod[], figures: Figures, format: CloseFormat): ReportSection {
  return {
    title: 'المصروف حسب النوع',
    columns: [
      col(format.words.projectThe),
      ...KINDS_APART_FROM_MACHINES.map(({ label }) => col(label, 'money')),
      col('المعدات', 'money'),
      col('معدات الشركة (تحميل)', 'money'),
    ],
    ...perProject(shown, figures, format, ({ byKind, ownEquipment }) =>
      [...KINDS_APART_FROM_MACHINES.map(({ value }) => byKind[value]), byKind.equipment, ownEquipment].map(
        (amount) => moneyCell(format, amount),
      ),
    ),
  }
}

/**
 * The total is given even when there are no overheads, so the section also stays in the version
 * for paper.
 */
function overheadsSection({ overheads, overheadTotal }: PeriodClose, format: CloseFormat): ReportSection {
  return {
    title: 'مصاريف الشركة',
    columns: [col('البند'), col('المبلغ', 'money')],
    rows: overheads.map(({ name, amount }) => row([name, format.money(amount)])),
    total: row(['الإجمالي', moneyCell(format, overheadTotal)], { strong: true }),
  }
}

/**
 * The rounds come before the lines: a project that has any rounds is shown by them, and its single
 * costs are not listed. One with neither adds no section.
 */
function detailSections(project: ProjectPeriod, format: CloseFormat): ReportSection[] {
  if (project.rounds.length > 0) return [roundsSection(project, format)]
  return project.lines.length > 0 ? [linesSection(project, format)] : []
}

function roundsSection(project: ProjectPeriod, format: CloseFormat): ReportSection {
  const { money, day } = format
  // A round counts the other way round from a project: above 0 is money of the client that is
  // still held. The signs are therefore turned for balanceWords, so a closing of 400 reads as 400
  // in his favour, and -150 as 150 that he owes, with the row marked as a debt. Number 0 stands
  // for costs with no custody received, and a round without a last day runs until now.
  const cellsOf = ({ number, from, to, opening, received, returned, spent, fee, closing }: CustodyRound) => [
    number === 0 ? 'بدون عهدة مستلمة' : `عهدة رقم ${number}`,
    day(from),
    to ? day(to) : 'حتى الآن',
    balanceWords(-opening, money),
    moneyCell(format, received - returned),
    moneyCell(format, spent),
    moneyCell(format, fee),
    balanceWords(-closing, money),
  ]
  return {
    title: `${headingOf(project)}: العهد`,
    columns: [
      col('العهدة'),
      col('من', 'date'),
      col('إلى', 'date'),
      col('المرحّل من قبلها'),
      ...['المستلم', 'المصروف', 'الأتعاب'].map((label) => col(label, 'money')),
      col('الباقي'),
    ],
    rows: project.rounds.map((round) =>
      row(cellsOf(round), { tone: round.closing < 0 ? 'debt' : undefined }),
    ),
  }
}

function linesSection(project: ProjectPeriod, format: CloseFormat): ReportSection {
  const { money, day } = format
  // A line below 0 is written as a discount, so -40 becomes 40 with that word after it.
  const amountText = ({ amount }: FundCostLine) => (amount < 0 ? `${money(-amount)} خصم` : money(amount))
  // The two empty cells in the total keep its amount under the fourth column.
  return {
    title: `${headingOf(project)}: المصروف`,
    columns: [col('التاريخ', 'date'), col('البيان'), col('النوع'), col('المبلغ', 'money')],
    rows: project.lines.map((line) =>
      row([day(line.date), line.label, costKindLabel(line.kind), amountText(line)]),
    ),
    total: row(['الإجمالي', '', '', moneyCell(format, project.spent)], { strong: true }),
  }
}

export function periodCloseHref({ window: { from, to } }: PeriodClose, only?: RecordId): string {
  // The project is added to the link only when one was asked for, and its id is encoded so that a
  // character like & cannot cut the query short.
  return `/period-close?from=${from}&to=${to}${only ? `&project=${encodeURIComponent(only)}` : ''}`
}

/** For paper and workbooks: the page knows its period's name and when it was made. */
export function periodCloseReport(
  close: PeriodClose,
  format: CloseFormat,
  { period, asOf, ...options }: CloseOptions & Pick<ReportView, 'period' | 'asOf'>,
): ReportView {
  const view = periodCloseView(close, format, options)
  // The sections are set after the view is spread, so the filtered list replaces the full one. A
  // section without rows stays if it has a total.
  return {
    kind: 'period_close',
    ...view,
    sections: view.sections.filter(({ rows, total }) => rows.length > 0 || total),
    period,
    asOf,
    href: periodCloseHref(close, options.only),
  }
}
