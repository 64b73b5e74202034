/** What somebody paid back of his loans, or what the user paid back of his. */
import { router } from 'expo-router'
import { useState } from 'react'

import type { LoanSide, PersonalLoan } from '@/core/personal/loans'
import type { RecordId } from '@/core/records/record'
import { type LoanStart, loanHref } from '@/features/personal/rowActions/openRecord'
import { useLoans, usePersonalBooks, useRateBook } from '@/store/views/personal'
import { StatePage } from '@/ui/page/StatePage'
import { RepaymentForm } from './RepaymentForm'
import { peopleWithLoans, type RepayBooks } from './repayForm'
import { REPAY_WORDS, sideOf } from './sideWords'

export type RepayAddress = LoanStart & { readonly side?: string; readonly loan?: RecordId }

/** A loan answers all that is asked: whose it is, and who owes whom. */
export function RepayScreen({ loan: loanId, side, ...start }: RepayAddress) {
  const books = usePersonalBooks()
  const rates = useRateBook()
  const loans = useLoans()
  if (!books || !rates || !loans) return <StatePage title={REPAY_WORDS[sideOf(side)].title} />
  const loan = loans.find(({ id }) => id === loanId)
  return (
    <Repayments
      key={loanId ?? start.person}
      side={loan?.side ?? sideOf(side)}
      start={start}
      loan={loan}
      books={{ accounts: books.pfAccounts, rates, loans }}
    />
  )
}

type RepaymentsProps = { side: LoanSide; start: LoanStart; loan: PersonalLoan | undefined; books: RepayBooks }

function Repayments({ side, start, loan, books }: RepaymentsProps) {
  const people = peopleWithLoans(books.loans, side)
  const [onlyOne, another] = people
  const known = start.person || (another ? '' : (onlyOne?.name ?? ''))
  // A form that has begun stays: its own saving settles the last loan.
  const isPossible = people.length > 0 || known !== '' || loan !== undefined
  const [hasBegun, setBegun] = useState(isPossible)
  if (isPossible && !hasBegun) setBegun(true)
  if (hasBegun || isPossible) {
    return <RepaymentForm side={side} start={{ ...start, person: known }} loan={loan} books={books} />
  }

  const { title, nobody } = REPAY_WORDS[side]
  const lend = () => router.replace(loanHref(side === 'lent' ? 'lend' : 'borrow'))
  return <StatePage title={title} empty={{ icon: 'money', ...nobody, onAction: lend }} />
}
