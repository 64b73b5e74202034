/** A manual entry as it is typed, and how it becomes the stored one and back. */
import {
  completeLines,
  type ManualEntry,
  type ManualEntryLine,
  manualEntryProblem,
  manualEntryTotals,
} from '@/core/accounting/manualEntry'
import { newId, type RecordId } from '@/core/records/record'
import { type IsoDay, isoDay } from '@/core/values/days'
import { type MoneyAmount, parseFilled, toDecimalString } from '@/core/values/money'

export type LineDraft = {
  /** Tells the lines of the form apart, and is never stored. */
  readonly key: RecordId
  /** Empty while none is chosen. */
  readonly accountId: string
  /** What it was loaded from: the account may have left the chart since, and an amount be finer than is written now. */
  readonly stored?: ManualEntryLine
  readonly debit: string
  readonly credit: string
}

export type EntryForm = {
  readonly id: RecordId
  /** That of the stored entry which is being changed. */
  readonly number?: string
  readonly isStored: boolean
  readonly date: IsoDay
  readonly memo: string
  readonly lines: readonly LineDraft[]
}

export const blankLine = (): LineDraft => ({ key: newId(), accountId: '', debit: '', credit: '' })

export function blankEntry(date = isoDay()): EntryForm {
  return { id: newId(), isStored: false, date, memo: '', lines: [blankLine(), blankLine()] }
}

export function formOf({ id, number, date, memo, lines }: ManualEntry, decimals: number): EntryForm {
  const editable = (amount: MoneyAmount) => (amount === 0 ? '' : toDecimalString(amount, decimals))
  return {
    id,
    number,
    isStored: true,
    date,
    memo,
    lines: lines.map((line) => ({
      key: newId(),
      accountId: line.accountId,
      stored: line,
      debit: editable(line.debit),
      credit: editable(line.credit),
    })),
  }
}

const typedLines = ({ lines }: EntryForm, decimals: number): Omit<ManualEntryLine, 'accountName'>[] =>
  lines.map(({ accountId, debit, credit, stored }) => ({
    accountId,
    debit: parseFilled(debit, decimals, stored?.debit),
    credit: parseFilled(credit, decimals, stored?.credit),
  }))

export const totalsOf = (form: EntryForm, decimals: number) => manualEntryTotals(typedLines(form, decimals))

/** Why the entry cannot be posted as it stands. Nothing else keeps an unbalanced one out of the books. */
export function problemOf(form: EntryForm, decimals: number, closedThrough: IsoDay | undefined) {
  const { date, memo } = form
  return manualEntryProblem({ date, memo, lines: typedLines(form, decimals) }, closedThrough)
}

export function entryOf(form: EntryForm, decimals: number, nameOf: (accountId: string) => string) {
  const { id, number, date, memo } = form
  const lines = completeLines(typedLines(form, decimals)).map((line) => ({
    ...line,
    accountName: nameOf(line.accountId),
  }))
  return { id, number, date, memo: memo.trim(), lines }
}
