/*
 * Lays out the page of an open shift, with the form and the action both taken from one
 * useDrawerCount call so that they share its state.
 */
import type { Shift } from '@/core/money/shift'
import { ShiftPage } from './ShiftPage'
import { useDrawerCount } from './useDrawerCount'

export function ClosingPage({ shift, recent }: { shift: Shift; recent: readonly Shift[] }) {
  const { form, action } = useDrawerCount(shift)
  return (
    <ShiftPage subtitle="الدرج مفتوح باسمك" recent={recent} action={action}>
      {form}
    </ShiftPage>
  )
}
