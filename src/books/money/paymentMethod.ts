/** A payment method that the app itself keeps among those of the settings, as for a custody or a delivery app. */

import { afterwards } from '@/books/frame/followUps'
import { recordSettingsAudit } from '@/books/frame/settings'
import { DEFAULT_PAYMENT_METHODS, type PaymentMethodEntry } from '@/core/money/paymentMethods'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { batchMergeAt } from '@/store/writes/batch'
import { addToList, takeFromList } from '@/store/writes/fieldValues'
import { settingsDoc } from '@/store/writes/paths'

const storedMethods = () => getData().settings?.paymentMethods ?? DEFAULT_PAYMENT_METHODS

/** Touches this one entry of the list: two phones may each be adding one. */
export function putPaymentMethod(writes: WriteBatch, method: PaymentMethodEntry): void {
  const methods = storedMethods()
  const listed = methods.filter(({ id }) => id === method.id)
  const outdated = listed.filter((entry) => !isEqual(entry, method))
  if (listed.length > 0 && outdated.length === 0) return

  if (outdated.length > 0) change(writes, takeFromList(...outdated))
  // A business that has changed none stores none, and a stored list stands alone.
  change(writes, addToList(...(isEqual(methods, DEFAULT_PAYMENT_METHODS) ? methods : NO_ROWS), method))
  auditMethods(writes)
}

export function removePaymentMethod(writes: WriteBatch, methodId: RecordId): void {
  const listed = storedMethods().filter(({ id }) => id === methodId)
  if (listed.length === 0) return
  change(writes, takeFromList(...listed))
  auditMethods(writes)
}

function change(writes: WriteBatch, paymentMethods: object): void {
  batchMergeAt(writes, settingsDoc(), { paymentMethods, key: 'app' })
}

function auditMethods(writes: WriteBatch): void {
  const { settings } = getData()
  afterwards(writes, () =>
    recordSettingsAudit(settings, { paymentMethods: getData().settings?.paymentMethods }),
  )
}
