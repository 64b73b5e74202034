/*
 * Fixes the Arabic label and hint of the settings Toggle; value, change handler and other props
 * come from the caller.
 */
import type { ComponentProps } from 'react'

import { Toggle } from '@/ui/settings/rows'

/** Whether a term renews itself. */
export function AutoBillToggle(props: Omit<ComponentProps<typeof Toggle>, 'label' | 'hint'>) {
  return (
    <Toggle
      label="الفوترة التلقائية عند التجديد"
      hint="تُصدر فاتورة الفترة التالية في يوم بدايتها، ويُمدّد الاشتراك بها."
      {...props}
    />
  )
}
