/** Writing a project's payment plan. A tranche is billed as an ordinary credit sale of its project, without tax. */
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { plannedInvoice } from '@/books/sales/saveInvoice'
import { type Tranche, trancheAmount, trancheProblem } from '@/core/projects/contract/tranches'
import type { Project } from '@/core/projects/project'
import { newId, type RecordId } from '@/core/records/record'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { requireUid, userDoc } from '@/store/writes/paths'
import { mergeDoc, putDocKeeping, removeDoc } from '@/store/writes/primitives'

export type TrancheInput = Pick<Tranche, 'projectId' | 'label' | 'amount' | 'pct' | 'dueOn'> & {
  /** Made by the form when it opens, so that a second press plans nothing more. */
  readonly id?: RecordId
}

/** Another phone may be billing or collecting the tranche meanwhile: an edit leaves that as it is stored. */
const KEPT = ['invoiceId', 'collectedOn']

export async function saveTranche(input: TrancheInput): Promise<RecordId> {
  requireUid()
  refuseIf(trancheProblem(input))
  const { id = newId(), projectId, label, amount = 0, pct, dueOn } = input
  await putDocKeeping(
    'tranches',
    {
      id,
      projectId,
      label: label.trim(),
      amount: amount > 0 ? amount : undefined,
      pct: amount > 0 ? undefined : pct,
      dueOn: dueOn || undefined,
      createdAt: storedRow('tranches', id)?.createdAt ?? isoTime(),
    },
    KEPT,
  )
  return id
}

/** Gives the id of the new sale. */
export function invoiceTranche({ id }: Pick<Tranche, 'id'>, project: Project): Promise<RecordId> {
  return inTurn(async () => {
    const tranche = storedRow('tranches', id)
    if (!tranche) throw new LedgerRefusal('هذه الدفعة غير موجودة.')
    const unitPrice = trancheAmount(tranche, project.contractValue)
    refuseIf(billingProblem(tranche, unitPrice))

    const today = isoDay()
    const { label, dueOn } = tranche
    const { invoice, write } = await plannedInvoice({
      type: 'sale',
      customerId: project.customerId,
      customerName: project.customerName,
      projectId: project.id,
      date: today,
      dueDate: dueOn && dueOn > today ? dueOn : today,
      paymentType: 'credit',
      items: [{ name: `${label} · ${project.name}`, qty: 1, unitPrice, costAtSale: 0 }],
      discount: { mode: 'amount', value: 0 },
      taxRate: 0,
    })
    await together((writes) => {
      write(writes)
      batchMerge(writes, 'tranches', id, { invoiceId: invoice.id })
    })
    return invoice.id
  })
}

function billingProblem({ advance, invoiceId }: Tranche, price: number): string | null {
  if (advance) return 'الدفعة المقدمة لا تُفوتر: سجّل استلامها في رصيد العميل.'
  if (invoiceId && storedRow('invoices', invoiceId)) return 'فُوترت هذه الدفعة من قبل.'
  return price > 0 ? null : 'اكتب مبلغ الدفعة، أو قيمة العقد إن كانت بالنسبة.'
}

/** Without a day it is not collected after all. */
export async function setTrancheCollected(id: RecordId, day?: IsoDay): Promise<void> {
  requireUid()
  await mergeDoc(userDoc('tranches', id), { collectedOn: day })
}

export async function deleteTranche(id: RecordId): Promise<void> {
  requireUid()
  await removeDoc('tranches', id)
}
