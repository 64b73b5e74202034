/** The four statements of the books, each as a report. */
import { balanceSheet, retainedName } from '@/core/accounting/statements/balanceSheet'
import { cashFlow, type FlowRow, flowHeadline } from '@/core/accounting/statements/cashFlow'
import { type IncomeRow, incomeStatement } from '@/core/accounting/statements/incomeStatement'
import { type TrialRow, trialBalance } from '@/core/accounting/statements/trialBalance'
import { accountBalanceReading } from '@/core/money/balanceReadings'
import {
  ACCOUNT,
  type AccountKind,
  type ChartAccount,
  fullChart,
  holdsMoney,
  normalSide,
} from '@/core/money/chart'
import { costCoverage } from '@/core/reports/costCoverage'
import { bookedNote, isEstimate, sharePercent } from '@/core/reports/profitNotes'
import { dayLabel } from '@/core/reports/reportPeriods'
import type { ReportFigure, ReportRow, ReportTone } from '@/core/reports/reportView'
import { uncollectedInWindow } from '@/core/reports/salesSummary'
import { startOfMonth } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { finish } from '@/features/reports/finish'
import { col, delta, link, type Report, type ReportKit, row } from '@/features/reports/kit'
import { NOTHING } from '@/features/reports/table'

const PAGE = '/accounting'

type Cell = { readonly text: string; readonly tone?: ReportTone }

/** A balance on the account's other side says so. */
export function balanceCell(
  { money }: Pick<ReportKit, 'money'>,
  balance: MoneyAmount,
  kind: AccountKind,
): Cell {
  // The balance is read against the side on which this kind of account normally stands. A settled
  // balance, or one for which the reading gives no word, is shown as a plain amount without a
  // tone; otherwise the word follows the amount and the cell is marked as debt.
  const { word, amount, settled } = accountBalanceReading(balance, normalSide(kind))
  return settled || !word ? { text: money(amount) } : { text: `${money(amount)} ${word}`, tone: 'debt' }
}

/**
 * Lets a trial balance row show at a glance which side moved: a zero becomes the NOTHING mark
 * instead of a 0 that looks like an amount.
 */
export const moneyOrNothing = ({ money }: Pick<ReportKit, 'money'>, amount: MoneyAmount) =>
  amount === 0 ? NOTHING : money(amount)

/** Every account of the business. */
export function chartFor({ settings, ledger }: Pick<ReportKit, 'settings' | 'ledger'>): ChartAccount[] {
  // The chart joins the shop's own accounts with those that follow from its banks, payment methods
  // and expense categories. Categories of other kinds are filtered out, and a ledger without
  // categories passes undefined on.
  return fullChart({
    own: settings.customAccounts,
    banks: settings.bankAccounts,
    methods: settings.paymentMethods,
    categories: ledger.categories?.filter(({ kind }) => kind === 'expense'),
  })
}

const ledgerHref = (kit: ReportKit, accountId: string) => kit.href(link.ledger(kit, accountId))

/**
 * Zero counts as a gain. Where the label chosen here already tells the direction, the amount
 * beside it is shown without its sign, so the two must be derived from the same number.
 */
const gainOrLoss = (amount: MoneyAmount, gain: string, loss: string) => (amount < 0 ? loss : gain)

/**
 * Marks only what is below zero and leaves the rest neutral; paidOrDebt instead gives every amount
 * a tone, with zero as paid.
 */
const debtBelowZero = (amount: MoneyAmount): ReportTone | undefined => (amount < 0 ? 'debt' : undefined)

const paidOrDebt = (amount: MoneyAmount): ReportTone => (amount < 0 ? 'debt' : 'paid')

/**
 * Both periods are read from the same journal, and the same statement then feeds the displayed
 * rows and the digest. Displayed losses carry their sign in the label, while the digest keeps
 * signed numbers: a net loss of 5 is shown as 5 under the loss label but given as -5.
 */
