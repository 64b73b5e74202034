/*
 * Lists the saved stamps and signatures in two groups, each with its own button for adding
 * another. One table drives both groups: its kind filters the records, and the same kind goes
 * along as a route parameter to the page for a new one. A tap on a row opens that record's page by
 * its id. Nothing is changed here; the rows follow the list from the store.
 */
import { router } from 'expo-router'
import { Pressable, StyleSheet, View } from 'react-native'

import { STAMP_KIND_LABEL, type StampKind, type StampRecord } from '@/core/settings/stamp'
import { RecordThumb } from '@/features/attachments/photos/RecordPhoto'
import { SettingsPage } from '@/features/settings/SettingsPage'
import { HAS_SERVER } from '@/platform/settings'
import { useStamps } from '@/store/views/lists'
import { Button } from '@/ui/controls/Button'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { light } from '@/ui/theme/tokens'

/**
 * The order here is the order on the page. `as const` keeps each kind and icon a literal, so that
 * they fit the narrower types they are passed to; as plain strings they would not.
 */
const GROUPS = [
  { kind: 'stamp', title: 'الأختام', empty: 'لا ختم بعد.', add: 'أضف ختمًا', icon: 'check-circle' },
  { kind: 'signature', title: 'التواقيع', empty: 'لا توقيع بعد.', add: 'أضف توقيعًا', icon: 'pen-new-square' },
] as const

/**
 * Chosen once, when the module loads, because it depends on the build's settings and not on
 * anything the page holds.
 */
const KEPT = HAS_SERVER
  ? 'الصور محفوظة في حسابك، ونسخة على هذا الجهاز حتى تُطبع مستنداتك بدون إنترنت.'
  : 'الصور محفوظة على هذا الجهاز وحده، فتُطبع مستنداتك بدون إنترنت.'

/**
 * The kind must travel with the route, since the page for a new one is shared by both groups.
 */
const openNew = (kind: StampKind) => router.push({ pathname: '/settings/stamp/new', params: { kind } })

/** What is printed by itself at the foot of documents. */
export function Stamps() {
  const { c } = useTheme()
  const stamps = useStamps()
  return (
    <SettingsPage title="الختم والتوقيع">
      <View style={styles.page}>
        <Muted>صوّر ختمك على ورقة بيضاء، وسنزيل الورق ونُبقي الحبر وحده، ليُطبع على فواتيرك تلقائيًا.</Muted>
        {GROUPS.map(({ kind, title, empty, add, icon }) => {
          // While the list is undefined it counts as empty, so the group shows its empty card and
          // its button instead of waiting.
          const ofKind = stamps?.filter((stamp) => stamp.kind === kind) ?? []
          return (
            <View key={kind} style={styles.group}>
              <SectionTitle>{title}</SectionTitle>
              {ofKind.length > 0 ? (
                ofKind.map((stamp) => <StampRow key={stamp.id} stamp={stamp} />)
              ) : (
                <Card>
                  <Muted align="center">{empty}</Muted>
                </Card>
              )}
              <Button
                variant="soft"
                icon={<FlatIcon name={icon} size={18} color={c.accentFg} />}
                onPress={() => openNew(kind)}
              >
                {add}
              </Button>
            </View>
          )
        })}
        <Muted size={12}>{KEPT}</Muted>
      </View>
    </SettingsPage>
  )
}

/**
 * The row shows the words for automatic printing only on a default record. The thumbnail's
 * fallback takes its colour from the light theme, unlike the arrow, because the tile under it
 * stays light in dark mode too.
 */
function StampRow({ stamp: { id, assetId, name, kind, isDefault } }: { stamp: StampRecord }) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      onPress={() => router.push({ pathname: '/settings/stamp/[id]', params: { id } })}
      style={({ pressed }) => pressed && styles.pressed}
    >
      <Card style={styles.row}>
        <View style={styles.tile}>
          <RecordThumb
            imageId={assetId}
            size={40}
            radius={0}
            contentFit="contain"
            style={styles.picture}
            fallback={<FlatIcon name="check-circle" size={22} color={light.muted} />}
          />
        </View>
        <View style={styles.words}>
          <Text bold numberOfLines={1}>
            {name}
          </Text>
          <Muted size={12}>{`${STAMP_KIND_LABEL[kind]}${isDefault ? ' · يُطبع تلقائيًا' : ''}`}</Muted>
        </View>
        <LineIcon name="forward" size={16} color={c.muted} />
      </Card>
    </Pressable>
  )
}

/**
 * The tile uses the light card colour in either theme, so that dark ink stays visible. The picture
 * is 56 by 40 in a tile of 64 by 48, which leaves 4 on each side, and `words` takes the remaining
 * width so that a long name is cut short before it pushes the arrow out.
 */
const styles = StyleSheet.create({
  page: { gap: 18 },
  group: { gap: 8 },
  pressed: { opacity: 0.7 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 12 },
  tile: {
    width: 64,
    height: 48,
    borderRadius: 10,
    backgroundColor: light.card,
    alignItems: 'center',
    justifyContent: 'center',
  },
  picture: { width: 56, height: 40, borderWidth: 0 },
  words: { flex: 1 },
})
