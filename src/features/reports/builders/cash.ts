/** Where the money is: in the till, at the banks, in the wallets. */
import { type TrialRow, trialBalance } from '@/core/accounting/statements/trialBalance'
import { ACCOUNT, holdsMoney } from '@/core/money/chart'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { finish } from '@/features/reports/finish'
import { type Report, type ReportKit, row } from '@/features/reports/kit'
import { columnsFor, tableOf } from '@/features/reports/table'
import { balanceCell } from './statements'

/**
 * The part of a trial balance row that this report needs, so that an empty till can be written by
 * hand.
 */
type Held = Pick<TrialRow, 'accountId' | 'accountName' | 'kind' | 'closing'>

export type MoneyBalances = {
  readonly money: readonly Held[]
  /** Card money that has not reached the bank. It is not part of the total. */
  readonly clearing: MoneyAmount
  readonly total: MoneyAmount
}

/**
 * The clearing account is looked up among all rows, not just the money accounts, and counts as 0
 * when it has no row. It is returned beside the total so that callers can show it separately.
 */
export function moneyBalances({ journal }: Pick<ReportKit, 'journal'>, day: IsoDay): MoneyBalances {
  const { rows } = trialBalance(journal(), undefined, day)
  const money = rows.filter(({ accountId }) => holdsMoney(accountId))
  return {
    money,
    clearing: rows.find(({ accountId }) => accountId === ACCOUNT.cardClearing)?.closing ?? 0,
    total: sumOf(money, ({ closing }) => closing),
  }
}

/**
 * Stands in when the trial balance has no row for the till, so the till is still listed, at 0.
 */
const EMPTY_TILL: Held = { accountId: ACCOUNT.cash, accountName: 'الخزينة', kind: 'asset', closing: 0 }

const ON_THE_WAY = 'بطاقات تحت التحصيل'

export function buildCashPosition(kit: ReportKit): Report {
  const { to } = kit.period
  const { money, clearing, total } = moneyBalances(kit, to)
  const till = money.find(({ accountId }) => accountId === ACCOUNT.cash) ?? EMPTY_TILL
  // The till stays on top whatever it holds, and the rest follow from the largest balance down.
  // The filter makes a new array, so sorting leaves the balances' own list as it was.
  const others = money.filter((account) => account !== till).sort((a, b) => b.closing - a.closing)
  const accounts = [till, ...others]
  // The link carries the last day of the period, the same day up to which these balances were
  // taken.
  const hrefOf = (accountId: string) => kit.href(`/ledger?account=${encodeURIComponent(accountId)}&to=${to}`)
  // Only a balance below zero gets a tone; zero stays plain.
  const toneOf = (amount: MoneyAmount) => (amount < 0 ? ('debt' as const) : undefined)
  const figure = (label: string, amount: MoneyAmount) => ({
    label,
    value: kit.money(amount),
    tone: toneOf(amount),
  })

  const { text, money: amount } = columnsFor<Held>(kit)
  const list = tableOf(
    accounts,
    [
      text('الحساب', 'account', ({ accountName }) => accountName),
      {
        ...amount('الرصيد', 'balance', ({ closing }) => closing),
        text: ({ closing, kind }) => balanceCell(kit, closing, kind).text,
      },
    ],
    ({ accountId, closing }) => ({ tone: toneOf(closing), href: hrefOf(accountId) }),
  )

  // With 120 in the till, 380 in the bank and 50 in clearing, the headline reads 500, 120 and 380,
  // and the 50 stands apart. Its row is added to the view below the accounts without entering the
  // total row. The list's digest doesn't hold that row, so the amount is given there as the figure
  // card_clearing. At 0, the clearing row, its headline entry, its note and its figure all stay
  // out.
  return finish(
    kit,
    {
      title: 'الخزينة والمصارف',
      headline: [
        figure('إجمالي النقدية', total),
        figure('الخزينة', till.closing),
        figure('المصارف والمحافظ', total - till.closing),
        clearing !== 0 && { label: ON_THE_WAY, value: kit.money(clearing), tone: 'accent' },
      ],
      sections: [
        {
          columns: list.view.columns,
          rows:
            clearing === 0
              ? list.view.rows
              : [
                  ...list.view.rows.slice(),
                  row([ON_THE_WAY, kit.money(clearing)], { href: hrefOf(ACCOUNT.cardClearing) }),
                ],
          total: row(['إجمالي النقدية', kit.money(total)], { strong: true, tone: toneOf(total) }),
        },
      ],
      notes: [
        clearing !== 0 &&
          'بطاقات تحت التحصيل مبالغ لدى شركة البطاقات، لم تصل إلى المصرف بعد، ولم تدخل في الإجمالي.',
        !kit.settings.opening &&
          'لا توجد أرصدة افتتاحية للخزينة والمصرف، فالأرصدة محسوبة من أول حركة في الدفتر.',
      ],
      href: '/accounting',
    },
    {
      figures: {
        total: kit.num(total),
        cash: kit.num(till.closing),
        banks_and_wallets: kit.num(total - till.closing),
        ...(clearing !== 0 && { card_clearing: kit.num(clearing) }),
      },
      ...list.digest,
    },
  )
}
