/** The way into the record form, which begins with what is already known. */
import { router } from 'expo-router'

import { loanSideOf, opensLoan } from '@/core/personal/loans'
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

/** Loans have forms of their own, which know what is open between the two. */
export function loanHref(kind: PfTxnKind, person?: string) {
  const params = { side: loanSideOf(kind), ...(person && { person }) }
  return { pathname: opensLoan(kind) ? '/personal/loan-new' : '/personal/repay', params } as const
}
