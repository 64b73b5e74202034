import { useState } from 'react'

import { deliveryOf } from '@/books/purchases/delivery'
import type { Purchase } from '@/core/purchases/purchase'
import type { RecordId } from '@/core/records/record'
import { isoDay } from '@/core/values/days'
import { storedRow, useData, useRecord } from '@/store/state/snapshot'
import { settingsNow } from '@/store/views/settings'
import { formOf, newForm, type PurchaseForm } from './purchaseForm'

/** The form as the editor opens with it. Absent while it loads, null when there is no such purchase. */
export function useOpeningForm(id: RecordId | undefined): PurchaseForm | null | undefined {
  // A link may open the editor before the books. A blank form under the id of a stored purchase would replace it.
  const stored = useRecord('purchases', id)
  const canOpen = useData(({ settings, siteIssues, serialUnits }) =>
    Boolean(settings && (!id || (siteIssues && serialUnits))),
  )
  const [form, setForm] = useState<PurchaseForm>()
  if (canOpen && !form && (!id || stored)) setForm(stored ? savedForm(stored) : blankForm())
  return form ?? (canOpen && stored === null ? null : undefined)
}

const blankForm = () => newForm(isoDay(), settingsNow())

function savedForm(stored: Purchase): PurchaseForm {
  const form = formOf(stored, settingsNow(), deliveryOf(stored))
  const { supplier } = form
  if (!supplier || supplier.name) return form
  // Not every purchase was stored with the name.
  const name = storedRow('suppliers', supplier.id)?.name ?? 'مورّد محذوف'
  return { ...form, supplier: { ...supplier, name } }
}
