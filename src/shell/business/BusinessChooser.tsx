/*
 * Offers a sheet of businesses when the store has published a choice of uids. The uids are matched
 * with the shops known now, and the sheet opens only if at least two remain. A tap on a row goes
 * to chooseShop and closing the sheet goes to stayInShop; neither hides the sheet here, which
 * follows the store alone.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { businessIcon, standingIn } from '@/features/account/tab/identity'
import { chooseShop, stayInShop } from '@/store/session/switching'
import { type ShopEntry, useShops } from '@/store/views/shops'
import { IconTile } from '@/ui/icons/IconTile'
import { CardSheet } from '@/ui/sheets/CardSheet'
import { SheetScrollView } from '@/ui/sheets/SheetScrollView'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

const TITLE = 'أي نشاط تريد فتحه؟'

/** Asks which business to open when the store cannot tell. Closing it is an answer too: the open one stays. */
export function BusinessChooser() {
  // Outside a choice the store holds undefined, which counts as an empty list and keeps the sheet
  // closed.
  const { choice = [], shops } = useShops()
  const byUid = new Map(shops.map((shop) => [shop.uid, shop]))
  // Keeps the order of the choice and drops a uid that has no shop, since flatMap turns the empty
  // array into no row. With a choice of two uids of which one is unknown, a single shop is left, 1
  // > 1 is false, and nothing is asked.
  const offered = choice.flatMap((uid) => byUid.get(uid) ?? [])

  return (
    <CardSheet hasOwnList visible={offered.length > 1} onClose={stayInShop} label={TITLE}>
      <Text role="heading" aria-level={2} bold size={18}>
        {TITLE}
      </Text>
      <Muted>
        لديك أكثر من نشاط. اختر الذي تعمل فيه على هذا الجهاز، ويمكنك التبديل في أي وقت من الرئيسية.
      </Muted>
      <SheetScrollView contentContainerStyle={styles.rows}>
        {offered.map((shop, index) => (
          <BusinessRow key={shop.uid} shop={shop} divided={index > 0} />
        ))}
      </SheetScrollView>
    </CardSheet>
  )
}

function BusinessRow({ shop, divided }: { shop: ShopEntry; divided: boolean }) {
  const { c } = useTheme()
  // The personal space has no standing in a team to describe, so it gets a fixed line. The same
  // line is read out in the label of the row.
  const line = shop.personal ? 'مالك الشخصي' : standingIn(shop)
  return (
    <Pressable
      role="button"
      aria-label={`افتح ${shop.name}، ${line}`}
      onPress={() => chooseShop(shop.uid, shop.name)}
      style={({ pressed }) => [
        styles.row,
        divided && { borderTopWidth: StyleSheet.hairlineWidth, borderColor: c.ruleSoft },
        pressed && styles.pressed,
      ]}
    >
      <IconTile name={businessIcon(shop)} size={40} />
      <View style={styles.words}>
        <Text bold numberOfLines={1}>
          {shop.name}
        </Text>
        <Muted size={12}>{line}</Muted>
      </View>
      <Text bold size={13} tone={c.accentFg}>
        افتح
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  rows: { paddingTop: 8, paddingBottom: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 10 },
  words: { flex: 1 },
  pressed: { opacity: 0.6 },
})
