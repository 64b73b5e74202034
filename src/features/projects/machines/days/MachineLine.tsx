/*
 * Draws one machine's row for one day: a tick box, the machine's name and state, the whole or half
 * day, the hours and the price. The values and handlers come from useMachineDay, which is given
 * all the props; the row shows them and passes on presses, typing and blurs. A billed mark, or a
 * user who may not mark, locks the tick and the fields. Names leads to the machine's page and can
 * be pressed in a locked row too.
 */
import { router } from 'expo-router'
import { memo } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { isBilled, machineKind } from '@/core/projects/machines/equipment'
import { hoursText } from '@/core/projects/machines/machineMeter'
import type { ServiceState } from '@/core/projects/machines/machineService'
import type { RecordId } from '@/core/records/record'
import { formatMoney } from '@/core/values/money'
import { ServiceText } from '@/features/projects/machines/ServiceText'
import { StatusChip } from '@/features/projects/machines/StatusChip'
import { useSetting } from '@/store/views/settings'
import { Chip } from '@/ui/controls/Chip'
import { IconButton } from '@/ui/controls/IconButton'
import { Segmented } from '@/ui/controls/Segmented'
import { TickBox } from '@/ui/controls/TickBox'
import { NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { type MachineOnDay, useMachineDay } from './useMachineDay'

type MachineLineProps = MachineOnDay & {
  /** The name of the project that it is marked on, where it is another one. */
  elsewhere: string | undefined
  /**
   * Undefined and the state 'ok' look the same here: neither adds a line under the name.
   */
  service: ServiceState | undefined
  /**
   * False locks the row just as a billed mark does, but leaves the way to the machine's page and
   * any edit button working.
   */
  mayMark: boolean
  /** Absent for whoever may not change the machines. */
  onEdit?: (id: RecordId) => void
}

/**
 * The value answers "is it half a day?", so false is the whole day. It goes to chooseHalf as it
 * is.
 */
const PARTS = [
  { value: false, label: 'يوم' },
  { value: true, label: 'نصف' },
] as const

/** One machine on one day: whether it worked here, how long, and what that charges the project. */
export const MachineLine = memo(function MachineLine(props: MachineLineProps) {
  // The row is memoised, so it skips a render only while each prop keeps its identity. A caller
  // that makes a new onEdit or mark object on every render loses that.
  const { machine, mark, mayMark, onEdit } = props
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const line = useMachineDay(props)
  // Set where the hours make the price, as with 8 hours at 10_000 an hour. The row then spells out
  // that multiplication in place of the day choice, and the price field turns read-only, since a
  // typed price would contradict it.
  const { pricedBy } = line
  // A day without a mark has nothing that could be billed, so isBilled is asked only where there
  // is one.
  const isSettled = mark !== undefined && isBilled(mark)
  // Once billed, the day's hours and price are fixed for everybody, even for those who may mark.
  // The edit button does not look at this: it changes the machine, not the day.
  const isLocked = !mayMark || isSettled
  // False while the row is open, which a React Native style array skips.
  const fieldLook = isLocked && { color: c.muted, backgroundColor: c.paperAlt }
  return (
    <View style={[styles.machine, { borderColor: c.ruleSoft }]}>
      <View style={styles.line}>
        <Pressable
          role="checkbox"
          aria-label={machine.name}
          aria-checked={line.isHere}
          disabled={isLocked}
          onPress={line.tick}
          style={({ pressed }) => [styles.tick, (pressed || isLocked) && styles.dimmed]}
        >
          <TickBox on={line.isHere} size={26} />
        </Pressable>
        <Names {...props} isSettled={isSettled} />
        {onEdit && (
          <IconButton label={`عدّل ${machine.name}`} onPress={() => onEdit(machine.id)}>
            <FlatIcon name="pen-new-square" size={18} color={c.inkSoft} />
          </IconButton>
        )}
      </View>
      <View style={styles.controls}>
        <View style={styles.part}>
          {pricedBy ? (
            <Muted size={12.5}>
              {`${hoursText(pricedBy.hours)} × ${formatMoney(pricedBy.hourlyRate, decimals)} سعر الساعة`}
            </Muted>
          ) : (
            <Segmented options={PARTS} value={line.isHalf} readOnly={isLocked} onChange={line.chooseHalf} />
          )}
        </View>
        <NumericInput
          aria-label={`ساعات ${machine.name}`}
          placeholder="ساعات"
          flow={false}
          readOnly={isLocked}
          value={line.hours}
          onChangeText={line.setHours}
          onBlur={line.finishHours}
          style={[styles.hours, fieldLook]}
        />
        <NumericInput
          aria-label={`سعر يوم ${machine.name}`}
          placeholder="السعر"
          flow={false}
          readOnly={isLocked || pricedBy !== undefined}
          value={line.price}
          onChangeText={line.setPrice}
          onBlur={line.finishPrice}
          style={[styles.price, fieldLook, pricedBy && { backgroundColor: c.paperAlt }]}
        />
      </View>
      <RefusalNote text={line.error} />
    </View>
  )
})

/** They lead to the machine's own page. */
function Names({ machine, elsewhere, service, isSettled }: MachineLineProps & { isSettled: boolean }) {
  // Another project's name wins over everything else, as it tells why the machine may not be free.
  // Otherwise the kind is shown, and a machine of the company's own adds that it is charged to the
  // project. The out-of-service suffix is put after whichever text was chosen.
  const where = elsewhere
    ? `اليوم في ${elsewhere}`
    : machine.owned
      ? `${machineKind(machine)} · تحميل على المشروع`
      : machineKind(machine)
  // StatusChip is not given `always`, so a working machine shows no status chip, and a row with
  // nothing special keeps an empty chip line.
  return (
    <Pressable
      role="button"
      aria-label={`سجل ${machine.name}`}
      onPress={() => router.push({ pathname: '/machine/[id]', params: { id: machine.id } })}
      style={({ pressed }) => [styles.names, pressed && styles.dimmed]}
    >
      <Text bold numberOfLines={3}>
        {machine.name}
      </Text>
      <Muted size={12}>{machine.active ? where : `${where} · خارج الخدمة`}</Muted>
      {service && service.state !== 'ok' && <ServiceText state={service} />}
      <View style={styles.chips}>
        {isSettled && <Chip tone="paid">سُجّلت</Chip>}
        <StatusChip machine={machine} />
      </View>
    </Pressable>
  )
}

/**
 * The tick's marginStart of -14 undoes the row's horizontal padding of 14, and its paddingStart of
 * 14 brings the box back into line. Change the three together.
 */
const styles = StyleSheet.create({
  machine: { gap: 6, paddingHorizontal: 14, paddingVertical: 8, borderTopWidth: StyleSheet.hairlineWidth },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  // As far as the panel's edge, for a thumb that does not aim.
  tick: {
    alignSelf: 'stretch',
    justifyContent: 'center',
    minWidth: TOUCH_TARGET + 10,
    minHeight: TOUCH_TARGET + 4,
    marginStart: -14,
    paddingStart: 14,
  },
  dimmed: { opacity: 0.5 },
  names: { flex: 1, minHeight: TOUCH_TARGET, justifyContent: 'center' },
  chips: { flexDirection: 'row', gap: 6 },
  controls: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  part: { flex: 1 },
  hours: { width: 76, textAlign: 'center' },
  price: { width: 92, textAlign: 'center' },
})
