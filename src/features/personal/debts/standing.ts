/** Who stands where between the user and the people he lends to and borrows from. */
import type { CustodyView } from '@/core/personal/custody'
import type { PersonDebts } from '@/core/personal/debts'
import { loanDueWords, type PersonalLoan } from '@/core/personal/loans'
import { pfMoneyText } from '@/core/personal/moneyText'
import { addTo } from '@/core/records/lists'
import { formatDayShort, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'

type People = readonly PersonDebts[]

const owesAny =
  (sign: 1 | -1) =>
  ({ owes }: PersonDebts) =>
    [...owes.values()].some((owed) => owed * sign > 0)

/** Who owes in one currency and is owed in another is among both. */
export function peopleByStanding(people: People): Record<'owing' | 'owed' | 'settled', People> {
  return {
    owing: people.filter(owesAny(1)),
    owed: people.filter(owesAny(-1)),
    settled: people.filter(({ owes }) => owes.size === 0),
  }
}

/** What they owe the user in each currency (1), or he them (-1). */
export function sumsInWords(people: People, sign: 1 | -1): string {
  const sums = new Map<string, MoneyAmount>()
  for (const [currency, owed] of people.flatMap(({ owes }) => [...owes])) {
    if (owed * sign > 0) addTo(sums, currency, owed * sign)
  }
  return [...sums].map(([currency, sum]) => pfMoneyText(sum, currency)).join(' · ')
}

/** The user's own money in the hands of others. Custody in other currencies is told by its own row. */
export function givenAtHome(custody: readonly CustodyView[], home: string): MoneyAmount {
  const given = custody.filter(({ side, account }) => side === 'given' && account.currency === home)
  return sumOf(given, ({ balance }) => balance)
}

/** Of somebody's open loans the one to speak of: one that is late, or else the one that is due first. */
export function loanToMind(open: readonly PersonalLoan[]): PersonalLoan | undefined {
  const dated = open.filter(({ dueOn }) => dueOn !== undefined)
  const [first, ...others] = dated
  const soonest = others.reduce(
    (soon, loan) => ((loan.dueOn ?? '') < (soon?.dueOn ?? '') ? loan : soon),
    first,
  )
  return open.find(({ overdue }) => overdue) ?? soonest
}

export function personInWords(
  { txns, last }: PersonDebts,
  open: readonly PersonalLoan[],
  today: IsoDay,
): string {
  const due = loanToMind(open)
  const words = due ? loanDueWords(due, today) : ''
  return [standingInWords(txns, last, open.length), words].filter(Boolean).join(' · ')
}

function standingInWords(txns: PersonDebts['txns'], last: IsoDay, open: number): string {
  if (open > 1) return `${open} سلف مفتوحة`
  return txns.some(({ accountId }) => accountId) ? `آخر حركة ${formatDayShort(last)}` : 'من قبل البداية'
}
