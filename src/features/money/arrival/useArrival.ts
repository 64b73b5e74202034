/*
 * Holds the state behind recording one arrival: amount, day, rate and landing place are typed or
 * chosen, and a proposal is worked out from them on each render. Confirming writes the settlement,
 * fills `done` and empties the amount for the next one. Editing by hand leads to the picking page
 * instead, and the hook then watches the pending list to learn whether the sum was saved there.
 */
import { router } from 'expo-router'
import { useState } from 'react'

import { saveCardSettlement, saveRailTerms } from '@/books/money/cardSettlements'
import { type ArrivalProposal, arrivalSentence, leftSentence, proposeArrival } from '@/core/money/arrival'
import { parseRate } from '@/core/money/feeRates'
import { CARD_RAIL, defaultLanding, landingOptions, type PaymentRail } from '@/core/money/rails'
import { newId, type RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { type MoneyAmount, parseMoney } from '@/core/values/money'
import { useCapabilities } from '@/store/team/capabilities'
import { useCurrentDay } from '@/store/views/currentDay'
import { useSettings } from '@/store/views/settings'
import { useRailMoney } from '@/store/views/takings'
import { useSubmit } from '@/ui/forms/useSubmit'

/**
 * The sentences are written at the time of saving, because the pending list they speak of changes
 * right after.
 */
export type ArrivalDone = {
  readonly id: RecordId
  readonly landed: MoneyAmount
  readonly sentence: string
  readonly left: string
}

/** What has landed, as it is typed, and the payments that it covers. */
export function useArrival(rail: PaymentRail) {
  const settings = useSettings()
  const { manageSettings } = useCapabilities()
  const money = useRailMoney(rail.id)
  const { decimals } = settings
  const currentDay = useCurrentDay()
  const [pickedDay, setDate] = useState<IsoDay>()
  // Without a picked day the date follows the current one, even if the page stays open past
  // midnight.
  const date = pickedDay ?? currentDay
  const [typed, setTyped] = useState('')
  const [typedRate, setTypedRate] = useState<string>()
  const [place, setPlace] = useState(() => defaultLanding(rail, settings).value)
  // Made before the save and replaced only after it succeeds, so a retry after a failure goes out
  // under the same id.
  const [id, setId] = useState(newId)
  const [done, setDone] = useState<ArrivalDone>()
  const [pickedFrom, setPickedFrom] = useState<readonly { readonly paymentId: RecordId }[]>()
  const { isBusy, error, submit } = useSubmit()

  const landings = landingOptions(rail, settings)
  // A place that is no longer offered falls back to the first option. With no options at all,
  // `save` ends without writing.
  const landing = landings.find(({ value }) => value === place) ?? landings[0]
  const landed = parseMoney(typed, decimals)
  const usual = money?.usual.rate ?? rail.defaultRate(settings)
  const newRate = typedRate === undefined ? null : parseRate(typedRate)
  // A typed rate that parses goes before the usual one.
  const proposal =
    money && landed > 0
      ? proposeArrival(money.pending, landed, newRate ?? usual, { decimals, rail, on: date })
      : undefined
  const today = money?.today

  // The sum that went along to the page where one picks was saved there: here it would count a second time.
  if (pickedFrom && money && money.pending !== pickedFrom) {
    // This runs during render, so `pickedFrom` is cleared in the same pass to keep it from
    // looping. The amount is emptied only if a payment that was pending on leaving has since gone
    // from the list.
    const waiting = new Set(money.pending.map(({ paymentId }) => paymentId))
    setPickedFrom(undefined)
    if (pickedFrom.some(({ paymentId }) => !waiting.has(paymentId))) setTyped('')
  }

  const save = ({ gross, fee, covered, ...rest }: ArrivalProposal) =>
    submit(async () => {
      if (!landing) return
      // Rate first, settlement second: if the second write fails, the new rate has been kept
      // already. Others may still use a different rate for this one arrival, but it isn't stored.
      if (newRate !== null && newRate !== usual && manageSettings) {
        await saveRailTerms(rail.id, { rate: newRate })
      }
      const { method, bankAccountId } = landing
      await saveCardSettlement({
        id,
        date,
        gross,
        fee,
        method,
        bankAccountId,
        paymentIds: covered.map(({ paymentId }) => paymentId),
        rail: rail.id === CARD_RAIL.id ? undefined : rail.id,
      })
      const saved = { ...rest, gross, fee, covered }
      setDone({
        id,
        landed,
        sentence: arrivalSentence(saved, { decimals, today, rail }),
        left: leftSentence(saved, decimals, rail),
      })
      setId(newId())
      setTyped('')
      setTypedRate(undefined)
    })

  // Passes on only what was really chosen or typed. The last covered payment is enough to tick the
  // same rows there, since that page ticks everything up to it.
  function edit(): void {
    const last = proposal && !proposal.blocking ? proposal.covered.at(-1)?.paymentId : undefined
    setPickedFrom(money?.pending)
    router.push({
      pathname: '/settle/pick',
      params: {
        ...(pickedDay && { date: pickedDay }),
        ...(last && { upto: last }),
        ...(landed > 0 && { landed: String(landed) }),
        ...(landing && { method: landing.method }),
        ...(landing?.bankAccountId && { bank: landing.bankAccountId }),
      },
    })
  }

  return {
    money,
    date,
    setDate,
    typed,
    setTyped,
    usual,
    typedRate,
    setTypedRate,
    remembersRate: manageSettings,
    landings,
    landing,
    setPlace,
    proposal,
    today,
    isBusy,
    error,
    confirm: () => (proposal && !proposal.blocking ? save(proposal) : undefined),
    edit,
    done,
    forgetDone: () => setDone(undefined),
  }
}
