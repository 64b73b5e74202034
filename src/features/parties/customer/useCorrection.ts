/*
 * Holds the fields of a form that either sets a customer's opening balance or corrects his
 * account, and writes the result through one of three functions. The kind is fixed by the caller;
 * for a correction, the chosen way decides between credit and adjustment.
 */
import { useState } from 'react'

import { addAdjustment, addCredit, setOpeningBalance } from '@/books/parties/entries'
import { newId, type RecordId } from '@/core/records/record'
import { isoDay } from '@/core/values/days'
import { type MoneyAmount, parseMoney, toDecimalString } from '@/core/values/money'
import { useTender } from '@/features/parties/useTender'
import { useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'

export type CorrectionKind = 'opening' | 'adjust'

/** It raises what he owes, lowers it, or is money of his that the business keeps for him. */
type Way = 'add' | 'sub' | 'held'

export function useCorrection(
  kind: CorrectionKind,
  customerId: RecordId,
  opening: MoneyAmount,
  onSaved: () => void,
) {
  const decimals = useSetting('decimals')
  // Made once for the life of the form, so saving again after a failure sends the same id.
  const [id] = useState(newId)
  // An opening balance of zero starts as a blank field.
  const [typed, setTyped] = useState(
    kind === 'opening' && opening !== 0 ? toDecimalString(opening, decimals) : '',
  )
  const [way, setWay] = useState<Way>('add')
  const [note, setNote] = useState('')
  const tender = useTender('in')
  const { isBusy, error, submit } = useSubmit()
  const amount = parseMoney(typed, decimals)

  const write = () => {
    const today = isoDay()
    const { method, bankAccountId } = tender
    if (kind === 'opening') return setOpeningBalance('customer', customerId, amount, today)
    // Held money is written below zero, like a reduction, but along with how it was paid.
    if (way === 'held')
      return addCredit('customer', customerId, -amount, today, note, method, bankAccountId, id)
    return addAdjustment('customer', customerId, way === 'add' ? amount : -amount, today, note, id)
  }

  const save = () =>
    submit(async () => {
      // A failed write throws before onSaved, so the form isn't reported as saved.
      await write()
      onSaved()
    })

  return {
    typed,
    setTyped,
    way,
    setWay,
    note,
    setNote,
    tender,
    /** No opening balance is an answer too; a correction of nothing is none. */
    isReady: kind === 'opening' || amount > 0,
    isBusy,
    error,
    save,
  }
}
