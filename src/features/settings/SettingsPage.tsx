import type { PropsWithChildren } from 'react'
import { StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { useActingRole } from '@/store/team/capabilities'
import { useSettingsLoaded } from '@/store/views/settings'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Muted } from '@/ui/text/Muted'

type SettingsPageProps = PropsWithChildren<{ title: string; subtitle?: string }>

/** Its controls wait for the stored settings: a change made to the defaults would be saved over them. */
export function SettingsPage({ title, subtitle, children }: SettingsPageProps) {
  const { bottom } = useSafeAreaInsets()
  const { roleKnown } = useActingRole()
  const isLoaded = useSettingsLoaded()
  return (
    <Screen>
      <PageHeader title={title} subtitle={subtitle} back />
      <FormScroll contentContainerStyle={[styles.page, { paddingBottom: bottom + 32 }]}>
        {isLoaded && roleKnown ? children : <LoadingCard />}
      </FormScroll>
    </Screen>
  )
}

/** Ends a page of text fields, where a save button would be looked for. */
export function SavesItselfNote() {
  return (
    <Muted size={12} align="center" style={styles.note}>
      يُحفظ كل تغيير بعد لحظة من التوقف عن الكتابة.
    </Muted>
  )
}

const styles = StyleSheet.create({ page: { paddingHorizontal: 16 }, note: { marginTop: 16 } })
