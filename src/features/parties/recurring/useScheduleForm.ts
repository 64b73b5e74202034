/*
 * Holds the state of the schedule form and everything the sheet derives from it. The form is
 * opened once, then altered through updates that build on the latest state, whether they come from
 * typing, from picked products or from a change in the store. On each render the form is turned
 * into the input that would be saved, and the total, the notice about today and the save itself
 * all use that one input. The picker for products is kept beside the form, tied to a line by its
 * key.
 */
import { useEffect, useState } from 'react'

import { saveRecurring } from '@/books/sales/recurringInvoices'
import type { Product } from '@/core/catalogue/product'
import type { CustomerRecord } from '@/core/parties/parties'
import { priceLines, type RecurringInvoice, recurringProblem, runOnceSaved } from '@/core/sales/recurring'
import { dropWalkedBlank, landPicks, type ProductPick } from '@/features/catalogue/picker/picks'
import { usePickFocus } from '@/features/catalogue/picker/usePickFocus'
import { focusAfterPick, pickedLines } from '@/features/sales/editor/addingLines'
import { blankLine, type EditLine } from '@/features/sales/editor/editLine'
import { recounted } from '@/features/sales/editor/formLines'
import { getData, subscribeData } from '@/store/state/snapshot'
import { getCapabilities } from '@/store/team/capabilities'
import { useCurrentDay } from '@/store/views/currentDay'
import { isAlike } from '@/store/views/likeness'
import { useCustomerPricing, useRunTotal } from '@/store/views/prices'
import { usePeriodLock, useSetting } from '@/store/views/settings'
import { useKeptForm } from '@/ui/forms/useKeptForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { firstRunOf, openSchedule, type ScheduleForm, scheduleInput } from './scheduleForm'

/** `reached`: the walk of the "next" key opened it. */
type OpenPicker = { readonly key: string; readonly reached: boolean }

export function useScheduleForm(
  customer: CustomerRecord,
  existing: RecurringInvoice | undefined,
  onSaved: () => void,
) {
  const decimals = useSetting('decimals')
  const wholesalePrices = useSetting('wholesalePrices')
  const defaultTaxRate = useSetting('defaultTaxRate')
  const today = useCurrentDay()
  const pricing = useCustomerPricing(customer)
  const priceOf = (product: Product) => pricing.priceOf(product).price
  // Runs on the first render only. Later changes of settings or day don't replace what is being
  // typed, and `opening` stays the measure of whether anything was typed.
  const [opening] = useState(() =>
    openSchedule(existing && asBilledNow(existing), decimals, today, defaultTaxRate),
  )
  const [form, setForm] = useState(opening)
  const [picker, setPicker] = useState<OpenPicker>()
  const focus = usePickFocus(picker?.key)
  const { isBusy, error, setError, submit } = useSubmit()
  const [submitted, setSubmitted] = useState<ScheduleForm>()

  /** Since it was saved, prices may have changed. */
  function asBilledNow(row: RecurringInvoice): RecurringInvoice {
    // Prices are matched to lines by place, so both lists must keep the same order.
    const billed = priceLines(row, getData(), { decimals, wholesalePrices })
    return { ...row, lines: row.lines.map((line, place) => ({ ...line, ...billed[place] })) }
  }

  // Builds on the form before it, so several changes in one go don't overwrite each other. Lines
  // are recounted too, in case a change brings back text typed under an older unit.
  const change = (fields: Partial<ScheduleForm>) => setForm((before) => recounted({ ...before, ...fields }))
  // The key keeps drafts apart by customer and by schedule; for a new schedule its last part reads
  // "undefined".
  const idOfNew = useKeptForm(`recurring invoice ${customer.id} ${existing?.id}`, form, opening, change)
  // Another tab or phone may begin to count its goods in another unit while it is open.
  useEffect(() => subscribeData(() => setForm((before) => recounted(before))), [])
  const changeLines = (changed: (lines: readonly EditLine[]) => readonly EditLine[]) =>
    setForm((before) => ({ ...before, lines: changed(before.lines) }))

  const typed = scheduleInput(form, existing, decimals, today)
  const totalOf = useRunTotal()
  // A new schedule passes both tests, as it has nothing stored. A paused one, or one already due
  // today, gets no notice.
  const isNews = existing?.active !== false && existing?.nextRunOn !== today
  const isClosed = usePeriodLock(today) !== undefined
  const billsToday = isNews && !isClosed && runOnceSaved(typed, existing, today) === today

  const save = () =>
    submit(async () => {
      // Remembers which form object was sent. Each edit makes a new object, so comparing the two
      // below is enough to hide an outdated refusal.
      setSubmitted(form)
      const { id: customerId, name: customerName, phone: customerPhone } = customer
      const input = {
        ...typed,
        id: existing?.id ?? idOfNew,
        customerId,
        customerName,
        customerPhone,
      }
      const problem = recurringProblem(input)
      // Leaves before anything is written, and without `onSaved`, so the sheet stays open with its
      // refusal.
      if (problem) return setError(problem)
      // `opened` is the schedule as it was handed in, not the copy with today's prices. `onSaved`
      // waits until the write has succeeded.
      await saveRecurring({ ...input, opened: existing })
      onSaved()
    })

  return {
    form,
    isTyped: !isAlike(form, opening, 3),
    change,
    firstRun: firstRunOf(form, existing, today),
    billsToday,
    total: totalOf?.({ ...typed, customerId: customer.id }),
    picker,
    openPicker: (key: string, reached: boolean) => setPicker({ key, reached }),
    focus,
    priceOf,
    // Lines are found by key rather than by place, since others may be added or removed meanwhile.
    changeLine: (key: string, fields: Partial<EditLine>) =>
      changeLines((lines) => lines.map((line) => (line.key === key ? { ...line, ...fields } : line))),
    addLine(reached: boolean) {
      // Made outside the update because its key is needed twice: for the list and for the picker
      // that opens on it.
      const line = blankLine()
      changeLines((lines) => [...lines, line])
      if (reached) setPicker({ key: line.key, reached })
    },
    // The form keeps at least one line. Removing the last one puts a blank in its place, with a
    // new key.
    removeLine: (key: string) =>
      changeLines((lines) => (lines.length > 1 ? lines.filter((line) => line.key !== key) : [blankLine()])),
    land(key: string, picks: readonly ProductPick[]) {
      // Picks are priced for this customer through `priceOf`, not at the plain list price.
      const picked = pickedLines(picks, key, { decimals, listPrice: priceOf, sellsDevices: false })
      changeLines((lines) => landPicks(lines, key, picked))
      // Where the focus goes depends on whether the member may change prices, as those without
      // that right have no price field to land on.
      focus.after(focusAfterPick(picked, getCapabilities().changePrices))
      setPicker(undefined)
    },
    leavePicker({ key, reached }: OpenPicker) {
      // Only a line that the "next" key walked into is cleared away when nothing was picked. A
      // picker opened by hand leaves the lines as they are.
      if (reached) changeLines((lines) => dropWalkedBlank(lines, key, blankLine()))
      setPicker(undefined)
    },
    isBusy,
    // A refusal speaks of the form as it stood. It goes as soon as the user mends something.
    error: submitted === form ? error : undefined,
    save,
  }
}

/**
 * Taken from the hook itself, so whatever it returns reaches the components that receive it
 * without a second list to keep in step.
 */
export type ScheduleEditing = ReturnType<typeof useScheduleForm>
