/*
 * Offers ready-made tags as dashed pills and hands the tapped one's name and colour to onAdd. The
 * offer is worked out from the current tags on each render, so nothing here remembers what was
 * already added.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { presetsOnOffer } from '@/core/sales/saleTags'
import type { SaleTag } from '@/core/settings/areaSettings'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

type TagPresetsProps = { tags: readonly SaleTag[]; onAdd: (name: string, color: string) => void }

/** The suggested tags that the business does not have yet, each added by one tap. */
export function TagPresets({ tags, onAdd }: TagPresetsProps) {
  const presets = presetsOnOffer(tags)
  // With nothing left to offer no wrapper is drawn. Below, the name serves as the key, so names on
  // offer have to differ from each other.
  if (presets.length === 0) return null
  return (
    <View style={styles.presets}>
      {presets.map(({ name, color }) => (
        <Preset key={name} name={name} onPress={() => onAdd(name, color)} />
      ))}
    </View>
  )
}

/**
 * The Pressable is the touch area and the View inside it is the visible pill, which is why the
 * pressed state is read through the child function and colours only the pill.
 */
function Preset({ name, onPress }: { name: string; onPress: () => void }) {
  const { c } = useTheme()
  return (
    <Pressable role="button" aria-label={`أضف وسم ${name}`} onPress={onPress} style={styles.presetTarget}>
      {({ pressed }) => (
        <View style={[styles.preset, { borderColor: c.muted }, pressed && { backgroundColor: c.paperAlt }]}>
          <LineIcon name="plus" size={13} stroke={3} color={c.inkSoft} />
          <Text bold size={12.5} tone={c.inkSoft}>
            {name}
          </Text>
        </View>
      )}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  presets: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 8 },
  presetTarget: { minHeight: TOUCH_TARGET, justifyContent: 'center' },
  preset: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 12,
    paddingVertical: 4,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderRadius: 16,
  },
})
