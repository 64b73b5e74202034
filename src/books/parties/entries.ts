/** Writing straight onto a party's account. An amount of nothing is no error: nothing is written. */

import { takeOverGoods } from '@/books/frame/boughtGoods'
import { addUnseenDifferences } from '@/books/frame/foreignSettlements'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { runsAreOff } from '@/books/frame/runs'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { isHome } from '@/core/money/currencies'
import { bankFor } from '@/core/money/paymentMethods'
import type { BillKind } from '@/core/parties/billKind'
import type { FxResidue } from '@/core/parties/foreignPayables'
import {
  type ForeignFigures,
  formerAmounts,
  openingId,
  type PartyEntry,
  type PartyKind,
} from '@/core/parties/partyEntry'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'
import { refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchMerge, batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { entriesOf, entryDeletion } from './deleteEntry'

type NewEntry = Omit<PartyEntry, 'id'> & { readonly id?: RecordId }

/** A party has one opening balance at most: it is rewritten in place, and 0 puts it into the trash. */
export async function setOpeningBalance(
  party: PartyKind,
  partyId: RecordId,
  amount: MoneyAmount,
  date: IsoDay = isoDay(),
  note?: string,
  foreign?: ForeignFigures,
): Promise<void> {
  const opening = { party, partyId, amount, date, note, ...foreignFields(foreign) }
  await inTurn(async () => {
    const stored = amount ? undefined : openingOf(party, partyId)
    await together(await (stored ? entryDeletion(stored.id) : openingBalance(opening)))
  })
}

const openingOf = (party: PartyKind, partyId: RecordId) =>
  entriesOf(party, partyId).find(({ kind }) => kind === 'opening')

/** With a mark, it returns to what an earlier import had written. */
type OpeningBalance = Pick<PartyEntry, 'party' | 'partyId' | 'amount' | 'date' | 'note' | 'imported'> &
  Partial<ForeignFigures>

/** For an operation that has more to write. */
export async function openingBalance(opening: OpeningBalance): Promise<(writes: WriteBatch) => void> {
  requireUid()
  const { party, partyId, amount, date } = opening
  const stored = openingOf(party, partyId)
  if (!amount && !stored) return () => {}
  refuseIf(amountLimitProblem(amount))
  await assertPeriodOpen(date, stored?.date)
  return (writes) => {
    if (!amount && stored) return batchDelete(writes, 'entries', stored.id)
    const formerly = formerAmounts(stored, getData().entries, isoTime())
    const kept = { id: stored?.id, createdAt: stored?.createdAt, formerly }
    const id = putEntry(writes, { ...kept, ...opening, kind: 'opening' })
    // It is no longer what an import wrote, so taking that import back must leave it alone.
    if (stored?.imported && !opening.imported) batchMerge(writes, 'entries', id, { imported: undefined })
  }
}

export async function addAdjustment(
  party: PartyKind,
  partyId: RecordId,
  amount: MoneyAmount,
  date: IsoDay = isoDay(),
  note?: string,
  id?: RecordId,
): Promise<RecordId | undefined> {
  if (!amount) return undefined
  return addEntry({ id, party, partyId, kind: 'adjustment', amount, date, note })
}

type CreditMoney = Partial<Pick<PartyEntry, 'method' | 'bankAccountId' | 'drawerOf' | 'id'> & ForeignFigures>

/**
 * Money on account: below 0 a customer has paid it or a supplier was given it, above 0 a customer got it back or a supplier
 * gave it back.
 */
export async function addCredit(
  party: PartyKind,
  partyId: RecordId,
  amount: MoneyAmount,
  date: IsoDay = isoDay(),
  note?: string,
  { method = 'cash', bankAccountId, drawerOf, id = newId(), ...foreign }: CreditMoney = {},
): Promise<RecordId | undefined> {
  if (!amount) return undefined
  const direction = amount > 0 === (party === 'supplier') ? 'in' : 'out'
  const way = { method, bankAccountId: bankFor(method, bankAccountId, direction), drawerOf }
  // A customer's line then opens a receipt, on which money that was typed by mistake is deleted.
  const groupId = party === 'customer' ? id : undefined
  return addEntry({ id, groupId, party, partyId, kind: 'credit', amount, date, ...way, ...foreign, note })
}

/** Where payments and their bills have come from several phones. */
export function putUnseenDifferences(): Promise<void> {
  return inTurn(async () => {
    if (!runsAreOff()) await together(addUnseenDifferences)
  })
}

/** Those of several currencies, all or none. With a given id, asking twice adds them once. */
export async function addExchangeDifferences(
  supplierId: RecordId,
  pieces: readonly FxResidue[],
  date: IsoDay = isoDay(),
  note?: string,
  givenId: RecordId = newId(),
): Promise<void> {
  if (pieces.length === 0) return
  await inTurn(async () => {
    requireUid()
    for (const { amount } of pieces) refuseIf(amountLimitProblem(amount))
    await assertPeriodOpen(date)
    // What was shown as left over, the books themselves had to add.
    const wasMissing = await together((writes) => addUnseenDifferences(writes, [supplierId]))
    refuseIf(wasMissing ? 'سُجّل فرق الصرف تلقائيًا الآن. راجع ما بقي في الحساب.' : undefined)
    await together((writes) => {
      for (const piece of pieces) {
        const id = `${givenId}-${piece.currency}`
        putEntry(writes, { ...exchangeDifference(supplierId, piece, date, note), id })
      }
    })
  })
}

function exchangeDifference(
  partyId: RecordId,
  { amount, currency }: Pick<PartyEntry, 'amount' | 'currency'>,
  date: IsoDay,
  note: string | undefined,
): NewEntry {
  const foreign = isHome(currency) ? undefined : currency
  return { party: 'supplier', partyId, kind: 'fx', amount, date, currency: foreign, note }
}

type BillOptions = Pick<PartyEntry, 'hold'> & {
  readonly givenId?: RecordId
  /** As he answered for this bill. The next one starts from it. */
  readonly billKind?: BillKind
  /** Names the goods that it lists, where they were typed in before it. */
  readonly nameGoods?: (writes: WriteBatch, bill: PartyEntry) => void
}

/** A bill for goods to sell is no expense, and so has no category. */
export async function addSupplierBill(
  supplierId: RecordId,
  amount: MoneyAmount,
  date: IsoDay = isoDay(),
  note?: string,
  { stockPurchase, categoryId }: Pick<PartyEntry, 'stockPurchase' | 'categoryId'> = {},
  foreign?: ForeignFigures,
  { givenId, hold, billKind, nameGoods }: BillOptions = {},
): Promise<RecordId | undefined> {
  if (!isPositive(amount)) return undefined
  const bill: NewEntry = {
    id: givenId,
    party: 'supplier',
    partyId: supplierId,
    kind: 'bill',
    amount,
    date,
    ...foreignFields(foreign),
    ...(stockPurchase ? { stockPurchase } : { categoryId }),
    note,
    hold,
  }
  const isNews = billKind && storedRow('suppliers', supplierId)?.billKind !== billKind
  return addEntry(bill, (writes, id) => {
    if (nameGoods) nameGoods(writes, { ...bill, id })
    else if (stockPurchase) takeOverGoods(writes, { ...bill, id })
    if (isNews) batchMerge(writes, 'suppliers', supplierId, { billKind })
  })
}

function foreignFields(foreign: ForeignFigures | undefined): Partial<ForeignFigures> {
  return { currency: foreign?.currency, rate: foreign?.rate, amountForeign: foreign?.amountForeign }
}

function addEntry(
  entry: NewEntry,
  writeMore?: (writes: WriteBatch, id: RecordId) => void,
): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    refuseIf(amountLimitProblem(entry.amount))
    await assertPeriodOpen(entry.date)
    return together((writes) => {
      const id = putEntry(writes, entry)
      writeMore?.(writes, id)
      return id
    })
  })
}

/** For operations that have passed their checks. */
export function putEntry(writes: WriteBatch, entry: NewEntry): RecordId {
  const { id = entry.kind === 'opening' ? openingId(entry) : newId(), createdAt = isoTime(), note } = entry
  batchPut(writes, 'entries', withoutAbsent({ ...entry, id, note: cleanText(note), createdAt }))
  return id
}
