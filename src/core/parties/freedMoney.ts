/** Money that had become free on a customer's documents: what has taken it since, and whose it was. */
import { byId, groupBy, NO_ROWS, type Rows, summedBy } from '@/core/records/lists'
import { type Dated, oldestFirst, type RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { MoneyAmount } from '@/core/values/money'

/** On a sale that got cheaper or is gone, or for goods that came back. */
export type FreedMoney = Dated & Pick<InvoiceRecord, 'projectId'> & { readonly amount: MoneyAmount }

/** What of it has been spent since. Without either id of a taker, an old debt took it. */
export type SpentSince = {
  /** The document, or the entry that a payment became whose sale is gone. */
  readonly sourceId: RecordId
  /** The entry that took it off his account. */
  readonly entryId?: RecordId
  /** The sale that it pays by itself, or the return on which more was given back than its goods are worth. */
  readonly saleId?: RecordId
  readonly amount: MoneyAmount
}

export type Taking = Omit<SpentSince, 'sourceId'> & { readonly projectId?: RecordId }

type Left<Money> = Money & { amount: MoneyAmount }

/** What each taker had of which source: that of its own project first, and of those the oldest. */
export function takenFrom(sources: FreedMoney[], takings: readonly Taking[]): SpentSince[] {
  const left = sources.sort(oldestFirst).map((source) => ({ ...source }))
  const wanted = takings.map((taking) => ({ ...taking }))
  const ofSameProject = [...groupBy(wanted, ({ projectId }) => projectId)].flatMap(([id, own]) => {
    const ofProject = left.filter(({ projectId }) => projectId === id)
    return sharedOut(ofProject, own)
  })
  return [...ofSameProject, ...sharedOut(left, wanted)]
}

/** Each taking has what the sources still hold, and neither keeps what went over. */
function sharedOut(sources: readonly Left<FreedMoney>[], takings: readonly Left<Taking>[]): SpentSince[] {
  let at = 0
  return takings.flatMap((taking) => {
    const parts: SpentSince[] = []
    for (let source = sources[at]; source && taking.amount > 0; source = sources[at]) {
      const { entryId, saleId } = taking
      const amount = Math.min(taking.amount, source.amount)
      if (amount > 0) parts.push({ entryId, saleId, sourceId: source.id, amount })
      taking.amount -= amount
      source.amount -= amount
      if (source.amount === 0) at += 1
    }
    return parts
  })
}

export const spentByTaker = summedBy(
  (part: SpentSince) => takerId(part),
  ({ amount }) => amount,
)

/** What no entry tells of has an id of its own. */
export const takerId = ({ entryId, sourceId, saleId = '' }: Omit<SpentSince, 'amount'>): RecordId =>
  entryId ?? `${sourceId}-${saleId}`

/** What has left these documents. Below zero, it has come to them from others. */
export function movedFrom(documents: Rows<Pick<InvoiceRecord, 'id'>>, spent: Rows<SpentSince>): SpentSince[] {
  const known = byId(documents)
  return (spent ?? NO_ROWS).flatMap((part) => {
    const hasLeft = known.has(part.sourceId)
    if (hasLeft === known.has(part.saleId ?? '')) return NO_ROWS
    return hasLeft ? part : { ...part, amount: -part.amount }
  })
}
