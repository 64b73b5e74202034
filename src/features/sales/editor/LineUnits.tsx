/*
 * Lists the numbered devices attached to a line, each with a button to remove it, and ends with a
 * button to pick more. The devices come from the line, but their numbers are brought up to date
 * from the store before they are shown. Removal and picking are left to the owner.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import type { RecordId } from '@/core/records/record'
import { type SoldUnitRef, underNumbersNow, unitNumbers } from '@/core/stock/serials'
import { useSerialUnits } from '@/store/views/serialUnits'
import { Button } from '@/ui/controls/Button'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

type LineUnitsProps = {
  units: readonly SoldUnitRef[]
  onRemove: (unitId: RecordId) => void
  onPick: () => void
}

/** The numbered devices that a line sells. */
export function LineUnits({ units, onRemove, onPick }: LineUnitsProps) {
  const { c } = useTheme()
  // A line that sells numbered devices but has none yet is still waiting for one. The button then
  // gets an accented border and asks for the device instead of for another.
  const isWaiting = units.length === 0
  // The line keeps its own reference to a device, and its number may have been corrected since, so
  // the current records are consulted here.
  const shown = underNumbersNow(units, useSerialUnits())
  return (
    <View style={styles.block}>
      {shown.map((unit) => (
        <View key={unit.id} style={[styles.chip, { backgroundColor: c.paperAlt }]}>
          <Num size={13} grow>
            {unitNumbers(unit)}
          </Num>
          <Pressable
            role="button"
            aria-label={`أزل الجهاز ${unit.serial}`}
            onPress={() => onRemove(unit.id)}
            style={({ pressed }) => [styles.remove, pressed && styles.pressed]}
          >
            <LineIcon name="close" size={16} color={c.inkSoft} />
          </Pressable>
        </View>
      ))}
      <Button
        variant="ghost"
        onPress={onPick}
        style={[styles.pick, { borderColor: isWaiting ? c.accentFg : c.rule }]}
      >
        {isWaiting ? 'اختر الجهاز' : 'أضف جهازًا آخر'}
      </Button>
    </View>
  )
}

const styles = StyleSheet.create({
  block: { gap: 6 },
  chip: { flexDirection: 'row', alignItems: 'center', paddingStart: 12, borderRadius: 10 },
  remove: { width: TOUCH_TARGET, height: TOUCH_TARGET, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.5 },
  pick: { borderWidth: 1 },
})
