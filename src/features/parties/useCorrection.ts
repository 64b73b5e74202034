import { useState } from 'react'

import { addAdjustment, addCredit, setOpeningBalance } from '@/books/parties/entries'
import type { ForeignPayable } from '@/core/parties/foreignPayables'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { blankAmount, filledAmount, typedAmountOf } from '@/core/parties/typedAmount'
import { isoDay } from '@/core/values/days'
import { changedElsewhere } from '@/core/values/refusal'
import { USUAL_TENDER, useTender } from '@/features/parties/useTender'
import { usePeriodLock, useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { refusalText } from '@/ui/notices/refusals'
import { useTypedAmount } from './useTypedAmount'

/** "refund" is an adjustment that begins as money which a supplier gives back. */
export type CorrectionKind = 'opening' | 'adjust' | 'refund'

export type AccountRef = Pick<PartyEntry, 'party' | 'partyId'>

/** What a supplier was paid ahead in one currency: `owed` is below zero. */
export type PaidAhead = Pick<ForeignPayable, 'currency' | 'owed'>

/**
 * It raises what is owed, or lowers it, or is money that comes in: a customer's that the business keeps for him, or what a
 * supplier gives back.
 */
type Way = 'add' | 'sub' | 'held' | 'refund'

export const takesMoney = (way: Way): boolean => way === 'held' || way === 'refund'

export function useCorrection(
  kind: CorrectionKind,
  { party, partyId }: AccountRef,
  opening: PartyEntry | undefined,
  onSaved: () => void,
  paidAhead?: PaidAhead,
) {
  const decimals = useSetting('decimals')
  const [opened] = useState(opening)
  // Whoever gives money back mostly gives all that he was paid ahead, and in that currency.
  const usualAmount = (way: Way) =>
    way === 'refund' && paidAhead
      ? filledAmount(-paidAhead.owed, paidAhead.currency, decimals)
      : blankAmount()
  const wayAtFirst = (kind === 'refund' ? kind : 'add') as Way
  const { fields, type, isTyped, id } = useTypedFields(
    () => ({
      amount: kind === 'opening' && opening ? typedAmountOf(opening, decimals) : usualAmount(wayAtFirst),
      way: wayAtFirst,
      note: '',
      ...USUAL_TENDER,
    }),
    // What was typed over an opening balance that has changed since is done with.
    `account ${kind} ${party} ${partyId} ${kind === 'opening' ? opened?.amount : ''}`,
  )
  const { way, note } = fields
  const money = useTypedAmount(fields.amount, (typed) => type({ amount: typed }))
  const movesMoney = takesMoney(way)
  // Card takings wait for the bank's payout, which brings no money of a supplier's.
  const without = party === 'supplier' ? 'card' : undefined
  const tender = useTender('in', fields, type, { asksDrawer: movesMoney, without })
  const locked = usePeriodLock(isoDay(), kind === 'opening' ? opened?.date : undefined)
  const { isBusy, error, submit } = useSubmit(refusalText, locked)
  const { amount, foreign } = money

  const write = () => {
    const today = isoDay()
    const { method, bankAccountId, drawerOf } = tender
    if (kind === 'opening') return setOpeningBalance(party, partyId, amount, today, undefined, foreign)
    if (movesMoney) {
      const received = party === 'supplier' ? amount : -amount
      const details = { method, bankAccountId, drawerOf, id, ...foreign }
      return addCredit(party, partyId, received, today, note, details)
    }
    return addAdjustment(party, partyId, way === 'add' ? amount : -amount, today, note, id)
  }

  const save = () =>
    submit(async () => {
      if (!money.passes()) return
      // There is one for each account, and another device may have written it meanwhile.
      if (kind === 'opening' && opening?.amount !== opened?.amount) throw changedElsewhere()
      // What nobody changed keeps its day.
      if (kind !== 'opening' || isTyped) await write()
      onSaved()
    })

  return {
    money,
    way,
    setWay(chosen: Way) {
      // What is corrected is corrected in dinars.
      const startsAnew = !money.typed || (money.isForeign && chosen !== 'refund')
      type({ way: chosen, ...(startsAnew && { amount: usualAmount(chosen) }) })
    },
    movesMoney,
    note,
    setNote: (text: string) => type({ note: text }),
    tender,
    isTyped,
    /** No opening balance is an answer too; a correction of nothing is none. */
    isReady: kind === 'opening' || money.isTyped,
    isBusy,
    error,
    save,
  }
}