export function buildIncomeStatement(kit: ReportKit): Report {
  const { from, to, previous } = kit.period
  const statement = incomeStatement(kit.journal(), from, to)
  // Needs both the request to compare and a previous period. Otherwise it stays undefined, each
  // delta is given nothing to compare with, and the digest has no `previous`.
  const before =
    kit.args.compare && previous ? incomeStatement(kit.journal(), previous.from, previous.to) : undefined
  const { sales, returns, netSales, cogs, grossProfit, netProfit, adjustments } = statement
  const { expenses, totalExpenses, otherRevenue, totalOtherRevenue } = statement
  // kit.rows() is not limited to the period, so it is filtered first; sales of other dates would
  // otherwise sway the share that has a cost. uncollectedInWindow below is given the period and
  // the unfiltered rows instead.
  const coverage = costCoverage(
    kit.rows().filter(({ date }) => kit.within(date)),
    kit.decimals,
    kit.costScope(),
    kit.holds(),
  )
  const uncollected = uncollectedInWindow(kit.rows(), kit.period)
  // Worked out once because the headline and the table both use these labels and must agree on
  // gain or loss.
  const gross = gainOrLoss(grossProfit, 'مجمل الربح', 'مجمل الخسارة')
  const net = gainOrLoss(netProfit, 'صافي الربح', 'صافي الخسارة')
  // Indented rows that belong under a strong heading row, each leading to its account's ledger.
  // Used for both other revenue and expenses.
  const accounts = (rows: readonly IncomeRow[]) =>
    rows.map(({ accountId, accountName, amount }) =>
      row([accountName, kit.money(amount)], { indent: 1, href: ledgerHref(kit, accountId) }),
    )

  // Returns, other revenue and adjustments appear only when there are some, in the view and in the
  // digest alike. The digest gives gross sales only together with returns. Conditions that fail
  // leave `false` among the notes, which do not appear in the report. The estimate note turns the
  // costed share round: a share of 0.8 is reported as 20% without cost.
  return finish(
    kit,
    {
      title: 'قائمة الدخل',
      headline: [
        { label: 'صافي المبيعات', value: kit.money(netSales), delta: delta(kit, netSales, before?.netSales) },
        {
          label: gross,
          value: kit.money(Math.abs(grossProfit)),
          tone: debtBelowZero(grossProfit),
          delta: delta(kit, grossProfit, before?.grossProfit, 'profit'),
        },
        {
          label: net,
          value: kit.money(Math.abs(netProfit)),
          tone: paidOrDebt(netProfit),
          delta: delta(kit, netProfit, before?.netProfit, 'profit'),
        },
      ],
      sections: [
        {
          columns: [col('البند'), col('المبلغ', 'money')],
          rows: [
            row(['المبيعات', kit.money(sales)], { href: ledgerHref(kit, ACCOUNT.salesRevenue) }),
            ...(returns === 0
              ? []
              : [
                  row(['مردودات المبيعات', kit.money(Math.abs(returns))], {
                    indent: 1,
                    href: ledgerHref(kit, ACCOUNT.salesReturns),
                  }),
                ]),
            row(['صافي المبيعات', kit.money(netSales)], { strong: true }),
            row(['تكلفة البضاعة المباعة', kit.money(cogs)], { href: ledgerHref(kit, ACCOUNT.cogs) }),
            row([gross, kit.money(Math.abs(grossProfit))], {
              strong: true,
              tone: debtBelowZero(grossProfit),
            }),
            ...(otherRevenue.length > 0
              ? [
                  row(['إيرادات أخرى', kit.money(totalOtherRevenue)], { strong: true }),
                  ...accounts(otherRevenue),
                ]
              : []),
            row(['المصروفات', kit.money(totalExpenses)], { strong: true }),
            ...accounts(expenses),
            ...(adjustments === 0
              ? []
              : [
                  row(
                    [
                      gainOrLoss(adjustments, 'تسويات لصالح المحل', 'تسويات على المحل'),
                      kit.money(Math.abs(adjustments)),
                    ],
                    { tone: paidOrDebt(adjustments), href: ledgerHref(kit, ACCOUNT.adjustments) },
                  ),
                ]),
          ],
          total: row([net, kit.money(Math.abs(netProfit))], { strong: true, tone: paidOrDebt(netProfit) }),
        },
      ],
      notes: [
        bookedNote(coverage, kit.money),
        uncollected > 0 && `من مبيعات الفترة لم يُحصَّل بعد ${kit.money(uncollected)}.`,
      ],
      href: PAGE,
    },
    {
      figures: {
        net_sales: kit.num(netSales),
        ...(returns !== 0 && { sales: kit.num(sales), returns: kit.num(returns) }),
        cogs: kit.num(cogs),
        gross_profit: kit.num(grossProfit),
        expenses: kit.num(totalExpenses),
        ...(totalOtherRevenue !== 0 && { other_revenue: kit.num(totalOtherRevenue) }),
        ...(adjustments !== 0 && { adjustments: kit.num(adjustments) }),
        net_profit: kit.num(netProfit),
        ...(uncollected > 0 && { uncollected: kit.num(uncollected) }),
      },
      previous: before && {
        net_sales: kit.num(before.netSales),
        gross_profit: kit.num(before.grossProfit),
        net_profit: kit.num(before.netProfit),
      },
      columns: ['expense', 'amount'],
      rows: expenses.map(({ accountName, amount }) => [accountName, kit.num(amount)]),
      notes: [isEstimate(coverage) && `${sharePercent(1 - coverage.share)} من المبيعات بلا تكلفة`],
    },
  )
}

