/*
 * Lists the numbers of received devices: the registered ones first, then a set of fields for each
 * new entry, then the buttons to scan or type another. It keeps no entries itself. Each edit,
 * removal or addition builds a new list and passes it to `onChange`, and shows once the owner
 * hands that list back. Registered devices cannot be edited in place and at most open a form of
 * their own.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { imeiChecks, normalizeSerial, type SerialUnit, unitNumbers } from '@/core/stock/serials'
import { Button } from '@/ui/controls/Button'
import { Hint } from '@/ui/forms/Hint'
import { Input } from '@/ui/forms/Input'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { RowPress } from '@/ui/rows/RecordRow'
import { SCAN_LABEL } from '@/ui/scanner/ScanButton'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { numberField } from './numberField'
import { blankEntry, isFilled, type SerialEntry } from './serialEntries'

/**
 * Serves as placeholder and, together with the position of the device, as the label read aloud, so
 * that several rows can be told apart.
 */
const FIRST = 'IMEI 1 أو الرقم التسلسلي'
const SECOND = 'IMEI 2 (اختياري)'
/**
 * Only the label read aloud. The placeholder of the field is longer, as it gives an example too.
 */
const NOTE = 'ملاحظة (اختياري)'

type SerialEntriesProps = {
  /** Those that are registered already. */
  existing: readonly SerialUnit[]
  /** Opens the form that puts one of those right. Absent for whoever may not change them. */
  onCorrect?: ((unit: SerialUnit) => void) | undefined
  /**
   * Each needs a key of its own that stays the same while it is edited, since changes and removals
   * find their entry by it.
   */
  entries: readonly SerialEntry[]
  /** How many devices there are to number. */
  bought: number
  /**
   * Gets the whole new list, not just the entry that changed.
   */
  onChange: (entries: readonly SerialEntry[]) => void
  /** Opens the camera. Its owner knows which other numbers a new one may not repeat. */
  onScan: () => void
}

/** The numbers of received devices, one row for each. Its owner keeps them. */
export function SerialEntries(props: SerialEntriesProps) {
  const { existing, onCorrect, entries, bought, onChange, onScan } = props
  const { c } = useTheme()
  // Blank entries do not count. With 2 registered devices, 3 entries of which one is blank, and 5
  // bought, the title says 4 of 5. Nothing here stops the count from passing the number bought.
  const numbered = existing.length + entries.filter(isFilled).length
  // Swaps the one entry with the same key and leaves the others, and their order, as they are.
  const change = (changed: SerialEntry) =>
    onChange(entries.map((entry) => (entry.key === changed.key ? changed : entry)))

  // Entries are counted on from the registered devices: after 2 of those, the first entry is
  // device 3 and gets a line above it, which only the very first device goes without. The count in
  // the title is left out while nothing is bought.
  return (
    <View style={styles.block}>
      <View style={styles.title}>
        <Text bold size={12} tone={c.inkSoft}>
          الأرقام التسلسلية
        </Text>
        {bought > 0 && <Muted size={12}>{`(${numbered} من ${bought})`}</Muted>}
      </View>
      {existing.map((unit) => (
        <Registered key={unit.id} unit={unit} onCorrect={onCorrect && (() => onCorrect(unit))} />
      ))}
      {entries.map((entry, at) => (
        <EntryFields
          key={entry.key}
          entry={entry}
          position={existing.length + at + 1}
          isFirst={existing.length + at === 0}
          onChange={change}
          onRemove={() => onChange(entries.filter(({ key }) => key !== entry.key))}
        />
      ))}
      <View style={styles.buttons}>
        <Button
          variant="ghost"
          icon={<FlatIcon name="camera" size={18} color={c.accentFg} />}
          onPress={onScan}
          style={[styles.add, { borderColor: c.rule }]}
        >
          {SCAN_LABEL}
        </Button>
        <Button
          variant="ghost"
          icon={<LineIcon name="plus" size={14} color={c.accentFg} />}
          onPress={() => onChange([...entries, blankEntry()])}
          style={[styles.add, { borderColor: c.rule }]}
        >
          اكتب رقمًا
        </Button>
      </View>
    </View>
  )
}

