/*
 * Holds the state of the lease form and saves it. What shows is the opening texts with the typed
 * ones laid over them, and the lease to save is derived from that on each render. Edits go through
 * `change`, `pickUnit` or `moveStart`; `save` checks the result with `leaseProblem` before
 * anything is written. The returned object is what the form's fields take as their props.
 */
import { router } from 'expo-router'
import { useState } from 'react'

import { ensureDepositRail } from '@/books/rentals/deposits'
import { saveLease } from '@/books/rentals/leases'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type Lease, leaseProblem, type RentalUnit } from '@/core/rentals/leases'
import type { IsoDay } from '@/core/values/days'
import { useTender } from '@/features/parties/useTender'
import { useCapabilities } from '@/store/team/capabilities'
import { useCurrentDay } from '@/store/views/currentDay'
import { isAlike } from '@/store/views/likeness'
import { useLeases } from '@/store/views/rentals'
import { useSetting } from '@/store/views/settings'
import { useKeptTyping } from '@/ui/forms/useKeptForm'
import { useNewDay } from '@/ui/forms/useNewDay'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { goBack } from '@/ui/page/goBack'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { type LeaseTexts, leaseInputOf, movedTo, openingTexts, rentFor, type Tenant } from './leaseForm'

export type LeaseFormProps = {
  /** The one to change. */
  lease?: Lease
  /** Rent was billed on it, so its unit, start and tenant stay. */
  isBilled: boolean
  units: readonly RentalUnit[]
  presetUnit?: RecordId
  presetTenant?: Tenant
}

/** A lease as it is typed, and its saving. */
export function useLeaseForm({ lease, isBilled, units, presetUnit, presetTenant }: LeaseFormProps) {
  const decimals = useSetting('decimals')
  const leases = useLeases()
  const { manageSettings, seeReports } = useCapabilities()
  const today = useCurrentDay()
  // Built once, on the first render. A preset unit that is not among `units` leaves both the unit
  // and the rent unset.
  const [blank, setBlank] = useState<LeaseTexts>(() => {
    const texts = openingTexts(undefined, decimals, today)
    const unit = byId(units).get(presetUnit ?? '')
    const rent = rentFor(unit, texts.rent, undefined, decimals)
    return { ...texts, unitId: unit?.id, rent, tenant: presetTenant ?? texts.tenant }
  })
  // What is changed elsewhere while the form is open shows, and is saved as it stands by then.
  const opening = lease ? openingTexts(lease, decimals, today) : blank
  // Holds changed fields alone, so a field nobody touched goes on following `opening`.
  const [typed, setTyped] = useState<Partial<LeaseTexts>>({})
  const texts = { ...opening, ...typed }
  const isTyped = !isAlike(texts, opening, 2)
  // Merging into the latest state lets several calls in one event add up instead of overwriting
  // each other.
  const change = (fields: Partial<LeaseTexts>) => setTyped((before) => ({ ...before, ...fields }))
  useNewDay(() => {
    // A typed start lies over this one and is not moved. For a stored lease `blank` is not what
    // shows.
    setBlank({ ...blank, ...movedTo(today, blank) })
    // A usual term that he chose begins today, too.
    if (!lease && typed.endOn && !typed.startOn) change({ endOn: movedTo(today, texts).endOn })
  })
  // The key names the lease, or else the unit or tenant the form was opened with. While the texts
  // match the opening ones, undefined is handed over in place of the typing.
  const idOfNew = useKeptTyping(
    `lease ${lease?.id ?? presetUnit ?? presetTenant?.id}`,
    isTyped ? typed : undefined,
    change,
  )
  // A new lease has its id before it is saved, so the check, the saving and the page opened
  // afterwards all speak of the same one.
  const id = lease?.id ?? idOfNew
  const tender = useTender('in', texts, change, { without: 'card', asksDrawer: true })
  const leaveFreely = useLeaveQuestion(isTyped)
  const { isBusy, error, setError, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر حفظ العقد. حاول مجددًا.'),
  )

  const pickUnit = (unitId: RecordId) => {
    const unitOf = (each: RecordId | undefined) => byId(units).get(each ?? '')
    // The rent is compared with that of the unit still in `texts`, which is how a followed rent is
    // told from a typed one. Setting unit and rent in one change keeps them in step.
    change({ unitId, rent: rentFor(unitOf(unitId), texts.rent, unitOf(texts.unitId), decimals) })
  }

  const mayReceive = !lease && seeReports
  const input = leaseInputOf(texts, lease, decimals, today)

  const save = () => {
    // A problem is shown at once, without starting a submission.
    const problem = leaseProblem(input, leases, id)
    if (problem) return setError(problem)
    return submit(async () => {
      const { method, bankAccountId, drawerOf } = tender
      // Ends up as the deposit amount or something falsy, so a ticked box with no amount records
      // no receipt.
      const isReceived = mayReceive && texts.hasDeposit && input.deposit
      const depositReceived = isReceived ? { method, bankAccountId, drawerOf } : undefined
      // Awaited ahead of the lease, so if it throws, the lease is not saved either.
      if (depositReceived && manageSettings) await ensureDepositRail()
      await saveLease({ ...input, id, depositReceived })
      // Runs after the save has succeeded. A new lease's page replaces the form in the history, so
      // going back does not return to a form already saved.
      leaveFreely(() => (lease ? goBack() : router.replace({ pathname: '/lease/[id]', params: { id } })))
    })
  }

  return {
    lease,
    isBilled,
    units,
    today,
    texts,
    change,
    pickUnit,
    moveStart: (startOn: IsoDay) => change(movedTo(startOn, texts)),
    /** What would be saved now. */
    input,
    tender,
    mayReceive,
    isBusy,
    error,
    save,
  }
}

export type LeaseEditing = ReturnType<typeof useLeaseForm>
