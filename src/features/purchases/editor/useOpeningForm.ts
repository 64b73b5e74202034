import { useState } from 'react'

import { deliveryOf } from '@/books/purchases/delivery'
import type { Purchase } from '@/core/purchases/purchase'
import { isoDay } from '@/core/values/days'
import { storedRow, useData, useRecord } from '@/store/state/snapshot'
import { settingsNow } from '@/store/views/settings'
import { withSupplier } from './addingLines'
import { formOf, newForm, type PurchaseForm, withDaysNow } from './purchaseForm'
import { currencyStored, productStored } from './useLineEditing'

/** The parameters of the editor's address. With `id` it changes that purchase, and the others are not read. */
export type PurchaseAddress = {
  readonly id?: string
  readonly supplierId?: string
  readonly supplierRef?: string
  /** A new bill that was begun on another page. */
  readonly begun?: string
}

/** The form as the editor opens with it. Absent while it loads, null when there is no such purchase. */
export function useOpeningForm(address: PurchaseAddress): PurchaseForm | null | undefined {
  const { id, supplierId } = address
  // A link may open the editor before the books. A blank form under the id of a stored purchase would replace it.
  const stored = useRecord('purchases', id)
  const canOpen = useData((books) => {
    const { settings, siteIssues, serialUnits, batches, suppliers, purchases, entries } = books
    if (id) return Boolean(settings && siteIssues && serialUnits && batches)
    return Boolean(settings && (!supplierId || (suppliers && purchases && entries)))
  })
  const [form, setForm] = useState<PurchaseForm>()
  if (canOpen && !form && (!id || stored)) setForm(stored ? savedForm(stored) : blankForm(address))
  return form ?? (canOpen && stored === null ? null : undefined)
}

function blankForm({ supplierId = '', supplierRef = '' }: PurchaseAddress): PurchaseForm {
  const form = { ...newForm(isoDay(), settingsNow()), supplierRef }
  const supplier = storedRow('suppliers', supplierId)
  if (!supplier) return form
  const { id, name } = supplier
  return withSupplier(form, { id, name }, currencyStored, productStored)
}

function savedForm(stored: Purchase): PurchaseForm {
  const form = withDaysNow(formOf(stored, settingsNow(), deliveryOf(stored)))
  const { supplier } = form
  if (!supplier || supplier.name) return form
  // Not every purchase was stored with the name.
  const name = storedRow('suppliers', supplier.id)?.name ?? 'مورّد محذوف'
  return { ...form, supplier: { ...supplier, name } }
}