/**
 * Shows where the business stands on the day `to`. The start of the period does not limit the
 * balances; it only decides where earnings are split into those from before and those of the
 * period.
 */
export function buildBalanceSheet(kit: ReportKit): Report {
  // `to` must come first in the pattern, because the default for `from` is computed from it. With
  // no start given and `to` at 2024-05-20, the period begins on 2024-05-01.
  const { to, from = startOfMonth(to) } = kit.period
  const sheet = balanceSheet(kit.journal(), to, from)
  const { assets, liabilities, equity, totalAssets, totalLiabilities, totalEquity, retainedEarnings } = sheet
  // An account that does not appear in the list counts as zero, so the digest's receivables,
  // inventory and payables are always numbers.
  const balanceOf = (accounts: readonly TrialRow[], id: string) =>
    accounts.find(({ accountId }) => accountId === id)?.balance ?? 0

  const accountRow = ({ accountId, accountName, kind, balance }: TrialRow) => {
    const { text, tone } = balanceCell(kit, balance, kind)
    // The link carries just the end day, because the balance has built up since the beginning; a
    // start day would open a ledger that covers less than the figure clicked on. The id is encoded
    // since it goes into a query string.
    const href = kit.href(`/ledger?account=${encodeURIComponent(accountId)}&to=${to}`)
    return row([accountName, text], { tone, href })
  }
  // The default tone marks a loss and leaves a gain neutral. The profit of the period passes its
  // own tone, so that a gain is marked as well.
  const earnings = (label: string, amount: MoneyAmount, tone = debtBelowZero(amount)) =>
    row([label, kit.money(Math.abs(amount))], { tone })
  // Reads the balance once and offers it both as a table row and as a headline figure, so the two
  // cannot disagree. The figure can take a shorter name, as equity does in the headline, and has
  // no tone key when there is no tone.
  const total = (label: string, amount: MoneyAmount, kind: AccountKind) => {
    const { text, tone } = balanceCell(kit, amount, kind)
    return {
      row: row([label, text], { strong: true, tone }),
      figure: (name = label): ReportFigure => ({ label: name, value: text, ...(tone && { tone }) }),
    }
  }
  // The sum of liabilities and equity is read as a liability, because both stand on the credit
  // side. It fills a last section without rows, where it can be held against the total of assets.
  const totals = {
    assets: total('إجمالي الأصول', totalAssets, 'asset'),
    liabilities: total('إجمالي الخصوم', totalLiabilities, 'liability'),
    equity: total('إجمالي حقوق الملكية', totalEquity, 'equity'),
    bothSides: total('الخصوم وحقوق الملكية', totalLiabilities + totalEquity, 'liability'),
  }
  const columns = [col('الحساب'), col('الرصيد', 'money')]
  // When present, it splits retained earnings into two rows: those up to the day before the split
  // and the profit since, such as 17 up to 30 April and 5 for the period. Without it a single row
  // shows the whole.
  const { period } = sheet

  // The digest lists the accounts with their kind and signed balance, but the earnings rows are
  // not among them: they are given as the figures retained_earnings and period_profit. Its
  // cash_and_banks adds up just those assets whose account holds money. An imbalance is noted in
  // both, at length in the view and in two words in the digest.
  return finish(
    kit,
    {
      title: 'الميزانية العمومية',
      headline: [totals.assets.figure(), totals.liabilities.figure(), totals.equity.figure('حقوق الملكية')],
      sections: [
        { title: 'الأصول', columns, rows: assets.map(accountRow), total: totals.assets.row },
        { title: 'الخصوم', columns, rows: liabilities.map(accountRow), total: totals.liabilities.row },
        {
          title: 'حقوق الملكية',
          columns,
          rows: [
            ...equity.map(accountRow),
            ...(period
              ? [
                  earnings(
                    `${retainedName(period.earningsBefore)} حتى ${dayLabel(period.through)}`,
                    period.earningsBefore,
                  ),
                  earnings(
                    gainOrLoss(period.profit, 'ربح الفترة', 'خسارة الفترة'),
                    period.profit,
                    paidOrDebt(period.profit),
                  ),
                ]
              : [earnings(retainedName(retainedEarnings), retainedEarnings)]),
          ],
          total: totals.equity.row,
        },
        { columns, rows: [], total: totals.bothSides.row },
      ],
      notes: [
        !sheet.balanced && 'الميزانية غير متوازنة: الأصول لا تساوي الخصوم وحقوق الملكية. راجع قيود التسوية.',
      ],
      href: PAGE,
    },
    {
      figures: {
        assets: kit.num(totalAssets),
        liabilities: kit.num(totalLiabilities),
        equity: kit.num(totalEquity),
        retained_earnings: kit.num(retainedEarnings),
        ...(period && { period_profit: kit.num(period.profit) }),
        cash_and_banks: kit.num(
          sumOf(assets, ({ accountId, balance }) => (holdsMoney(accountId) ? balance : 0)),
        ),
        receivables: kit.num(balanceOf(assets, ACCOUNT.receivable)),
        inventory: kit.num(balanceOf(assets, ACCOUNT.inventory)),
        payables: kit.num(balanceOf(liabilities, ACCOUNT.payable)),
      },
      columns: ['account', 'kind', 'balance'],
      rows: [...assets, ...liabilities, ...equity].map(({ accountName, kind, balance }) => [
        accountName,
        kind,
        kit.num(balance),
      ]),
      notes: [!sheet.balanced && 'غير متوازنة'],
    },
  )
}

