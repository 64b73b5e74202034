/*
 * Lets a newcomer pick a trade, holds it on the side and moves on to signing in. Nothing is saved
 * to a business here, as there is none yet; PendingBusinessType takes the held trade up later.
 * Somebody already signed in is sent home.
 */
import { Redirect, router } from 'expo-router'
import { useState } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import type { BusinessType } from '@/core/trade/businessTypes'
import { StepHeading } from '@/features/onboarding/StepHeading'
import { useSession } from '@/store/session/session'
import { Button } from '@/ui/controls/Button'
import { Screen } from '@/ui/page/Screen'
import { BusinessTypePicker } from './BusinessTypePicker'
import { heldBusinessType, holdBusinessType } from './heldType'

/**
 * Replaces the step, so that going back from signing in does not return to it.
 */
const goOn = () => router.replace('/signin')

/** Asks a newcomer for his trade before he signs in. */
export function BusinessTypeStep() {
  const { top, bottom } = useSafeAreaInsets()
  // Passed as a function, so it is read on the first render alone; an earlier choice shows as
  // ticked.
  const [selected, setSelected] = useState(heldBusinessType)
  const { status } = useSession()

  // The trade is held before the page changes. The button for later calls goOn alone and leaves an
  // earlier held trade as it was.
  const next = (type: BusinessType) => {
    setSelected(type)
    holdBusinessType(type)
    goOn()
  }

  // His business has its trade in its settings.
  if (status === 'authed') return <Redirect href="/" />
  return (
    <Screen style={{ paddingTop: top }}>
      <ScrollView contentContainerStyle={[styles.page, { paddingBottom: bottom + 20 }]}>
        <StepHeading title="ما نوع نشاطك؟" line="نهيّئ التطبيق حسب نشاطك، ويمكنك تغييره لاحقًا." />
        <BusinessTypePicker selected={selected} onPick={next} />
        <Button variant="ghost" onPress={goOn}>
          لاحقًا
        </Button>
      </ScrollView>
    </Screen>
  )
}

const styles = StyleSheet.create({ page: { gap: 18, paddingHorizontal: 20, paddingTop: 28 } })
