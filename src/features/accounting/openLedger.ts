import { router } from 'expo-router'

import type { DayWindow } from '@/core/values/periods'

/** The ledger of one account, in the same days as the figure that led there. */
export function openLedger(accountId: string, { from = '', to = '' }: DayWindow): void {
  router.push({ pathname: '/ledger/[accountId]', params: { accountId, from, to } })
}
