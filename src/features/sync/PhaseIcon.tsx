/*
 * Builds the picture of a sync phase by joining a fixed cloud outline with a mark, and colours it
 * by the tone of that phase. The icon and the tile take their colours from the same hook, so tint
 * and ink belong together. An undefined phase is allowed throughout.
 */
import { StyleSheet, View } from 'react-native'

import type { SyncPhase } from '@/store/sync/status'
import { PHASE_TONE, phaseMark } from '@/store/views/syncSigns'
import { Drawing } from '@/ui/icons/Drawing'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { toneColors } from '@/ui/theme/tones'

const CLOUD = 'M7 19a4.5 4.5 0 0 1-.9-8.9 6 6 0 0 1 11.6-1.05A5 5 0 0 1 17 19Z'

/**
 * Each mark begins with an absolute M, so it can be appended straight to the closed cloud path and
 * drawn in the same stroke.
 */
const MARKS = {
  check: 'M9.3 13.3l2 2 3.6-3.8',
  cross: 'M4 4l16 17',
  alert: 'M12 9.5v3.3M12 15.8v.1',
  upload: 'M12 16v-5.5M9.6 12.7l2.4-2.4 2.4 2.4',
}

const PEN =
  'fill="none" stroke="currentColor" stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round"'

type PhaseProps = { phase: SyncPhase | undefined; size: number }

/**
 * Before a phase is known there is no tone to look up, so neutral paper and muted ink are used.
 */
export function usePhaseColours(phase: SyncPhase | undefined): { bg: string; fg: string } {
  const { c } = useTheme()
  return phase ? toneColors(c, PHASE_TONE[phase]) : { bg: c.paperAlt, fg: c.muted }
}

/** A cloud with the mark of a phase, in its colour. */
export function PhaseIcon({ phase, size }: PhaseProps) {
  const svg = `<svg viewBox="0 0 24 24"><path d="${CLOUD}${MARKS[phaseMark(phase)]}" ${PEN}/></svg>`
  return <Drawing svg={svg} size={size} color={usePhaseColours(phase).fg} />
}

/** The same on a circle of its tint. */
export function PhaseTile({ phase, size }: PhaseProps) {
  // The circle's radius is half its size, and the icon takes 56% of it in whole pixels: a tile of
  // 48 holds an icon of 27, rounded from 26.88.
  const { bg } = usePhaseColours(phase)
  return (
    <View
      style={[styles.centred, { width: size, height: size, borderRadius: size / 2, backgroundColor: bg }]}
    >
      <PhaseIcon phase={phase} size={Math.round(size * 0.56)} />
    </View>
  )
}

const styles = StyleSheet.create({ centred: { alignItems: 'center', justifyContent: 'center' } })
