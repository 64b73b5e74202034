/*
 * Draws the account tab: who is signed in and where, a pending invitation, the groups of pages,
 * and the settings of the device and the account. Which page groups appear is worked out from the
 * user's capabilities, the modules and whether the personal space is open. Most rows only push a
 * route; the theme is changed in place, and the identity card opens the business switcher that
 * lies over the page. Rows that depend on the situation are small components that read their own
 * state and return null when they do not apply.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { pfCurrency } from '@/core/personal/currencies'
import { isolate } from '@/core/values/arabicText'
import { formatDay, isoDay } from '@/core/values/days'
import { prettyCode } from '@/features/account/join/inviteCode'
import { usePendingInvite } from '@/features/account/join/pendingInvite'
import { resetTours } from '@/features/onboarding/tours/tourState'
import { useWalkthroughList } from '@/features/onboarding/walkthroughs/films'
import { useCapabilities } from '@/store/team/capabilities'
import { useInPersonalSpace, usePersonalCurrencies } from '@/store/views/personal'
import { useModules, useSetting, useWords } from '@/store/views/settings'
import { Segmented } from '@/ui/controls/Segmented'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { IconTile } from '@/ui/icons/IconTile'
import { useDockRoom } from '@/ui/page/dock'
import { FadeTop } from '@/ui/page/FadeTop'
import { Screen } from '@/ui/page/Screen'
import { Group, Section } from '@/ui/settings/Group'
import { Row, Stacked } from '@/ui/settings/rows'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { setThemeMode, type ThemeMode, useThemeMode } from '@/ui/theme/themeMode'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { accountPagesFor, type PageGroup } from './accountPages'
import { askToSignOut } from './askToSignOut'
import { IdentityCard } from './IdentityCard'
import { ShopSwitcher } from './ShopSwitcher'

const THEME_MODES: readonly { value: ThemeMode; label: string }[] = [
  { value: 'light', label: 'فاتح' },
  { value: 'dark', label: 'داكن' },
  { value: 'system', label: 'حسب الجهاز' },
]

/** The way to all that is not a day's selling: the lists of the books, the settings, the team and the account. */
export function AccountTab() {
  const { top } = useSafeAreaInsets()
  // The top inset is added to the page's own 14, so an inset of 47 gives 61. The bottom leaves the
  // room that the dock asks for, so the last row can scroll clear of it.
  const room = { paddingTop: top + 14, paddingBottom: useDockRoom() }
  const { placeDetails } = useWords()
  // The page list is computed from plain values. The hooks are read here, on every render, so a
  // change of role, modules or space changes the groups at once.
  const groups = accountPagesFor(useCapabilities(), {
    placeDetails,
    modules: useModules(),
    isPersonal: useInPersonalSpace(),
  })
  const themeMode = useThemeMode()
  // The switcher stays mounted and is only shown or hidden by this flag. The identity card sets
  // it, and the switcher's own onClose clears it.
  const [isSwitching, setSwitching] = useState(false)
  return (
    <Screen>
      <FadeTop>
        <ScrollView contentContainerStyle={[styles.page, room]} showsVerticalScrollIndicator={false}>
          <Title />
          <IdentityCard onPress={() => setSwitching(true)} />
          <PendingInvite />
          {groups.map((group) => (
            <Pages key={group.title} {...group} />
          ))}
          <Section>هذا الجهاز</Section>
          <Group>
            <Stacked icon="moon-stars" label="المظهر">
              <Segmented options={THEME_MODES} value={themeMode} onChange={setThemeMode} />
            </Stacked>
            <Row
              divided
              icon="bell"
              label="التذكيرات"
              hint="ما ينبّهك إليه التطبيق، ومتى"
              onPress={() => router.push('/settings/reminders')}
            />
            <Printing />
            <Tours />
          </Group>
          <Section>الحساب</Section>
          <Group>
            <Row icon="user-rounded" label="ملفي الشخصي" onPress={() => router.push('/settings/profile')} />
            <Films />
            <Row
              divided
              leading={<IconTile name="logout-2" tone="debt" size={32} />}
              label="تسجيل الخروج"
              tone="danger"
              onPress={askToSignOut}
            />
          </Group>
        </ScrollView>
      </FadeTop>
      <ShopSwitcher visible={isSwitching} onClose={() => setSwitching(false)} />
    </Screen>
  )
}

/**
 * The pressable area and the visible pill are sized apart: the outer one is at least TOUCH_TARGET
 * high, while the pill inside may stay as low as 34.
 */
