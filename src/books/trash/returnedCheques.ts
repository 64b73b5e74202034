/**
 * Cheques that one phone cleared while another had them returned or cancelled. What reached the server last holds: a cheque that
 * came back takes its money along.
 */
import { pinBusiness } from '@/books/frame/turns'
import type { Books } from '@/core/books'
import type { Cheque } from '@/core/money/cheques'
import type { MoneyRecordRef } from '@/core/parties/vouchers'
import { byId, NO_ROWS } from '@/core/records/lists'
import { LedgerRefusal } from '@/core/values/refusal'
import { isServerFresh } from '@/store/live/freshness'
import { getData } from '@/store/state/snapshot'
import { userDoc } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'
import { voidMoneyRecord } from './voidMoneyRecord'

type Returned = Pick<Cheque, 'id' | 'status'> & { readonly money: MoneyRecordRef }

export function returnedYetPaid(books: Books): readonly Returned[] {
  return (books.cheques ?? NO_ROWS).flatMap(({ id, status, paymentId }) => {
    const money = status !== 'cleared' && paymentId ? moneyNamed(paymentId, books) : undefined
    return money ? { id, status, money } : NO_ROWS
  })
}

function moneyNamed(id: string, { payments, entries, expenses }: Books): MoneyRecordRef | undefined {
  if (byId(expenses).has(id)) return { kind: 'expense', expenseId: id }
  const groupId = (byId(payments).get(id) ?? byId(entries).get(id))?.groupId
  return groupId ? { kind: 'group', groupId } : undefined
}

export async function takeBackReturned(): Promise<void> {
  if (!isServerFresh(['payments', 'entries', 'expenses', 'cheques'])) return
  const assertSameBusiness = pinBusiness()
  for (const { id, status, money } of returnedYetPaid(getData())) {
    const stays = await voidMoneyRecord(money).then(() => false, isRefusal)
    assertSameBusiness()
    // Without its money it is pending again. Money that has to stay, as in a closed period, has cleared it.
    await mergeDoc(userDoc('cheques', id), { status: stays ? 'cleared' : status })
  }
}

function isRefusal(error: unknown): true {
  if (error instanceof LedgerRefusal) return true
  throw error
}
