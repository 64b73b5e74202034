import { useState } from 'react'

import { addAdjustment, addCredit, setOpeningBalance } from '@/books/parties/entries'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { blankAmount, typedAmountOf } from '@/core/parties/typedAmount'
import { isoDay } from '@/core/values/days'
import { changedElsewhere } from '@/core/values/refusal'
import { USUAL_TENDER, useTender } from '@/features/parties/useTender'
import { usePeriodLock, useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { refusalText } from '@/ui/notices/refusals'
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
  const decimals = useSetting('decimals')
  const [opened] = useState(opening)
  const { fields, type, isTyped, id } = useTypedFields(
    () => ({
      amount: kind === 'opening' && opening ? typedAmountOf(opening, decimals) : blankAmount(),
      way: 'add' as Way,
      note: '',
      ...USUAL_TENDER,
    }),
    // What was typed over an opening balance that has changed since is done with.
    `account ${kind} ${party} ${partyId} ${kind === 'opening' ? opened?.amount : ''}`,
  )
  const { way, note } = fields
  const money = useTypedAmount(fields.amount, (typed) => type({ amount: typed }))
  const tender = useTender('in', fields, type, { asksDrawer: way === 'held' })
  const locked = usePeriodLock(isoDay(), kind === 'opening' ? opened?.date : undefined)
  const { isBusy, error, submit } = useSubmit(refusalText, locked)
  const { amount, foreign } = money

  const write = () => {
    const today = isoDay()
    const { method, bankAccountId, drawerOf } = tender
    if (kind === 'opening') return setOpeningBalance(party, partyId, amount, today, undefined, foreign)
    if (way === 'held')
      return addCredit(party, partyId, -amount, today, note, { method, bankAccountId, drawerOf, id })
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
    setWay: (chosen: Way) => type({ way: chosen }),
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
