import { useState } from 'react'

import { addAdjustment, addCredit, setOpeningBalance } from '@/books/parties/entries'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { newId } from '@/core/records/record'
import { isoDay } from '@/core/values/days'
import { changedElsewhere } from '@/core/values/refusal'
import { useTender } from '@/features/parties/useTender'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedAmount } from './useTypedAmount'

export type CorrectionKind = 'opening' | 'adjust'

export type AccountRef = Pick<PartyEntry, 'party' | 'partyId'>

/** It raises what is owed, lowers it, or is money of a customer that the business keeps for him. */
type Way = 'add' | 'sub' | 'held'

export function useCorrection(
  kind: CorrectionKind,
  { party, partyId }: AccountRef,
  opening: PartyEntry | undefined,
  onSaved: () => void,
) {
  const [id] = useState(newId)
  const [opened] = useState(opening)
  const money = useTypedAmount({ from: kind === 'opening' ? opening : undefined })
  const [way, setWay] = useState<Way>('add')
  const [note, setNote] = useState('')
  const tender = useTender('in')
  const { isBusy, error, submit } = useSubmit()
  const { amount, foreign } = money

  const write = () => {
    const today = isoDay()
    const { method, bankAccountId } = tender
    if (kind === 'opening') return setOpeningBalance(party, partyId, amount, today, undefined, foreign)
    if (way === 'held') return addCredit(party, partyId, -amount, today, note, method, bankAccountId, id)
    return addAdjustment(party, partyId, way === 'add' ? amount : -amount, today, note, id)
  }

  const save = () =>
    submit(async () => {
      if (!money.passes()) return
      // There is one for each account, and another device may have written it meanwhile.
      if (kind === 'opening' && opening?.amount !== opened?.amount) throw changedElsewhere()
      await write()
      onSaved()
    })

  return {
    money,
    way,
    setWay,
    note,
    setNote,
    tender,
    /** No opening balance is an answer too; a correction of nothing is none. */
    isReady: kind === 'opening' || money.isTyped,
    isBusy,
    error,
    save,
  }
}
