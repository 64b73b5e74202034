/*
 * Opens the sign-in screen with the brand, the moving invoices and the ways in: a provider,
 * e-mail, the staff entrance or an invite code. Attempts are shared with the other steps, so one
 * that is running disables the choices here, and its error shows under the buttons. E-mail and
 * staff only call back to the parent, which changes the step, while the invite row navigates to
 * its own page. An invite that is already waiting is announced above the buttons.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { prettyCode } from '@/features/account/join/inviteCode'
import { clearPendingInvite, usePendingInvite } from '@/features/account/join/pendingInvite'
import { Brand } from '@/ui/brand/Brand'
import { PillButton } from '@/ui/controls/PillButton'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TextLink } from '@/ui/forms/TextLink'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { IconTile } from '@/ui/icons/IconTile'
import { LineIcon } from '@/ui/icons/LineIcon'
import { PressScale } from '@/ui/motion/SpringPressable'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { HAS_PROVIDER, ProviderButtons } from './ProviderButtons'
import { InvoiceReel } from './reel/InvoiceReel'
import { LinkRow } from './Step'
import type { Attempts } from './useAttempts'

type FirstStepProps = { attempts: Attempts; onEmail: () => void; onStaff: () => void }

export function FirstStep({ attempts, onEmail, onStaff }: FirstStepProps) {
  // The accent colour marks the main way in. Where no provider can be used, the e-mail button
  // takes it over, and its icon changes colour along with it to stay readable on the filled
  // ground.
  const { c } = useTheme()
  const isBusy = attempts.busy !== null
  return (
    <>
      <View style={styles.brand}>
        <Brand size="small" lede="فواتيرك وحسابات زبائنك، معك أينما كنت" />
      </View>
      <InvoiceReel style={styles.reel} />
      <View style={styles.ways}>
        <PendingInviteBand />
        <ProviderButtons attempts={attempts} />
        <PillButton
          label="المتابعة بالبريد الإلكتروني"
          tone={HAS_PROVIDER ? 'plain' : 'accent'}
          mark={<FlatIcon name="letter" color={HAS_PROVIDER ? c.accentFg : c.accentInk} />}
          disabled={isBusy}
          onPress={onEmail}
        />
        <RefusalNote text={attempts.error} />
        <LinkRow>
          <TextLink label="دخول الموظفين" disabled={isBusy} onPress={onStaff} />
        </LinkRow>
        <InviteRow disabled={isBusy} />
        <Muted size={12} align="center">
          دفترك لك وحدك، ولمن تضيفه إلى فريقك.
        </Muted>
      </View>
    </>
  )
}

/**
 * Disabled during an attempt, because opening /join would leave this screen while a sign-in is
 * still under way.
 */
function InviteRow({ disabled }: { disabled: boolean }) {
  const { c } = useTheme()
  // Both texts are kept in variables because they are used twice: drawn separately, and joined as
  // the label that a screen reader speaks for the whole row.
  const title = 'عندك رمز دعوة؟'
  const line = 'انضم به إلى النشاط الذي تعمل فيه.'
  return (
    <PressScale
      aria-label={`${title} ${line}`}
      disabled={disabled}
      onPress={() => router.push('/join')}
      style={[styles.row, styles.outlined, { backgroundColor: c.card, borderColor: c.ruleSoft }]}
    >
      <IconTile name="ticket" size={40} />
      <View style={styles.words}>
        <Text bold size={14.5}>
          {title}
        </Text>
        <Muted size={12.5}>{line}</Muted>
      </View>
      <LineIcon name="forward" color={c.muted} />
    </PressScale>
  )
}

/**
 * Reminds him that the code he entered is waiting for a sign-in. Cancelling clears it, and that
 * also changes where SignIn sends him afterwards: to /home instead of /join.
 */
function PendingInviteBand() {
  const { c } = useTheme()
  const code = usePendingInvite()
  // Without a waiting code nothing is drawn, so the column of buttons gets no empty band.
  if (!code) return null
  return (
    <View style={[styles.row, { backgroundColor: c.accentSoft }]}>
      <Text grow size={13.5}>
        {'سجّل الدخول لتنضم بالرمز '}
        <Num bold size={13.5}>
          {prettyCode(code)}
        </Num>
      </Text>
      <TextLink label="إلغاء" onPress={clearPendingInvite} />
    </View>
  )
}

const styles = StyleSheet.create({
  brand: { paddingTop: 28 },
  reel: { minHeight: 16, marginVertical: 8 },
  ways: { gap: 10 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderRadius: 18,
  },
  outlined: { borderWidth: StyleSheet.hairlineWidth },
  words: { flex: 1 },
})