/**
 * Without `onCorrect` the row only informs: it has no press handler, no pen and no minimum height
 * for touch.
 */
function Registered({ unit, onCorrect }: { unit: SerialUnit; onCorrect: (() => void) | undefined }) {
  const { c } = useTheme()
  return (
    <RowPress
      accessibilityLabel={`عدّل الجهاز ${unit.serial}`}
      onPress={onCorrect}
      style={[styles.known, onCorrect && styles.target, { backgroundColor: c.paperAlt }]}
      pressedStyle={styles.pressed}
    >
      <View style={styles.grow}>
        <Num size={13}>{unitNumbers(unit)}</Num>
        {unit.note ? <Muted size={12}>{unit.note}</Muted> : null}
      </View>
      {onCorrect && <FlatIcon name="pen-new-square" size={16} color={c.inkSoft} />}
    </RowPress>
  )
}

type EntryFieldsProps = {
  entry: SerialEntry
  /** Among all the devices of the line, counted from 1. */
  position: number
  /**
   * Refers to all devices of the line, so it is false for the first entry when registered ones
   * stand above.
   */
  isFirst: boolean
  /**
   * Expects the complete entry. Each field spreads the old one and replaces its own value, which
   * keeps the key.
   */
  onChange: (entry: SerialEntry) => void
  onRemove: () => void
}

/**
 * An entry that starts out blank takes the focus as it appears, ready for typing. One that arrives
 * with a number, as from a scan, does not.
 */
function EntryFields({ entry, position, isFirst, onChange, onRemove }: EntryFieldsProps) {
  const { c } = useTheme()
  // The style given after the spread would replace the one from `numberField`, so that one is put
  // in again beside `grow`. The IMEI check runs on the normalized first number only, and merely
  // shows a hint: the entry is passed on whatever it says, as a serial number need not be an IMEI.
  return (
    <View
      style={[styles.entry, !isFirst && { borderTopWidth: StyleSheet.hairlineWidth, borderColor: c.rule }]}
    >
      <View style={styles.first}>
        <Input
          {...numberField(entry.serial)}
          aria-label={`${FIRST}، جهاز ${position}`}
          placeholder={FIRST}
          autoFocus={entry.serial === ''}
          onChangeText={(serial) => onChange({ ...entry, serial })}
          style={[numberField(entry.serial).style, styles.grow]}
        />
        <Pressable
          role="button"
          aria-label="احذف هذا الرقم"
          onPress={onRemove}
          style={({ pressed }) => [styles.remove, pressed && styles.pressed]}
        >
          <LineIcon name="close" size={16} color={c.inkSoft} />
        </Pressable>
      </View>
      {!imeiChecks(normalizeSerial(entry.serial)) && (
        <Hint tone={c.warn}>تأكّد من الرقم: لا يطابق شكل رقم IMEI الصحيح.</Hint>
      )}
      <Input
        {...numberField(entry.serial2)}
        aria-label={SECOND}
        placeholder={SECOND}
        onChangeText={(serial2) => onChange({ ...entry, serial2 })}
      />
      <Input
        aria-label={NOTE}
        placeholder="ملاحظة (اختياري)، مثال: مستعمل، البطارية 86%"
        value={entry.note}
        onChangeText={(note) => onChange({ ...entry, note })}
      />
    </View>
  )
}

/**
 * The remove button is a full touch target although its icon is small, and `target` gives the same
 * height to registered rows, but only to those that can be pressed.
 */
const styles = StyleSheet.create({
  block: { gap: 8 },
  title: { flexDirection: 'row', gap: 6 },
  known: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: 10,
  },
  target: { minHeight: TOUCH_TARGET },
  entry: { gap: 6, paddingTop: 8 },
  first: { flexDirection: 'row', alignItems: 'center' },
  grow: { flex: 1 },
  remove: { width: TOUCH_TARGET, height: TOUCH_TARGET, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.5 },
  buttons: { flexDirection: 'row', gap: 8 },
  add: { flex: 1, paddingHorizontal: 8, borderWidth: 1, borderStyle: 'dashed' },
})