/**
 * Leads from the opening balance through money in, money out and financing to the closing one. The
 * net covers financing too: with -83 at the start, a net of 22 that already includes a partner's
 * withdrawal of 4 ends at -61.
 */
export function buildCashFlow(kit: ReportKit): Report {
  const { from, to, previous } = kit.period
  const flow = cashFlow(kit.journal(), from, to)
  // Only the net of the earlier period is used, for the headline's delta and the digest's
  // `previous`.
  const before =
    kit.args.compare && previous ? cashFlow(kit.journal(), previous.from, previous.to) : undefined
  const { inflow, outflow, partner } = flowHeadline(flow)
  const { opening, inflows, outflows, financing, net, closing } = flow

  // Returns no rows for an empty group, so no heading is left standing alone. How an amount is
  // worded is left to the caller: outflows are negative and shown negated under their heading,
  // while financing runs both ways and adds the word for in or out. The tone still follows the
  // signed amount, with none for zero, and a line without an account has no link.
  const group = (heading: string, rows: readonly FlowRow[], textOf: (amount: MoneyAmount) => string) =>
    rows.length === 0
      ? []
      : [
          row([heading, ''], { strong: true }),
          ...rows.map(({ label, amount, accountId }) =>
            row([label, textOf(amount)], {
              indent: 1,
              tone: amount === 0 ? undefined : paidOrDebt(amount),
              href: accountId && ledgerHref(kit, accountId),
            }),
          ),
        ]
  // Keeps the sign in the text, unlike the net and partner figures, because the label of a balance
  // is the same whether it is above or below zero.
  const balance = (label: string, amount: MoneyAmount): ReportRow =>
    row([label, kit.money(amount)], { strong: true, tone: debtBelowZero(amount) })

  // Without a start day the opening balance is left out of the headline and the table, though the
  // digest still gives it. The partner figure appears only when it is not zero. In the digest's
  // rows the amounts are absolute and `dir` holds the direction, so a reader must combine both to
  // add them up.
  return finish(
    kit,
    {
      title: 'التدفقات النقدية',
      headline: [
        from && { label: 'الرصيد أول الفترة', value: kit.money(opening), tone: debtBelowZero(opening) },
        {
          label: gainOrLoss(net, 'صافي الداخل', 'صافي الخارج'),
          value: kit.money(Math.abs(net)),
          tone: paidOrDebt(net),
          delta: delta(kit, net, before?.net, 'profit'),
        },
        partner !== 0 && {
          label: gainOrLoss(partner, 'أدخل الشريك', 'سحب الشريك'),
          value: kit.money(Math.abs(partner)),
        },
        { label: 'الرصيد آخر الفترة', value: kit.money(closing), tone: debtBelowZero(closing) },
      ],
      sections: [
        {
          columns: [col('البند'), col('المبلغ', 'money')],
          rows: [
            ...(from ? [balance('الرصيد أول الفترة', opening)] : []),
            ...group('الداخل', inflows, kit.money),
            ...group('الخارج', outflows, (amount) => kit.money(-amount)),
            ...group(
              'التمويل',
              financing,
              (amount) => `${kit.money(Math.abs(amount))} ${amount < 0 ? 'خارج' : 'داخل'}`,
            ),
          ],
          total: balance('الرصيد آخر الفترة', closing),
        },
      ],
      href: PAGE,
    },
    {
      figures: {
        opening: kit.num(opening),
        in: kit.num(inflow),
        out: kit.num(outflow),
        ...(partner !== 0 && { partner: kit.num(partner) }),
        net: kit.num(net),
        closing: kit.num(closing),
      },
      previous: before && { net: kit.num(before.net) },
      columns: ['line', 'dir', 'amount'],
      rows: [...inflows, ...outflows, ...financing].map(({ label, amount }) => [
        label,
        amount < 0 ? 'out' : 'in',
        kit.num(Math.abs(amount)),
      ]),
    },
  )
}

