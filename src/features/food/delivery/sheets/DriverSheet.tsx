/*
 * Lists the drivers who can take an order out, and a tap on one hands him to `onPick` at once,
 * with no separate confirming button. While that runs the rows are all disabled, and those not
 * picked are dimmed as well. A failure appears under the list, which can then be tapped again.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import type { DeliveryDriver } from '@/core/food/drivers'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { Avatar } from '@/ui/panels/Avatar'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

export const NO_DRIVERS =
  'لا يوجد سائقون بعد. السائق موظف مسمّاه الوظيفي «سائق»، أو عضو في الفريق وظيفته «سائق».'

type DriverListProps = {
  drivers: readonly DeliveryDriver[]
  /** Fails with what the sheet then tells. */
  onPick: (driver: DeliveryDriver) => Promise<void>
}

type DriverSheetProps = DriverListProps & {
  visible: boolean
  /** Counts the openings: each begins anew. */
  round: number
  orderNumber: string
  onClose: () => void
}

/** Who takes an order out. */
export function DriverSheet({ visible, round, orderNumber, onClose, ...list }: DriverSheetProps) {
  // The list is mounted only when there is someone to pick. Its key drops the error and the picked
  // row of an earlier `round`.
  return (
    <ExpenseSheet visible={visible} onClose={onClose} title={`خرج مع السائق · طلب ${orderNumber}`}>
      {list.drivers.length > 0 ? <DriverList key={round} {...list} /> : <Muted>{NO_DRIVERS}</Muted>}
    </ExpenseSheet>
  )
}

function DriverList({ drivers, onPick }: DriverListProps) {
  const { isBusy, error, submit } = useSubmit()
  const [pickedId, setPickedId] = useState<string>()
  const pick = (driver: DeliveryDriver) =>
    submit(() => {
      // Set inside the submitted work, so the highlighted row changes together with the driver
      // that is really being sent.
      setPickedId(driver.id)
      return onPick(driver)
    })
  // The picked id is not cleared after a failure. That does no harm, because dimming also asks for
  // `isBusy`, and the next pick overwrites it.
  return (
    <>
      <View>
        {drivers.map((driver) => (
          <DriverRow
            key={driver.id}
            driver={driver}
            disabled={isBusy}
            isDimmed={isBusy && driver.id !== pickedId}
            onPress={() => pick(driver)}
          />
        ))}
      </View>
      <RefusalNote text={error} />
    </>
  )
}

/**
 * An employee is known by his `employeeId`; a driver without one is shown as a member of the team.
 */
export const driverKind = ({ employeeId }: DeliveryDriver) => (employeeId ? 'موظف' : 'عضو في الفريق')

type DriverRowProps = {
  driver: DeliveryDriver
  disabled: boolean
  isDimmed: boolean
  onPress: () => void
}

/**
 * `disabled` and `isDimmed` are separate so that the picked row stays at full strength while it
 * cannot be pressed. The phone is drawn only when there is one.
 */
function DriverRow({ driver, disabled, isDimmed, onPress }: DriverRowProps) {
  const { c } = useTheme()
  const { name, phone } = driver
  return (
    <Pressable
      role="button"
      aria-label={`خرج مع ${name}`}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.row,
        { borderColor: c.ruleSoft },
        pressed && { backgroundColor: c.paperAlt },
        isDimmed && styles.dimmed,
      ]}
    >
      <Avatar name={name} />
      <View style={styles.words}>
        <Text bold numberOfLines={1}>
          {name}
        </Text>
        <Muted size={12.5}>{driverKind(driver)}</Muted>
      </View>
      {phone && (
        <Num size={13} tone={c.muted}>
          {phone}
        </Num>
      )}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 60,
    marginHorizontal: -16,
    paddingHorizontal: 16,
    paddingVertical: 6,
    borderTopWidth: StyleSheet.hairlineWidth,
    outlineOffset: -2,
  },
  words: { flex: 1 },
  dimmed: { opacity: 0.5 },
})
