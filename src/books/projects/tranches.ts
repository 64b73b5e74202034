/** Writing a project's payment plan. A tranche is billed as an ordinary credit sale of its project, without tax. */
import { haveArrived } from '@/books/frame/arrival'
import { INVOICES_STILL_LOADING } from '@/books/frame/stillLoading'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { plannedInvoice } from '@/books/sales/saveInvoice'
import {
  TRANCHE_BILLED,
  type Tranche,
  trancheAmount,
  trancheProblem,
} from '@/core/projects/contract/tranches'
import type { Project } from '@/core/projects/project'
import { cleanText, newId, type RecordId } from '@/core/records/record'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { requireUid, userDoc } from '@/store/writes/paths'
import { mergeDoc, putDocKeeping, removeDoc } from '@/store/writes/primitives'
import { projectSale } from './projectSale'

export type TrancheInput = Pick<Tranche, 'projectId' | 'label' | 'amount' | 'pct' | 'dueOn'> &
  LastingFields & {
    /** Made by the form when it opens, so that a second press plans nothing more. */
    readonly id?: RecordId
  }

/** An edit that does not name one of these leaves it as it is stored. */
type LastingFields = Pick<Tranche, 'advance' | 'note'>

/** Another phone may be billing or collecting the tranche meanwhile: an edit leaves that as it is stored. */
const KEPT = ['invoiceId', 'collectedOn']

export async function saveTranche(input: TrancheInput): Promise<RecordId> {
  requireUid()
  refuseIf(trancheProblem(input))
  const { id = newId(), projectId, label, amount = 0, pct, dueOn } = input
  refuseIf(repricingProblem(id, input))
  await putDocKeeping(
    'tranches',
    {
      id,
      projectId,
      label: label.trim(),
      amount: amount > 0 ? amount : undefined,
      pct: amount > 0 ? undefined : pct,
      dueOn: dueOn || undefined,
      ...('advance' in input && { advance: input.advance || undefined }),
      ...('note' in input && { note: cleanText(input.note) }),
      createdAt: storedRow('tranches', id)?.createdAt ?? isoTime(),
    },
    KEPT,
  )
  return id
}

/** The plan would show another figure than the sale that billed it. */
function repricingProblem(id: RecordId, { amount = 0, pct }: TrancheInput): string | null {
  const tranche = storedRow('tranches', id)
  if (!tranche?.invoiceId || !storedRow('invoices', tranche.invoiceId)) return null
  const isSame = amount > 0 ? amount === tranche.amount : !tranche.amount && pct === tranche.pct
  return isSame ? null : TRANCHE_BILLED
}

/** Gives the id of the new sale. */
export function invoiceTranche({ id }: Pick<Tranche, 'id'>, project: Project): Promise<RecordId> {
  return inTurn(async () => {
    const tranche = storedRow('tranches', id)
    if (!tranche) throw new LedgerRefusal('هذه الدفعة غير موجودة.')
    const unitPrice = trancheAmount(tranche, project.contractValue)
    refuseIf(billingProblem(tranche, unitPrice))

    const { label, dueOn: dueDate } = tranche
    const line = { name: `${label} · ${project.name}`, qty: 1, unitPrice, costAtSale: 0 }
    const sale = projectSale(project, line, { date: isoDay(), dueDate })
    // One sale for a tranche: two phones without a line write the same, and a deleted one can't return beside its successor.
    const saleId = `${id}-sale`
    const { write } = await plannedInvoice({ ...sale, id: saleId })
    await together((writes) => {
      write(writes)
      batchMerge(writes, 'tranches', id, { invoiceId: saleId })
    })
    return saleId
  })
}

function billingProblem({ advance, invoiceId }: Tranche, price: number): string | null {
  if (advance) return 'الدفعة المقدمة لا تُفوتر: سجّل استلامها في رصيد العميل.'
  if (invoiceId && storedRow('invoices', invoiceId)) return 'فُوترت هذه الدفعة من قبل.'
  if (invoiceId && !haveArrived('invoices')) return INVOICES_STILL_LOADING
  return price > 0 ? null : 'اكتب مبلغ الدفعة، أو قيمة العقد إن كانت بالنسبة.'
}

export async function linkTrancheInvoice(id: RecordId, invoiceId: RecordId): Promise<void> {
  requireUid()
  await mergeDoc(userDoc('tranches', id), { invoiceId })
}

export async function setTrancheAdvance(id: RecordId, isAdvance: boolean): Promise<void> {
  requireUid()
  await mergeDoc(userDoc('tranches', id), { advance: isAdvance || undefined })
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
