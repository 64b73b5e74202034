/** Walks through the steps of a tour: the window is dimmed but for one part, and a card says what that part is for. */
import { useEffect, useEffectEvent, useState } from 'react'
import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native'
import { initialWindowMetrics } from 'react-native-safe-area-context'
import Svg, { Defs, Mask, Rect } from 'react-native-svg'

import { Button } from '@/ui/controls/Button'
import { Appear } from '@/ui/motion/Appear'
import { usePageWidth } from '@/ui/page/usePageWidth'
import { ModalWindow } from '@/ui/sheets/ModalWindow'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type CoachMarkStep, cardPlace, drawnSpot, spotOf, type Target } from './coachMark'

const DIM = 'rgba(6,12,40,0.62)'

/** Those of a phone with a notch, where the system does not tell. */
const { top: topInset, bottom: bottomInset } = initialWindowMetrics?.insets ?? { top: 47, bottom: 34 }
const MARGINS = { topMargin: topInset + 8, bottomMargin: bottomInset + 16 }

type CoachMarksProps = {
  steps: readonly CoachMarkStep[]
  /** The user has seen the last one, has skipped the rest, or has gone back. */
  onDone: () => void
}

export function CoachMarks({ steps, onDone }: CoachMarksProps) {
  const { c, cardShadow } = useTheme()
  const { width, height, fontScale } = useWindowDimensions()
  const pageWidth = usePageWidth()
  const [at, setAt] = useState(0)
  const step = steps[at]
  const target = useTarget(step, `${width}×${height}`)
  if (!step) return null

  const spot = target && spotOf(target)
  const isLast = at === steps.length - 1
  const next = isLast ? 'تم' : 'التالي'
  const goOn = isLast ? onDone : () => setAt(at + 1)
  return (
    <ModalWindow visible label={step.title} onRequestClose={onDone}>
      <Appear style={styles.fills}>
        <Pressable role="button" aria-label={next} onPress={goOn} style={StyleSheet.absoluteFill}>
          <DimLayer spot={spot && drawnSpot(spot, width, pageWidth)} ring={c.accentFg} />
        </Pressable>
        <View
          accessibilityLiveRegion="polite"
          style={[
            styles.card,
            { backgroundColor: c.card, boxShadow: cardShadow },
            cardPlace(spot, { height, fontScale, ...MARGINS }),
          ]}
        >
          <Muted size={12} bold>{`${at + 1} من ${steps.length}`}</Muted>
          <Text role="heading" aria-level={2} bold size={17}>
            {step.title}
          </Text>
          <Text size={14} tone={c.inkSoft}>
            {step.body}
          </Text>
          <View style={styles.buttons}>
            <Button onPress={goOn}>{next}</Button>
            {!isLast && (
              <Button variant="ghost" onPress={onDone}>
                تخطي
              </Button>
            )}
          </View>
        </View>
      </Appear>
    </ModalWindow>
  )
}

/** Until the next one is known, the last stays lit. In another window, as when the phone is turned, it lies elsewhere. */
function useTarget(step: CoachMarkStep | undefined, window: string): Target | undefined {
  const [target, setTarget] = useState<Target>()
  const locate = useEffectEvent(async () => step?.target())
  // biome-ignore lint/correctness/useExhaustiveDependencies: each step is located once, and again in each window
  useEffect(() => {
    let isCurrent = true
    locate().then((found) => isCurrent && setTarget(found))
    return () => {
      isCurrent = false
    }
  }, [step?.key, window])
  return target
}

const frameOf = ({ x, y, w, h, r }: Target) => ({ x, y, width: w, height: h, rx: r })

function DimLayer({ spot, ring }: { spot: Target | undefined; ring: string }) {
  return (
    <Svg width="100%" height="100%" aria-hidden>
      <Defs>
        <Mask id="coach-mark">
          <Rect width="100%" height="100%" fill="white" />
          {spot && <Rect {...frameOf(spot)} fill="black" />}
        </Mask>
      </Defs>
      <Rect width="100%" height="100%" fill={DIM} mask="url(#coach-mark)" />
      {/* On the dark theme, dimmed and lit are hard to tell apart. */}
      {spot && <Rect {...frameOf(spot)} fill="none" stroke={ring} strokeWidth={2} />}
    </Svg>
  )
}

const styles = StyleSheet.create({
  fills: { flex: 1 },
  card: {
    position: 'absolute',
    start: 20,
    end: 20,
    gap: 4,
    padding: 18,
    borderRadius: 20,
  },
  buttons: { flexDirection: 'row', gap: 8, marginTop: 8 },
})
