/** Presents the personal space, and opens it. */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { pfIcon } from '@/core/personal/icons'
import { PfTile, type TileIcon } from '@/features/personal/pieces/PfTile'
import { Button } from '@/ui/controls/Button'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { goBack } from '@/ui/page/goBack'
import { Screen } from '@/ui/page/Screen'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { markIntroSeen } from './introSeen'
import { useOpenPersonal } from './useOpenPersonal'

/**
 * The selling points in the order they are shown. The title doubles as the React key, so no two
 * may be the same. Most icons are looked up by name through pfIcon; the handshake states its id
 * and hue directly.
 */
const POINTS: readonly { readonly icon: TileIcon; readonly title: string; readonly text: string }[] = [
  {
    icon: pfIcon('cart-large'),
    title: 'أين يذهب مالك',
    text: 'كل مصروف في تصنيفه بصورته: الأكل، البنزين، الإيجار، وما تختاره أنت.',
  },
  {
    icon: pfIcon('buildings'),
    title: 'حساباتك كلها في مكان واحد',
    text: 'النقد والمصرف والمحفظة، وبالدولار واليورو بسعر الصرف الذي تكتبه.',
  },
  {
    icon: { id: 'hand-shake', hue: 'indigo' },
    title: 'ما لك وما عليك',
    text: 'سلفة أعطيتها، دين عليك، وعربون دفعته وبقي باقيه.',
  },
  {
    icon: pfIcon('target'),
    title: 'ميزانية وأهداف',
    text: 'حدّ لكل تصنيف في الشهر، وحصّالة لكل هدف تعرف كم تضع فيها.',
  },
]

/** `isSetup` at the end of a business's first setup, behind which there is nothing to go back to. */
export function WalletIntro({ isSetup }: { isSetup: boolean }) {
  const { c } = useTheme()
  // `can` decides whether the button to open or create the wallet appears at all, and `has` only
  // which of the two its words promise. `busy` marks that button as working and disables the one
  // for leaving, so nobody walks off while the space is being opened. Without `can`, leaving is
  // the only button left.
  const { can, has, busy, open } = useOpenPersonal()

  // The intro is marked as seen before the opening starts, so the mark does not depend on how the
  // opening ends.
  const enter = () => {
    markIntroSeen()
    open()
  }
  // Declining counts as having seen the intro too. At the end of a setup the route is replaced and
  // not pushed, so the back gesture from home does not return here; otherwise the user goes back
  // to where he came from.
  const leave = () => {
    markIntroSeen()
    if (isSetup) router.replace('/home')
    else goBack()
  }

  return (
    <Screen>
      <ColumnScroll>
        <View style={styles.head}>
          <View style={[styles.mark, { backgroundColor: c.accent }]}>
            <FlatIcon name="wallet" size={40} color={c.accentInk} />
          </View>
          <Text role="heading" aria-level={1} bold size={26} align="center">
            محفظتي
          </Text>
          <Muted size={14} align="center">
            مالك الشخصي في مساحة خاصة به، لا تختلط بدفاتر نشاطك ولا يراها أحد من فريقك.
          </Muted>
        </View>
        <View style={styles.points}>
          {POINTS.map(({ icon, title, text }) => (
            <View key={title} style={styles.point}>
              <PfTile icon={icon} size={44} />
              <View style={styles.words}>
                <Text bold>{title}</Text>
                <Muted>{text}</Muted>
              </View>
            </View>
          ))}
        </View>
        <View style={styles.foot}>
          {can && (
            <Button busy={busy} onPress={enter}>
              {has ? 'افتح محفظتي' : 'أنشئ محفظتي'}
            </Button>
          )}
          <Button variant="ghost" disabled={busy} onPress={leave}>
            {isSetup ? 'ليس الآن، أكمل إلى نشاطي' : 'ليس الآن'}
          </Button>
          <Muted size={12} align="center">
            تجدها متى شئت: اضغط صورتك أعلى الرئيسية.
          </Muted>
        </View>
      </ColumnScroll>
    </Screen>
  )
}

/**
 * `foot` grows into the height that is left and aligns its content to the end, which sets the
 * buttons at the bottom when the column has room to spare. On a short screen there is nothing to
 * grow into, and the padding of 24 alone keeps them off the points above.
 */
const styles = StyleSheet.create({
  head: { alignItems: 'center', gap: 8, paddingVertical: 20 },
  mark: { width: 76, height: 76, alignItems: 'center', justifyContent: 'center', borderRadius: 24 },
  points: { gap: 16 },
  point: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  words: { flex: 1 },
  foot: { flexGrow: 1, justifyContent: 'flex-end', gap: 8, paddingTop: 24 },
})
