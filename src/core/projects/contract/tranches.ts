/** A project's payment plan: the tranches in which the client is to pay, and which of them are late. */

import type { PartyEntry } from '@/core/parties/partyEntry'
import { documentOnAccount } from '@/core/parties/remaining'
import { type AmountOrPercent, agreedAmount } from '@/core/projects/percents'
import { ofProject, type Project, projectStatus } from '@/core/projects/project'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import type { DueInvoice } from '@/core/sales/dues'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { compareText } from '@/core/values/arabicText'
import { type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

export type Tranche = StoredRecord &
  AmountOrPercent & {
    readonly projectId: RecordId
    readonly label: string
    readonly dueOn?: IsoDay
    readonly note?: string
    /** This tranche is the contract's advance. */
    readonly advance?: boolean
    /** The sale that billed it. */
    readonly invoiceId?: RecordId
    /** Marked as received: by hand, or by recording the advance against it. */
    readonly collectedOn?: IsoDay
  }

export const TRANCHE_STATE_LABEL = {
  planned: 'لم تُفوتر',
  invoiced: 'مفوترة',
  collected: 'مقبوضة',
} as const

export const TRANCHE_BILLED = 'فُوترت هذه الدفعة، فمبلغها مبلغ فاتورتها. لتغييره احذف الفاتورة أولًا.'

export type TrancheState = keyof typeof TRANCHE_STATE_LABEL

export type TrancheView = Tranche & {
  readonly value: MoneyAmount
  readonly state: TrancheState
  /** Absent before it is billed, and again once that sale is deleted. */
  readonly invoice?: DueInvoice
  readonly overdue: boolean
}

export type OverdueTranche = { readonly tranche: TrancheView; readonly project: Project }

export function trancheAmount(tranche: AmountOrPercent, contractValue: MoneyAmount | undefined): MoneyAmount {
  return agreedAmount(tranche, contractValue)
}

export function trancheProblem(typed: AmountOrPercent & { readonly label?: string }): string | null {
  const { label = '', amount = 0, pct = 0 } = typed
  if (!label.trim()) return 'اكتب اسم الدفعة، مثل «دفعة مقدمة».'
  if (!(amount > 0 || pct > 0)) return 'اكتب مبلغ الدفعة أو نسبتها من العقد.'
  return pct > 100 ? 'النسبة لا تزيد على 100%.' : null
}

function stateOf(tranche: Tranche, invoice: DueInvoice | undefined): TrancheState {
  const isPaidByOthers = invoice?.due === 0 && invoice.offset > 0
  if (tranche.collectedOn || invoice?.status === 'paid' || isPaidByOthers) return 'collected'
  return invoice ? 'invoiced' : 'planned'
}

const AFTER_EVERY_DAY = '9999-99'

const dueFirst = (a: Tranche, b: Tranche) =>
  compareText(a.dueOn || AFTER_EVERY_DAY, b.dueOn || AFTER_EVERY_DAY)

/** The tranches of one project in the order in which they fall due; those without a day come last. */
export function trancheViews(
  tranches: Rows<Tranche>,
  project: Pick<Project, 'contractValue'>,
  invoices: Rows<InvoiceRecord>,
  payments: Rows<Payment>,
  entries: Rows<PartyEntry>,
  today: IsoDay = isoDay(),
): TrancheView[] {
  const plan = [...(tranches ?? NO_ROWS)].sort(
    (a, b) => dueFirst(a, b) || compareText(a.createdAt, b.createdAt),
  )
  return plan.map((tranche) => {
    const { invoiceId = '', dueOn } = tranche
    const sale = byId(invoices).get(invoiceId)
    const invoice = sale && documentOnAccount(sale, { invoices, payments, entries }, today)
    const isCovered = invoice?.uncovered === 0 && !invoice.isReturned
    const state = stateOf(tranche, invoice)
    return {
      ...tranche,
      ...(invoice && { invoice }),
      value: trancheAmount(tranche, project.contractValue),
      state,
      overdue: state !== 'collected' && !!dueOn && dueOn < today && !isCovered,
    }
  })
}

/** The longest overdue first. A paused project still waits for its money; a finished one does not. */
export function overdueTranches(
  projects: Rows<Project>,
  tranches: Rows<Tranche>,
  invoices: Rows<InvoiceRecord>,
  payments: Rows<Payment>,
  entries: Rows<PartyEntry>,
  today: IsoDay = isoDay(),
): OverdueTranche[] {
  const overdueOf = (project: Project) =>
    trancheViews(ofProject(tranches, project.id), project, invoices, payments, entries, today)
      .filter(({ overdue }) => overdue)
      .map((tranche) => ({ tranche, project }))

  return (projects ?? NO_ROWS)
    .filter((project) => projectStatus(project) !== 'done')
    .flatMap(overdueOf)
    .sort((a, b) => dueFirst(a.tranche, b.tranche))
}
