/*
 * Draws the chip that tells how the sample invoice ended: an icon on a white disc, a label and a
 * main line. Each is a Roll fed by the same change at the same moment, so the three roll as one
 * while the blue ground and its glow stay still.
 */
import { StyleSheet, View } from 'react-native'

import { formatMoney } from '@/core/values/money'
import { Glow } from '@/ui/brand/Glow'
import { WhatsAppMark } from '@/ui/brand/marks'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { Dinars, Figures, Roll, Words } from './Roll'
import type { ReelSample } from './samples'
import { MOMENTS } from './stage'
import type { Change } from './useReel'

/** It is blue in both palettes. */
const WHITE = '#ffffff'

/** What became of the invoice. */
export function SampleChip({ change }: { change: Change }) {
  const { c } = useTheme()
  // The last moment of a change: 380 + 510 = 890 ms, which is CHANGE_MS, so the chip settles just
  // as the change ends.
  const slot = { change, at: MOMENTS.chip }
  // The ground is a layer of its own so that its overflow cuts the glow to the rounded corners
  // without clipping the chip's content.
  return (
    <View style={styles.chip}>
      <View style={[StyleSheet.absoluteFill, styles.ground]}>
        <View style={styles.sheen}>
          <Glow width={280} height={170} color="#5b8bff" opacity={0.8} />
        </View>
      </View>
      <Roll {...slot} align="center" style={styles.disc}>
        {({ chip: { icon } }) =>
          icon === 'whatsapp' ? <WhatsAppMark color={c.accent} /> : <FlatIcon name={icon} color={c.accent} />
        }
      </Roll>
      <View style={styles.words}>
        <Roll {...slot} style={styles.label}>
          {({ chip }) => (
            <Words size={11} tone={WHITE}>
              {chip.label}
            </Words>
          )}
        </Roll>
        <Roll {...slot} style={styles.main}>
          {({ chip }) => <MainLine main={chip.main} />}
        </Roll>
      </View>
    </View>
  )
}

function MainLine({ main }: Pick<ReelSample['chip'], 'main'>) {
  // The type decides the look: a string is shown as it stands, an amount is formatted and followed
  // by the currency.
  if (typeof main === 'string')
    return (
      <Words bold size={14} tone={WHITE}>
        {main}
      </Words>
    )
  return (
    <>
      <Figures bold size={16} tone={WHITE}>
        {formatMoney(main)}
      </Figures>
      <Dinars />
    </>
  )
}

/**
 * Shared by the chip and its ground, whose corners must coincide.
 */
const RADIUS = 18

/**
 * Rolls take no size from their values, so each has a set height. 18 + 22 for the words and 9
 * twice for padding make the chip 58 high.
 */
const styles = StyleSheet.create({
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    width: 206,
    paddingHorizontal: 12,
    paddingVertical: 9,
    borderRadius: RADIUS,
    boxShadow: '0 12px 28px rgba(28,63,174,0.4)',
  },
  ground: { overflow: 'hidden', borderRadius: RADIUS, backgroundColor: '#1c3fae' },
  sheen: { position: 'absolute', top: -95, end: -110 },
  disc: { width: 36, height: 36, borderRadius: 18, backgroundColor: WHITE },
  words: { flex: 1 },
  label: { height: 18, opacity: 0.84 },
  main: { height: 22 },
})
