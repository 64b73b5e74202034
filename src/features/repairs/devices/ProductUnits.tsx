/*
 * Draws a product as a head row with the count of its devices, which opens to one line for each
 * device with its numbers, note and day of receipt. The units are drawn in the order given, and
 * whether they are open is the only state kept here. Editing is handed back to the caller.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { Product } from '@/core/catalogue/product'
import { DEVICE } from '@/core/repairs/words'
import { numbersOf, type SerialUnit } from '@/core/stock/serials'
import { counted } from '@/core/values/counted'
import { formatDayShort } from '@/core/values/days'
import { IconButton } from '@/ui/controls/IconButton'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { RowPress } from '@/ui/rows/RecordRow'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type ProductUnitsProps = {
  product: Pick<Product, 'name'>
  /** Those in stock, the oldest first. */
  units: readonly SerialUnit[]
  /**
   * Draws the line above the head. A list leaves it out for its first product.
   */
  divided: boolean
  /**
   * Without it the devices are drawn with no edit button.
   */
  onEdit?: (unit: SerialUnit) => void
}

/** A product that is sold by its numbers, with the devices on the shelf behind a tap. */
export function ProductUnits({ product, units, divided, onEdit }: ProductUnitsProps) {
  const { c } = useTheme()
  // Each product keeps its own, so several can be open at once.
  const [isOpen, setOpen] = useState(false)
  // With no devices the head cannot be pressed and has no arrow. isOpen is not reset, so a product
  // that was open when its last device left shows its rows again as soon as one is back, as long
  // as it stays mounted.
  const hasUnits = units.length > 0
  return (
    <View style={divided && [styles.divided, { borderColor: c.ruleSoft }]}>
      <RowPress
        onPress={hasUnits ? () => setOpen(!isOpen) : undefined}
        style={styles.head}
        pressedStyle={{ backgroundColor: c.cardAlt }}
      >
        <Text bold numberOfLines={1} grow>
          {product.name}
        </Text>
        <Text size={13} tone={hasUnits ? c.inkSoft : c.muted}>
          {hasUnits ? counted(units.length, DEVICE) : 'لا توجد أجهزة'}
        </Text>
        {hasUnits && <LineIcon name={isOpen ? 'up' : 'down'} size={16} color={c.muted} />}
      </RowPress>
      {isOpen && units.map((unit) => <Unit key={unit.id} unit={unit} onEdit={onEdit} />)}
    </View>
  )
}

/**
 * A device can have more than one number, and each gets its own line, with the number itself as
 * the key.
 */
function Unit({ unit, onEdit }: { unit: SerialUnit } & Pick<ProductUnitsProps, 'onEdit'>) {
  const { c } = useTheme()
  return (
    <View style={[styles.unit, styles.divided, { borderColor: c.ruleSoft }]}>
      <View style={styles.words}>
        {numbersOf(unit).map((number) => (
          <Num key={number} size={13.5}>
            {number}
          </Num>
        ))}
        {unit.note ? <Muted size={12}>{unit.note}</Muted> : null}
      </View>
      <Num size={12} tone={c.muted}>
        {formatDayShort(unit.receivedOn)}
      </Num>
      {onEdit && <EditUnitButton unit={unit} onEdit={onEdit} />}
    </View>
  )
}

/**
 * Needs onEdit, unlike the components above, so whoever draws it checks first that there is one.
 * The serial in the label tells one button from the next for a screen reader.
 */
export function EditUnitButton({ unit, onEdit }: { unit: SerialUnit; onEdit: (unit: SerialUnit) => void }) {
  const { c } = useTheme()
  return (
    <IconButton label={`عدّل الجهاز ${unit.serial}`} onPress={() => onEdit(unit)}>
      <FlatIcon name="pen-new-square" size={16} color={c.inkSoft} />
    </IconButton>
  )
}

/**
 * A unit starts at 26 and the head at 14, so the devices stand indented under their product.
 */
const styles = StyleSheet.create({
  divided: { borderTopWidth: StyleSheet.hairlineWidth },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 52, paddingHorizontal: 14 },
  unit: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 50,
    paddingStart: 26,
    paddingEnd: 14,
    paddingVertical: 6,
  },
  words: { flex: 1 },
})
