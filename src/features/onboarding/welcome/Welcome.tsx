/*
 * Draws the welcome page over the moving backdrop: the brand, a card of selling points and three
 * ways onward. A signed-in user gets none of it and is redirected to the root. Each way onward
 * first records on the device that the welcome was seen, then changes the route.
 */
import { Redirect, router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { useSession } from '@/store/session/session'
import { Brand } from '@/ui/brand/Brand'
import { PillButton } from '@/ui/controls/PillButton'
import { QuietLink } from '@/ui/forms/QuietLink'
import type { FlatIconName } from '@/ui/icons/FlatIcon'
import { IconTile } from '@/ui/icons/IconTile'
import { Appear } from '@/ui/motion/Appear'
import { Card } from '@/ui/page/Card'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { Screen } from '@/ui/page/Screen'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { FluidBackdrop } from './FluidBackdrop'
import { seeWelcome } from './welcomeSeen'

/**
 * `hasRule` is not part of the texts below. `Welcome` sets it from the place in the list, so three
 * points get two rules and the first has none above it.
 */
type PointProps = { icon: FlatIconName; title: string; text: string; hasRule?: boolean }

/**
 * The icon serves as the React key, so two points must not share one. The order here is the order
 * on the card.
 */
const POINTS: readonly PointProps[] = [
  { icon: 'users-group-rounded', title: 'كل زبون وحسابه', text: 'من عليه دين، وكم، ومنذ متى، في مكان واحد.' },
  { icon: 'bill-list', title: 'فاتورة تُطبع وتُرسل', text: 'على الورق، أو ملفًا على واتساب.' },
  {
    icon: 'cloud-cross',
    title: 'حتى لو انقطع الإنترنت',
    text: 'سجّل كالعادة، ويُرسل ما سجّلته حين يعود الاتصال.',
  },
]

/**
 * Marked before the route changes, so whatever asks `hasSeenWelcome` on the next page already gets
 * true. `replace` takes this page out of the history, so going back does not lead here.
 */
function begin() {
  seeWelcome()
  router.replace('/business-type')
}

function signIn() {
  seeWelcome()
  router.replace('/signin')
}

/**
 * Pushed, unlike the other two, so a newcomer without a code can come back and choose another way.
 * This page then stays mounted underneath, which is the case that the redirect in `Welcome`
 * handles.
 */
function join() {
  seeWelcome()
  router.push('/join')
}

/** The first page that a newcomer sees. */
export function Welcome() {
  // Whoever came in by an invite still has this page behind him.
  if (useSession().user) return <Redirect href="/" />

  // The brand has no delay, the card 90 and the buttons 180, so they appear from top to bottom.
  return (
    <Screen>
      <FluidBackdrop />
      <ColumnScroll>
        <View style={styles.pitch}>
          <Appear>
            <Brand size="large" lede="دفتر عملك، في جيبك" />
          </Appear>
          <Appear delay={90}>
            <Card style={styles.points}>
              {POINTS.map((point, place) => (
                <Point key={point.icon} {...point} hasRule={place > 0} />
              ))}
            </Card>
          </Appear>
        </View>
        <Appear delay={180} style={styles.ways}>
          <PillButton label="ابدأ" height={58} onPress={begin} />
          <View>
            <QuietLink lead="لديك حساب؟" label="سجّل الدخول" onPress={signIn} />
            <QuietLink lead="تعمل في نشاط قائم؟" label="عندي رمز دعوة" onPress={join} />
          </View>
        </Appear>
      </ColumnScroll>
    </Screen>
  )
}

function Point({ icon, title, text, hasRule }: PointProps) {
  const { c } = useTheme()
  // The colour is set on every point but shows only where `ruled` gives the top border a width.
  return (
    <View style={[styles.point, hasRule && styles.ruled, { borderColor: c.ruleSoft }]}>
      <IconTile name={icon} size={44} />
      <View style={styles.words}>
        <Text bold size={16}>
          {title}
        </Text>
        <Text size={13} tone={c.inkSoft}>
          {text}
        </Text>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  pitch: { flexGrow: 1, justifyContent: 'center', gap: 32, paddingVertical: 24 },
  points: { borderRadius: 22, paddingVertical: 2 },
  point: { flexDirection: 'row', alignItems: 'center', gap: 14, paddingVertical: 14 },
  ruled: { borderTopWidth: StyleSheet.hairlineWidth },
  words: { flex: 1 },
  ways: { gap: 10 },
})
