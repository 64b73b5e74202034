import { router } from 'expo-router'

import { RUNNING_PREFIX } from '@/core/projects/fund/fundSheet'
import type { RecordId } from '@/core/records/record'

export function openStatement(id: RecordId): void {
  router.push({ pathname: '/fund/[id]', params: { id } })
}

/** The whole fund, which no statement has to bill for that. */
export function openFundToDate(projectId: RecordId): void {
  openStatement(RUNNING_PREFIX + projectId)
}
