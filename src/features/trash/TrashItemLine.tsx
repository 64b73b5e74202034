/*
 * Draws a single deleted document inside an unfolded group, and supplies the amount and day texts
 * that the group's card uses as well. The line decides nothing about rights: its parent says
 * whether the actions are offered, and its presses go to the parent's handlers. Decimals and date
 * format are read from the settings at the point of display, so callers pass raw values.
 */
import { StyleSheet, View } from 'react-native'

import { KIND_LABEL } from '@/core/trash/targets'
import type { TrashItem } from '@/core/trash/trashItem'
import { formatDay, type IsoDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { IconButton } from '@/ui/controls/IconButton'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * The handlers take lists, so one pair serves both a whole group and a single line, which passes
 * an array of one. They are handed down unchanged from the card to its lines.
 */
export type TrashControls = {
  /**
   * Blocks the actions without hiding them, whereas a missing right removes the buttons
   * altogether.
   */
  disabled: boolean
  onRestore: (items: readonly TrashItem[]) => void
  onPurge: (items: readonly TrashItem[]) => void
}

type TrashItemLineProps = TrashControls & {
  item: TrashItem
  /** The user may restore and purge it. */
  isOffered: boolean
}

/** One record of a deletion of several, to be restored or purged alone. */
export function TrashItemLine({ item, isOffered, disabled, onRestore, onPurge }: TrashItemLineProps) {
  // The date may be missing; the separating dot is then left out together with the day.
  const { label, kind, date } = item
  const { c } = useTheme()
  // Both buttons carry the document's label in their accessible names, as the icons alone would
  // sound the same on every line of the group.
  return (
    <View style={[styles.line, { borderColor: c.ruleSoft }]}>
      <View style={styles.words}>
        <Text bold size={13} numberOfLines={1}>
          {label}
        </Text>
        <Muted size={12}>
          {KIND_LABEL[kind]}
          {date ? ' · ' : null}
          {date ? <TrashDay day={date} /> : null}
        </Muted>
      </View>
      <TrashAmount of={item} />
      {isOffered && (
        <>
          <IconButton label={`استعادة ${label}`} disabled={disabled} onPress={() => onRestore([item])}>
            <LineIcon name="undo" size={17} stroke={2.4} color={c.accentFg} />
          </IconButton>
          <IconButton label={`حذف ${label} نهائيًا`} disabled={disabled} onPress={() => onPurge([item])}>
            <FlatIcon name="trash-bin-trash" size={18} color={c.debt} />
          </IconButton>
        </>
      )}
    </View>
  )
}

/**
 * A missing amount and an amount of zero both show nothing, so a document without a value doesn't
 * appear with a price of 0.
 */
export function TrashAmount({ of: { amount } }: { of: TrashItem }) {
  const decimals = useSetting('decimals')
  return amount ? <Num size={13}>{formatMoney(amount, decimals)}</Num> : null
}

/** A day in the business's format. The long one holds a month's name, and reads as a sentence does. */
export function TrashDay({ day }: { day: IsoDay }) {
  const { c } = useTheme()
  const format = useSetting('dateFormat')
  // The name must begin with a capital: JSX would take a lowercase one for a built-in element
  // instead of this variable.
  const Face = format === 'long' ? Text : Num
  return (
    <Face size={12} tone={c.muted}>
      {formatDay(day, format)}
    </Face>
  )
}

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  words: { flex: 1 },
})
