/*
 * Builds the starting state of a return once, from what the address names and what the books hold
 * at that moment. The hook waits for the tables, then openingOf reads them and newReturn shapes
 * the form; later changes in the books don't rebuild it.
 */
import { useState } from 'react'

import { hasModule } from '@/core/trade/modules'
import { isoDay } from '@/core/values/days'
import { storedRow, useData } from '@/store/state/snapshot'
import { productNow } from '@/store/views/kept/products'
import { settingsNow } from '@/store/views/settings'
import { newReturn, type ReturnForm, type ReturnStart } from './returnForm'
import { hasNumberedStock, shelfNow } from './useReturnLines'

const OFFERED = [
  'suppliers',
  'catalog',
  'batches',
  'stockMoves',
  'serialUnits',
  'invoices',
  'purchases',
  'purchaseReturns',
] as const

/** The form as the page opens with it. Absent while what it offers is loading. */
export function useOpeningReturn(start: ReturnStart): ReturnForm | undefined {
  const canOpen = useData((books) => Boolean(books.settings) && OFFERED.every((name) => books[name]))
  const [form, setForm] = useState<ReturnForm>()
  // Set while rendering, so React renders again at once; the check for a form stops that from
  // looping and keeps the form's id stable.
  if (canOpen && !form) setForm(openingOf(start))
  return form
}

function openingOf(start: ReturnStart): ReturnForm {
  const settings = settingsNow()
  const today = isoDay()
  const stored = start.supplierId ? storedRow('suppliers', start.supplierId) : undefined
  const supplier = stored && { id: stored.id, name: stored.name }
  const product = start.productId ? productNow(start.productId) : undefined
  // Without a product there is no shelf, and the form starts with a blank line.
  return newReturn(start, {
    today,
    decimals: settings.decimals,
    supplier,
    shelf: product && shelfNow(product, { supplier, date: today }),
    hasDevices: Boolean(product && hasModule(settings, 'serials') && hasNumberedStock(product)),
  })
}
