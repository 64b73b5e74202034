/** The way into the record form, which begins with what is already known. */
import { router } from 'expo-router'

import { type LoanSide, loanSideOf, opensLoan } from '@/core/personal/loans'
import type { PfTxnKind } from '@/core/personal/transactions'
import type { RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'

export type RecordStart = {
  /** The record to edit. */
  readonly id?: RecordId
  /** The purchase of which the rest is paid. */
  readonly restOf?: RecordId
  readonly kind?: PfTxnKind
  readonly account?: RecordId
  /** Where a transfer goes. */
  readonly to?: RecordId
  readonly payee?: string
  readonly person?: string
  readonly note?: string
  /** As text in the field. */
  readonly amount?: string
  readonly on?: IsoDay
  /** The bill that is paid, and which of its due days. */
  readonly bill?: RecordId
  readonly due?: IsoDay
}

export function recordHref(params: RecordStart) {
  return { pathname: '/personal/record', params } as const
}

export function openRecord(start: RecordStart): void {
  router.push(recordHref(start))
}

/** What was typed or known before it turned out to be a loan, as text in the fields. */
export type LoanStart = Pick<RecordStart, 'person' | 'account' | 'amount' | 'on' | 'note'>

/** Whether anything would be lost with the form. */
export const isBegun = ({ amount, note }: LoanStart) => Boolean(amount || note)

/** Loans have forms of their own, which know what is open between the two. */
export function loanHref(kind: PfTxnKind, start: LoanStart = {}) {
  const known = Object.fromEntries(Object.entries(start).filter(([, text]) => text))
  const params: LoanStart & { readonly side: LoanSide } = { side: loanSideOf(kind), ...known }
  return { pathname: opensLoan(kind) ? '/personal/loan-new' : '/personal/repay', params } as const
}