/**
 * Lists each account with its debit, credit and closing balance, and tells whether the two sides
 * agree.
 */
export function buildTrialBalance(kit: ReportKit): Report {
  const { from, to } = kit.period
  // `balanced` is taken from the statement and not worked out again here. It decides the headline,
  // the note and the digest's figure, where Number turns it into 1 or 0.
  const { rows, totalDebit, totalCredit, balanced } = trialBalance(kit.journal(), from, to)

  // The total row ends in an empty cell to match the four columns: the closing balances are worded
  // by side, account by account, and are not totalled.
  return finish(
    kit,
    {
      title: 'ميزان المراجعة',
      headline: [
        { label: 'مجموع المدين', value: kit.money(totalDebit) },
        { label: 'مجموع الدائن', value: kit.money(totalCredit) },
        balanced
          ? { label: 'الميزان', value: 'متوازن', tone: 'paid' }
          : { label: 'الميزان', value: 'غير متوازن', tone: 'debt' },
      ],
      sections: [
        {
          columns: [col('الحساب'), col('مدين', 'money'), col('دائن', 'money'), col('الرصيد', 'money')],
          rows: rows.map(({ accountId, accountName, kind, debit, credit, closing }) => {
            // The closing balance is worded according to the account's normal side, whereas the
            // digest gives the same balance as a bare signed number beside debit and credit.
            const { text, tone } = balanceCell(kit, closing, kind)
            return row([accountName, moneyOrNothing(kit, debit), moneyOrNothing(kit, credit), text], {
              tone,
              href: ledgerHref(kit, accountId),
            })
          }),
          total: row(['المجموع', kit.money(totalDebit), kit.money(totalCredit), ''], { strong: true }),
        },
      ],
      notes: [!balanced && 'المدين لا يساوي الدائن، فهناك قيد ناقص. راجع قيود التسوية.'],
      href: PAGE,
    },
    {
      figures: {
        total_debit: kit.num(totalDebit),
        total_credit: kit.num(totalCredit),
        balanced: Number(balanced),
      },
      columns: ['account', 'debit', 'credit', 'balance'],
      rows: rows.map(({ accountName, debit, credit, closing }) => [
        accountName,
        kit.num(debit),
        kit.num(credit),
        kit.num(closing),
      ]),
    },
  )
}
