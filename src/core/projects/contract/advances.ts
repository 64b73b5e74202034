/**
 * The advance that a client pays ahead of the work. It is kept as credit on his account
 * and taken back whenever a sale of the project is paid from that credit.
 */

import { entriesByCustomer, type PartyEntry } from '@/core/parties/partyEntry'
import { creditFor, spentByCustomer } from '@/core/parties/remaining'
import { creditPaidOn, creditSpentOn } from '@/core/projects/creditSpent'
import { ofProject, type Project } from '@/core/projects/project'
import { byId, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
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
  /** What of it has never paid a sale. `left` has also what came back from one. */
  readonly unspent: MoneyAmount
  /** The part of `left` that his credit no longer covers. */
  readonly missing: MoneyAmount
  /** What of that has surely paid sales outside this project. */
  readonly usedElsewhere: MoneyAmount
}

const NOTHING_RECEIVED = { received: 0, recovered: 0, left: 0, unspent: 0, missing: 0, usedElsewhere: 0 }

type AdvanceLists = {
  readonly entries?: Rows<PartyEntry>
  readonly holds?: Rows<ProjectHold>
  readonly invoices?: Rows<InvoiceRecord>
  readonly payments?: Rows<Payment>
}

type AdvancedProject = Pick<Project, 'id' | 'customerId' | 'contractValue'>

/** A row counts for no more than the credit entry that took the money in. */
function receivedFor({ id, customerId }: AdvancedProject, { holds, entries }: AdvanceLists): MoneyAmount {
  return sumOf(ofProject(holds, id), ({ party, kind, amount, entryId = '' }) => {
    const entry = party === 'customer' && kind === 'advance' ? byId(entries).get(entryId) : undefined
    // The project may have been given to another client since.
    return entry?.partyId === customerId ? clamp(amount, 0, Math.abs(entry.amount)) : 0
  })
}

export function advanceFigures(
  project: AdvancedProject,
  terms: ContractTerms | undefined,
  lists: AdvanceLists,
): AdvanceFigures {
  const agreed = contractAdvance(terms, project)
  const received = receivedFor(project, lists)
  if (received === 0) return { agreed, ...NOTHING_RECEIVED }

  const { id, customerId } = project
  const credit = creditFor(lists, customerId)
  const spent = creditSpentOn(id, lists)
  const freed = freedMoneySpentOn(project, lists)
  // Whether the money that had become free was the advance, his credit tells.
  const least = clamp(spent - freed.asCredit, 0, received)
  const most = Math.min(spent + freed.byItself, received)
  const recovered = clamp(received - credit, least, most)
  const left = received - recovered
  const missing = Math.max(0, left - credit)
  return {
    agreed,
    received,
    recovered,
    left,
    unspent: received - clamp(creditPaidOn(id, lists) - freed.asCredit, 0, received),
    missing,
    usedElsewhere: Math.max(0, missing - takenOtherwise(customerId, lists)),
  }
}

/** What sales of the project took of money that had become free on others, when they were written or by themselves. */
function freedMoneySpentOn({ id, customerId }: AdvancedProject, lists: AdvanceLists) {
  const entries = byId(ofProject(lists.entries, id))
  const documents = byId(ofProject(lists.invoices, id))
  const spent = spentByCustomer(lists, customerId)
  return {
    asCredit: sumOf(spent, ({ entryId = '', amount }) => (entries.has(entryId) ? amount : 0)),
    byItself: sumOf(spent, ({ saleId = '', amount }) =>
      documents.get(saleId)?.type === 'sale' ? amount : 0,
    ),
  }
}

/** What has lowered his credit and paid no sale: money given back, a cheque that bounced, an old debt. */
function takenOtherwise(customerId: RecordId, { entries }: AdvanceLists): MoneyAmount {
  return sumOf(entriesByCustomer(entries).get(customerId), ({ amount, batchId }) =>
    batchId ? 0 : Math.max(0, amount),
  )
}
