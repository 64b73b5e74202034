/*
 * Lays out the support page: the chat button, the message card and the credits for the artwork, in
 * one scrolling form. The session decides what is shown: a visitor without an account is sent to
 * the sign-in page, and while the session loads a placeholder stands in for the message card
 * alone, so the chat button does not wait for it. The message card takes the account's address
 * only when it mounts, which is why it must not appear earlier.
 */
import { Redirect } from 'expo-router'
import { StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { isolate } from '@/core/values/arabicText'
import { useSession } from '@/store/session/session'
import { useSetting } from '@/store/views/settings'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Muted } from '@/ui/text/Muted'
import { MessageCard } from './MessageCard'
import { WhatsAppButton } from './WhatsAppButton'

const CREDITS = [
  `الأيقونات: ${isolate('Solar, 480 Design (CC BY 4.0)')}`,
  `الصور المجسّمة: ${isolate('Fluent Emoji (MIT)')}`,
].join('\n')

/** It waits for no books: whoever comes here may be coming because they do not load. */
export function Support() {
  const { status, user } = useSession()
  const { bottom } = useSafeAreaInsets()
  const shop = useSetting('merchantName').trim()
  // Stands after all hooks, so that their number stays the same when the status changes between
  // renders.
  if (status === 'anon') return <Redirect href="/signin" />
  return (
    <Screen>
      <PageHeader title="الدعم" subtitle="نحن هنا" back />
      <FormScroll contentContainerStyle={[styles.page, { paddingBottom: bottom + 32 }]}>
        <WhatsAppButton shop={shop} />
        {status === 'loading' ? (
          <LoadingCard />
        ) : (
          <MessageCard shop={shop} accountEmail={user?.email ?? ''} />
        )}
        <Muted size={11} align="center">
          {CREDITS}
        </Muted>
      </FormScroll>
    </Screen>
  )
}

const styles = StyleSheet.create({ page: { gap: 14, paddingHorizontal: 16 } })