function Title() {
  const { c } = useTheme()
  return (
    <View style={styles.titleRow}>
      <Text role="heading" aria-level={1} bold size={28} grow style={styles.title}>
        حسابي
      </Text>
      <Pressable
        role="button"
        aria-label="الدعم"
        onPress={() => router.push('/support')}
        style={({ pressed }) => [styles.target, pressed && styles.pressed]}
      >
        <View style={[styles.pill, { backgroundColor: c.accentSoft }]}>
          <FlatIcon name="chat-round-dots" size={18} color={c.accentFg} />
          <Text bold size={13} tone={c.accentFg}>
            الدعم
          </Text>
        </View>
      </Pressable>
    </View>
  )
}

/** The personal space prints nothing. */
function Printing() {
  // Printing and Tours can always draw a dividing line, because the reminders row stands above
  // them in the group whatever the space.
  if (useInPersonalSpace()) return null
  return (
    <Row
      divided
      icon="printer-minimalistic"
      label="الطباعة"
      hint="ورق هذا الجهاز، وما يطبعه وحده"
      onPress={() => router.push('/settings/printing')}
    />
  )
}

/** Like the films, the guided tours are about businesses. */
function Tours() {
  if (useInPersonalSpace()) return null
  // The tours are reset before the move to the home screen, where the user starts over.
  const begin = () => {
    resetTours()
    router.navigate('/home')
  }
  return (
    <Row
      divided
      icon="question-circle"
      label="ابدأ الجولات من جديد"
      hint="شرح قصير في كل شاشة تفتحها، مرة واحدة"
      onPress={begin}
    />
  )
}

/** The films about the app, where there are any. They speak of businesses. */
function Films() {
  // The list is read before the early return, and the space check stands first in the condition,
  // so both hooks run on every render. Putting !hasFilms first would skip one of them and break
  // React's rule on hook order.
  const hasFilms = useWalkthroughList().length > 0
  if (useInPersonalSpace() || !hasFilms) return null
  return (
    <Row divided icon="play-circle" label="شروحات بالفيديو" onPress={() => router.push('/walkthroughs')} />
  )
}

/** An invitation that was opened and not answered yet. */
function PendingInvite() {
  const code = usePendingInvite()
  // The margin belongs to the wrapper below, so without an invitation no gap is left under the
  // identity card.
  if (!code) return null
  return (
    <View style={styles.invite}>
      <Group>
        <Row
          icon="letter"
          label="دعوة بانتظار ردّك"
          hint={`الرمز ${isolate(prettyCode(code))}`}
          onPress={() => router.push('/join')}
        />
      </Group>
    </View>
  )
}

/**
 * Draws one titled group. The path is the key of a row, the route it opens and the key to its
 * value, so paths must be unique within a group. The first row has no line above it, and deleting
 * the business is the only page marked as dangerous.
 */
function Pages({ title, pages }: PageGroup) {
  // Each group builds the whole map and looks up its own pages. A path without an entry gives
  // undefined, and its row gets no value.
  const values = useRowValues()
  return (
    <>
      <Section>{title}</Section>
      <Group>
        {pages.map(({ path, icon, title: label, hint }, index) => (
          <Row
            key={path}
            icon={icon}
            label={label}
            hint={hint}
            value={values.get(path)}
            tone={path === '/settings/delete-business' ? 'danger' : undefined}
            divided={index > 0}
            onPress={() => router.push(path)}
          />
        ))}
      </Group>
    </>
  )
}

/** What some pages are set to. */
function useRowValues(): ReadonlyMap<string, string> {
  const { home } = usePersonalCurrencies()
  // Trimmed first, so that a name of spaces counts as none and the default wallet name is shown.
  const name = useSetting('merchantName').trim()
  const lastBackupAt = useSetting('lastBackupAt')
  const dateFormat = useSetting('dateFormat')
  // The keys must match the paths in accountPages exactly; a renamed route would lose its value
  // without any error. The backup time is stored as text, so it is parsed to milliseconds, reduced
  // to a day and then written in the user's date format.
  return new Map([
    [
      '/settings/backup',
      lastBackupAt ? formatDay(isoDay(Date.parse(lastBackupAt)), dateFormat) : 'لا نسخة بعد',
    ],
    ['/personal/rates', pfCurrency(home).symbol],
    ['/personal/name', name || 'محفظتي'],
  ])
}

const styles = StyleSheet.create({
  page: { paddingHorizontal: 16 },
  titleRow: { flexDirection: 'row', alignItems: 'center', marginBottom: 12 },
  title: { letterSpacing: -0.4 },
  target: { justifyContent: 'center', minHeight: TOUCH_TARGET },
  pressed: { opacity: 0.6 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 34,
    paddingHorizontal: 12,
    borderRadius: 17,
  },
  invite: { marginTop: 12 },
})
