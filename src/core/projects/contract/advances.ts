/**
 * The advance that a client pays ahead of the work. It is kept as credit on his account
 * and taken back whenever a sale of the project is paid from that credit.
 */

import type { PartyEntry } from '@/core/parties/partyEntry'
import { creditFor } from '@/core/parties/remaining'
import { creditSpentOn } from '@/core/projects/creditSpent'
import { ofProject, type Project } from '@/core/projects/project'
import { byId, type Rows } from '@/core/records/lists'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import type { MoneyAmount } from '@/core/values/money'
import { clamp, sumOf } from '@/core/values/numbers'
import { type ContractTerms, contractAdvance } from './contract'
import type { ProjectHold } from './holds'

export type AdvanceFigures = {
  readonly agreed: MoneyAmount
  readonly received: MoneyAmount
  readonly recovered: MoneyAmount
  readonly left: MoneyAmount
  /** The part of `left` that his credit no longer covers: it was spent outside this project. */
  readonly usedElsewhere: MoneyAmount
}

type AdvanceLists = {
  readonly entries?: Rows<PartyEntry>
  readonly holds?: Rows<ProjectHold>
  readonly invoices?: Rows<InvoiceRecord>
  readonly payments?: Rows<Payment>
}

/** What a row of money handed over counts for: no more than the credit entry that took the money in. */
function receivedWith(row: ProjectHold, entries: Rows<PartyEntry>): MoneyAmount {
  const entry = byId(entries).get(row.entryId ?? '')
  return entry ? clamp(row.amount, 0, Math.abs(entry.amount)) : 0
}

export function advanceFigures(
  project: Pick<Project, 'id' | 'customerId' | 'contractValue'>,
  terms: ContractTerms | undefined,
  lists: AdvanceLists,
): AdvanceFigures {
  const advances = ofProject(lists.holds, project.id).filter(
    ({ party, kind }) => party === 'customer' && kind === 'advance',
  )
  const received = sumOf(advances, (row) => receivedWith(row, lists.entries))
  const recovered = received > 0 ? Math.min(received, creditSpentOn(project.id, lists)) : 0
  const left = received - recovered
  return {
    agreed: contractAdvance(terms, project),
    received,
    recovered,
    left,
    usedElsewhere: left > 0 ? Math.max(0, left - creditFor(lists, project.customerId)) : 0,
  }
}
