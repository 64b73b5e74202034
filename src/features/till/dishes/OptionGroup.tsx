/*
 * Shows a group of menu options as rows to tick and reports each tap by the option's id. It holds
 * no choice itself: the picked ids come in from the parent, which applies the tap and passes the
 * new ids back. The limits of the group decide whether the rows act as radio buttons or
 * checkboxes, and its rule stands in the head as a reminder of what is still required.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { type ModifierGroup, type ModifierOption, optionKind } from '@/core/catalogue/menu'
import { limitsOf } from '@/core/catalogue/modifierGroup'
import type { RecordId } from '@/core/records/record'
import { formatMoney } from '@/core/values/money'
import { TickBox } from '@/ui/controls/TickBox'
import { haptic } from '@/ui/motion/haptic'
import { SelectMark } from '@/ui/rows/SelectMark'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { groupRule } from './dishForm'

type OptionGroupProps = {
  group: ModifierGroup
  /**
   * Should hold only ids that are still in the group, as pickedOf returns them. Its length is
   * compared with min, so an id that has left the menu would wrongly count as an answer.
   */
  picked: readonly RecordId[]
  decimals: number
  /**
   * Reports a tap, not a result. togglePick decides what it does, and in a group that is full it
   * may change nothing.
   */
  onToggle: (optionId: RecordId) => void
}

/** One question to the customer, with its answers. */
export function OptionGroup({ group, picked, decimals, onToggle }: OptionGroupProps) {
  const { c } = useTheme()
  // A max of exactly 1 makes radio buttons; 0 sets no upper limit, so it gives checkboxes like any
  // higher number. While fewer than min are picked, the rule is shown in the warning colour.
  const { min, max } = limitsOf(group)
  const rule = groupRule(group)
  return (
    <View role={max === 1 ? 'radiogroup' : 'group'} aria-label={`${group.name}، ${rule}`}>
      <View style={styles.head}>
        <Text bold size={14} grow>
          {group.name}
        </Text>
        <Text size={12} tone={picked.length < min ? c.warn : c.muted}>
          {rule}
        </Text>
      </View>
      <View style={[styles.options, { borderColor: c.ruleSoft }]}>
        {group.options.map((option, place) => (
          <OptionRow
            key={option.id}
            option={option}
            isPicked={picked.includes(option.id)}
            isOnlyOne={max === 1}
            divided={place > 0}
            decimals={decimals}
            onPress={() => onToggle(option.id)}
          />
        ))}
      </View>
    </View>
  )
}

type OptionRowProps = {
  option: ModifierOption
  isPicked: boolean
  isOnlyOne: boolean
  /**
   * False for the first row, which already has the group's border above it.
   */
  divided: boolean
  decimals: number
  onPress: () => void
}

function OptionRow({ option, isPicked, isOnlyOne, divided, decimals, onPress }: OptionRowProps) {
  const { c } = useTheme()
  const kind = optionKind(option)
  // Only an added option with a price above 0 shows a figure. The same text goes into the spoken
  // label, so what is heard matches what is seen.
  const price = kind === 'add' && option.price > 0 ? `+${formatMoney(option.price, decimals)}` : undefined
  // The haptic comes first and does not wait to learn whether the tap changed the choice.
  const press = () => {
    haptic.toggle()
    onPress()
  }
  return (
    <Pressable
      role={isOnlyOne ? 'radio' : 'checkbox'}
      aria-checked={isPicked}
      aria-label={price ? `${option.label} ${price}` : option.label}
      onPress={press}
      style={({ pressed }) => [
        styles.option,
        divided && { borderTopWidth: StyleSheet.hairlineWidth, borderColor: c.ruleSoft },
        pressed && { backgroundColor: c.paperAlt },
      ]}
    >
      {isOnlyOne ? <SelectMark on={isPicked} size={22} /> : <TickBox on={isPicked} />}
      <Text numberOfLines={1} tone={isPicked && kind === 'omit' ? c.debt : c.ink} grow>
        {option.label}
      </Text>
      {price && <Num tone={c.inkSoft}>{price}</Num>}
    </Pressable>
  )
}

/**
 * The group clips its rows so that a pressed one keeps to the rounded corners. An outline outside
 * a row would be cut off as well, hence the negative offset that draws it inside.
 */
const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'baseline', gap: 8, marginBottom: 6 },
  options: { borderWidth: StyleSheet.hairlineWidth, borderRadius: 12, overflow: 'hidden' },
  option: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 48,
    paddingHorizontal: 12,
    paddingVertical: 6,
    outlineOffset: -2,
  },
})
