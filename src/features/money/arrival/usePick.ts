/*
 * Holds the state for choosing by hand which card payments a sum covers. Ticks give a gross, the
 * gross and the usual rate give an expected amount, and `settlementDraft` checks it, or the typed
 * amount, against the selection. The opening values only seed the state, and a successful save
 * leaves the page.
 */
import { useState } from 'react'

import { saveCardSettlement } from '@/books/money/cardSettlements'
import { settlementDraft } from '@/core/money/arrival'
import { expectedLanded } from '@/core/money/feeRates'
import type { PendingRailItem } from '@/core/money/onTheWay'
import { defaultPayoutMethod, payoutMethods, pickBankAccount } from '@/core/money/paymentMethods'
import { CARD_RAIL } from '@/core/money/rails'
import { NO_ROWS, toggled } from '@/core/records/lists'
import { newId, type RecordId } from '@/core/records/record'
import { isIsoDay } from '@/core/values/days'
import { parseMoney, toDecimalString } from '@/core/values/money'
import { isPositive, sumOf } from '@/core/values/numbers'
import { useCurrentDay } from '@/store/views/currentDay'
import { useSettings } from '@/store/views/settings'
import { useOnTheWay } from '@/store/views/takings'
import { useSubmit } from '@/ui/forms/useSubmit'
import { goBack } from '@/ui/page/goBack'

/**
 * These are route parameters, so each is text and may be missing or unusable; the day, method and
 * amount are checked before use.
 */
export type PickOpening = {
  date?: string
  /** The last payment that begins ticked, with all before it. */
  upto?: string
  /** The amount received, in thousandths. */
  landed?: string
  method?: string
  bank?: string
}

/** The card operations that an amount covers, as they are ticked by hand. */
export function usePick(opening: PickOpening) {
  const settings = useSettings()
  const { decimals, paymentMethods, bankAccounts } = settings
  const money = useOnTheWay()
  const pending = money?.pending ?? NO_ROWS
  const rate = money?.usual.rate ?? CARD_RAIL.defaultRate(settings)

  // One id for the life of the page, so that a second try after a failed save keeps it.
  const [id] = useState(newId)
  const today = useCurrentDay()
  const [pickedDay, setDate] = useState(isIsoDay(opening.date) ? opening.date : undefined)
  const date = pickedDay ?? today
  const methods = payoutMethods(paymentMethods)
  const [method, setMethod] = useState(
    () => methods.find((each) => each.id === opening.method)?.id ?? defaultPayoutMethod(paymentMethods),
  )
  const [chosenBank, setChosenBank] = useState<RecordId | undefined>(opening.bank)
  // Undefined until the first tick by hand. Until then the ticks come from `opening.upto`, worked
  // out afresh on each render, so they appear even if the pending list loads later.
  const [own, setOwn] = useState<ReadonlySet<RecordId>>()
  // Undefined means that nobody has set an amount, and the expected one is used.
  const [typed, setTyped] = useState(() => {
    const landed = Number(opening.landed)
    return isPositive(landed) ? toDecimalString(landed, decimals) : undefined
  })
  const { isBusy, error, setError, submit } = useSubmit()

  const ticked = own ?? upTo(opening.upto, pending)
  // Filtering the pending list, not reading the set, leaves out ids that are no longer pending.
  const selected = pending.filter(({ paymentId }) => ticked.has(paymentId))
  const sum = sumOf(selected, ({ amount }) => amount)
  const expected = expectedLanded(sum, rate)
  // An emptied field is still typed text, so it is parsed and doesn't return to the expected
  // amount.
  const received = typed === undefined ? expected : parseMoney(typed, decimals)
  const check = settlementDraft(selected, received, rate)

  const commit = () => {
    if (check.blocking) return setError(check.problem ?? 'راجع الأرقام قبل الحفظ.')
    return submit(async () => {
      await saveCardSettlement({
        id,
        date,
        gross: check.gross,
        fee: check.fee,
        method,
        bankAccountId: pickBankAccount(method, chosenBank, bankAccounts),
        paymentIds: selected.map(({ paymentId }) => paymentId),
      })
      goBack()
    })
  }

  return {
    pending: money?.pending,
    date,
    setDate,
    methods,
    method,
    setMethod,
    chosenBank,
    setChosenBank,
    isTicked: (item: PendingRailItem) => ticked.has(item.paymentId),
    // Starts from the ticks in force, so the first press keeps the rows that were ticked on
    // opening.
    tick: ({ paymentId }: PendingRailItem) => setOwn(toggled(ticked, paymentId)),
    received: typed ?? (sum > 0 ? toDecimalString(expected, decimals) : ''),
    setReceived: setTyped,
    check,
    isBusy,
    error,
    commit,
  }
}

function upTo(last: string | undefined, pending: readonly PendingRailItem[]): ReadonlySet<RecordId> {
  // With payments a, b, c and `last` b, `at` is 1 and the slice takes a and b. An unknown or
  // missing id gives -1, so the slice is empty and nothing is ticked.
  const at = pending.findIndex(({ paymentId }) => paymentId === last)
  return new Set(pending.slice(0, at + 1).map(({ paymentId }) => paymentId))
}
