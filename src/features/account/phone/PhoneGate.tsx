/*
 * Lays the phone step over the app's pages while `need` holds. Confirming or skipping changes the
 * shared phone state, which ends `need` and lifts the cover, so the step has nothing to report
 * back to the gate.
 */
import { usePathname } from 'expo-router'
import type { PropsWithChildren } from 'react'
import { StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { addressOf, PAGES } from '@/core/pages'
import { Covered } from '@/ui/page/Covered'
import { Screen } from '@/ui/page/Screen'
import { useAccountPhone } from './accountPhone'
import { PhoneStep } from './PhoneStep'

/** The setup asks for the phone itself. */
const UNGATED = PAGES.filter(({ newcomer }) => newcomer).map(({ path }) => addressOf(path))

/** Covers the app for as long as the service wants the account's phone confirmed. */
export function PhoneGate({ children }: PropsWithChildren) {
  const { need } = useAccountPhone()
  const path = usePathname()
  // Compared by prefix, so an open address such as `/join` also opens whatever begins with it,
  // like `/join/x`.
  const isShut = need && !UNGATED.some((prefix) => path.startsWith(prefix))
  return <Covered by={isShut && <GatePage />}>{children}</Covered>
}

function GatePage() {
  const { top } = useSafeAreaInsets()
  return (
    <Screen style={[StyleSheet.absoluteFill, { paddingTop: top }]}>
      <PhoneStep
        title="أكّد رقم هاتفك"
        body="نرسل إليه تذكيرات حسابك ونرد عليك منه في الدعم، على واتساب. مرة واحدة فقط."
      />
    </Screen>
  )
}
