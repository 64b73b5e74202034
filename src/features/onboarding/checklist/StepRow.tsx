/*
 * Draws one step of the checklist as a row that can be pressed: a round mark, the words, and an
 * arrow. The step's `done` flag decides nearly everything, from the spoken label to the colours,
 * and `hrefOf` turns its target into an address only at the moment of the press. The row keeps no
 * state, so it changes when the books do.
 */
import { router } from 'expo-router'
import { Pressable, StyleSheet, View } from 'react-native'

import { LineIcon } from '@/ui/icons/LineIcon'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type ChecklistStep, hrefOf } from './step'

/** Leads to the screen where the step is taken. One that has been taken leads nowhere. */
export function StepRow({ step, number }: { step: ChecklistStep; number: number }) {
  const { c } = useTheme()
  const { label, hint, done, go } = step
  // A done step is disabled, so its onPress does not fire. It shows a check instead of its number
  // and loses its hint and arrow. The numbers of the others stay put, because StartHere counts
  // done steps too.
  return (
    <Pressable
      role="button"
      aria-label={done ? `${label}، تم` : label}
      // The browser knows no ticked button. There the label alone says it.
      accessibilityState={{ checked: done, disabled: done }}
      disabled={done}
      onPress={() => router.push(hrefOf(go))}
      style={({ pressed }) => [
        styles.row,
        { borderColor: c.ruleSoft },
        pressed && { backgroundColor: c.cardAlt },
      ]}
    >
      <View
        style={[styles.mark, done ? { backgroundColor: c.paidSoft } : [styles.open, { borderColor: c.rule }]]}
      >
        {done ? (
          <LineIcon name="check" size={16} stroke={3} color={c.paid} />
        ) : (
          <Num bold size={13} tone={c.inkSoft}>
            {number}
          </Num>
        )}
      </View>
      <View style={styles.words}>
        <Text
          bold={!done}
          size={14.5}
          numberOfLines={2}
          tone={done ? c.muted : c.ink}
          style={done && styles.struck}
        >
          {label}
        </Text>
        {!done && (
          <Muted size={12.5} numberOfLines={2}>
            {hint}
          </Muted>
        )}
      </View>
      {!done && <LineIcon name="forward" size={16} color={c.muted} />}
    </Pressable>
  )
}

/**
 * The radius of 14 is half the mark's 28, which makes it a circle. The row has only a minimum
 * height, so a label of two lines can stretch it.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 52,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  mark: { width: 28, height: 28, borderRadius: 14, alignItems: 'center', justifyContent: 'center' },
  open: { borderWidth: 1.5 },
  words: { flex: 1 },
  struck: { textDecorationLine: 'line-through' },
})
