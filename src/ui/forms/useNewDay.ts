/** A form that is left open past midnight: it goes on as one of the new day, unless it was given another. */
import { useEffect, useEffectEvent, useRef, useState } from 'react'

import { type IsoDay, isIsoDay, isoDay } from '@/core/values/days'
import { useCurrentDay } from '@/store/views/currentDay'

/** Calls `move` when another day begins while the form is open. */
export function useNewDay(move: (before: IsoDay, today: IsoDay) => void): void {
  const today = useCurrentDay()
  const shown = useRef(today)
  const moveNow = useEffectEvent(move)
  useEffect(() => {
    const before = shown.current
    shown.current = today
    if (before !== today) moveNow(before, today)
  }, [today])
}

/** What an open form is compared with. That it has moved to today by itself is nothing that he typed. */
export function openingBeside<Form extends { readonly date: IsoDay }>(form: Form, opening: Form): Form {
  return form.date === isoDay() ? { ...opening, date: form.date } : opening
}

/**
 * A form whose fields are replaced as they are typed, beside the one with which it opened. On a new day both take over
 * the days with which it would `open` now. One that he chose stays, and a stored record opens with its own.
 */
export function useOpenForm<Form extends object>(open: () => Form) {
  const [opening, setOpening] = useState(open)
  const [form, setForm] = useState(opening)
  useNewDay(() => {
    const days = proposedDays(form, opening, open())
    setOpening((before) => ({ ...before, ...days }))
    setForm((before) => ({ ...before, ...days }))
  })
  return { opening, form, setForm }
}

function proposedDays<Form extends object>(form: Form, opening: Form, now: Form): Partial<Form> {
  const names = (Object.keys(now) as (keyof Form)[]).filter(
    (name) => isIsoDay(now[name]) && isIsoDay(opening[name]) && form[name] === opening[name],
  )
  return Object.fromEntries(names.map((name) => [name, now[name]])) as Partial<Form>
}
