/** Whether a business is still finding its feet. */
import { useState } from 'react'

import { perRecord, type Rows } from '@/core/records/lists'
import { IMPORTED_PREFIX } from '@/core/records/marks'
import { DAY_MS } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import { type ViewBooks, viewHook } from '@/store/views/view'

const NEW_BUSINESS_DAYS = 14
const NEW_BUSINESS_MS = NEW_BUSINESS_DAYS * DAY_MS

type DatedRecord = { readonly date?: string; readonly createdAt?: string; readonly notes?: string }

function instantOf(text = ''): number {
  const at = Date.parse(text)
  return Number.isNaN(at) ? Number.POSITIVE_INFINITY : at
}

/**
 * An old debt that a newcomer types in makes his business no older; the sales he brings along from another program do.
 * Whoever brings ten thousand of them has them read once, and not again at each sale.
 */
const beganAt = perRecord(({ date, createdAt, notes }: DatedRecord) => {
  const writtenAt = instantOf(createdAt)
  const isDated = writtenAt === Number.POSITIVE_INFINITY || notes?.startsWith(IMPORTED_PREFIX)
  return isDated ? Math.min(instantOf(date), writtenAt) : writtenAt
})

/**
 * The earliest instant at which one of the records began, in milliseconds. One at or before `earlyEnough` ends the
 * search: a business with years of sales need not read them all to know that it is old.
 */
export function firstRecordAt(
  lists: readonly Rows<DatedRecord>[],
  earlyEnough = Number.NEGATIVE_INFINITY,
): number | undefined {
  let first: number | undefined
  for (const rows of lists) {
    for (const record of rows ?? []) {
      const at = beganAt(record)
      if (at <= earlyEnough) return at
      if (at < (first ?? Number.POSITIVE_INFINITY)) first = at
    }
  }
  return first
}

export function isNewBusiness(first: number | undefined, at: number): boolean {
  return first === undefined || at - first < NEW_BUSINESS_MS
}

/** Nothing while the books are loading. */
export function isNewBy({ invoices, purchases, expenses }: ViewBooks, at: number): boolean | undefined {
  if (!invoices || !purchases || !expenses) return undefined
  return isNewBusiness(firstRecordAt([invoices, purchases, expenses], at - NEW_BUSINESS_MS), at)
}

const useIsNew = viewHook(isNewBy)

/** When the calling screen first showed. */
export function useOpenedAt(): number {
  const [openedAt] = useState(now)
  return openedAt
}

export function useIsNewBusiness(): boolean | undefined {
  return useIsNew(useOpenedAt())
}
