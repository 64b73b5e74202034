/** The shifts of the till, each counted from the books that it stands in. */
import { journalOfLedger, type Ledger } from '@/core/accounting/journal/journalOfLedger'
import type { Shift } from '@/core/money/shift'
import { withoutAbsent } from '@/core/records/record'
import { drawerCount } from '@/core/till/drawer'
import type { IsoTime } from '@/core/values/days'
import { DEMO_ACTOR, DEMO_UID } from '@/store/demo/demoMode'
import { d } from './amounts'

/** Amounts in dinars. Without a `close`, the shift is still open. */
export type ShiftSpec = {
  readonly id: string
  readonly open: IsoTime
  readonly close?: IsoTime
  readonly float: number
  /** What the count found beyond what the drawer should hold; below zero where cash is missing. */
  readonly off?: number
  readonly note?: string
  readonly drawerOpens?: number
}

/** The drawer holds what the cashier took and paid out; without one, what everybody did. */
export function tillShifts(
  ledger: Ledger,
  specs: readonly ShiftSpec[],
  cashier: string | null = DEMO_UID,
): Shift[] {
  const journal = journalOfLedger({ ...ledger, shifts: [] })
  return specs.map(({ id, open, close, float, off = 0, note, drawerOpens }) => {
    const shift = {
      id,
      openedAt: open,
      openedBy: DEMO_UID,
      openedByName: DEMO_ACTOR.name,
      float: d(float),
      drawerOpens,
      createdAt: open,
    }
    if (!close) return withoutAbsent(shift)
    const { expected } = drawerCount(journal, d(float), open, close, cashier ?? undefined)
    const counted = expected + d(off)
    return withoutAbsent({ ...shift, closedAt: close, expected, counted, variance: counted - expected, note })
  })
}
