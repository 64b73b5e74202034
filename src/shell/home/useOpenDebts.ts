import { router } from 'expo-router'

import { useCapabilities } from '@/store/team/capabilities'
import { useHasModule } from '@/store/views/settings'

/** Leads to a list of all who owe. Nothing for a member whom that page would refuse. */
export function useOpenDebts(): (() => void) | undefined {
  const { closeAccounts, managePayments } = useCapabilities()
  const hasCollections = useHasModule('collections')
  if (!closeAccounts) return undefined
  if (hasCollections) return () => router.push('/collections')
  return managePayments ? () => router.push('/collect') : undefined
}
