/** Who deals with goods that go back to a supplier, and the way to the form that sends them. */
import { router } from 'expo-router'

import type { RecordId } from '@/core/records/record'
import { useCapabilities } from '@/store/team/capabilities'
import { useHasModule } from '@/store/views/settings'

export function useSeesReturns(): boolean {
  const isOn = useHasModule('purchaseReturns')
  const { manageCatalogue, seeCost } = useCapabilities()
  return isOn && manageCatalogue && seeCost
}

export function sendBack(supplierId: RecordId): void {
  router.push({ pathname: '/purchase-return', params: { supplierId } })
}
