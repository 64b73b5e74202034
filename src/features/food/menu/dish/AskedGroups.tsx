/*
 * Lists the modifier groups linked to a dish and lets them be reordered, unlinked or added to.
 * Each action builds the complete new list of ids from the one on screen and saves it in place of
 * the old one; there is no local copy, so the rows change when the stored entry does. The picker
 * below offers just the groups that are not linked yet, and without mayChange the rows are for
 * reading only.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { saveMenuRow } from '@/books/food/menu'
import type { ModifierGroup } from '@/core/catalogue/menu'
import { recordsWith } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { writeMenu } from '@/features/food/menu/writeMenu'
import { IconButton } from '@/ui/controls/IconButton'
import { LineIcon } from '@/ui/icons/LineIcon'
import { alertRefusal } from '@/ui/notices/refusals'
import { Picker } from '@/ui/pickers/Picker'
import { Group, Section } from '@/ui/settings/Group'
import { Row } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { DishProps } from './DishPage'

const labelsOf = ({ options }: ModifierGroup) => options.map(({ label }) => label).join('، ')

/** The groups of options that the cashier is asked with the dish, in their order. */
export function AskedGroups({ dish, entry, groups, mayChange }: DishProps) {
  // A dish with no entry yet has no linked groups, hence the empty list.
  const asked = recordsWith(entry?.groups ?? [], groups)
  // includes compares by reference, so this holds as long as recordsWith hands back the very
  // objects found in groups.
  const others = groups.filter((group) => !asked.includes(group))
  // Taken from asked and not from entry.groups, so that place means the same in the rows and in
  // the list that is saved.
  const ids = asked.map(({ id }) => id)
  // Catches its own refusal and shows it, so the buttons can call it without waiting for the
  // result.
  const save = (next: readonly RecordId[]) =>
    writeMenu(() => saveMenuRow(dish.id, { groups: next })).catch((error) => alertRefusal(error))
  // A newly linked group goes to the end and is asked last.
  const link = (id: RecordId) => save([...ids, id])

  return (
    <>
      <Section>الاختيارات</Section>
      <Group>
        {asked.length === 0 && <Row label="لا اختيارات" hint="يضيفه الكاشير إلى الفاتورة بلمسة واحدة" />}
        {asked.map((group, place) => (
          <AskedGroup
            key={group.id}
            group={group}
            divided={place > 0}
            isFirst={place === 0}
            isLast={place === ids.length - 1}
            mayChange={mayChange}
            onMove={(by) => save(moved(ids, place, place + by))}
            onRemove={() => save(ids.filter((id) => id !== group.id))}
          />
        ))}
        {mayChange && (
          <Row divided icon="document-add" label="مجموعة جديدة" onPress={() => router.push('/menu/group')} />
        )}
      </Group>
      {mayChange && others.length > 0 && (
        <View style={styles.link}>
          <Picker
            flow={false}
            title="اربط مجموعة"
            placeholder="اربط مجموعة بالصنف"
            value={undefined}
            options={others.map((group) => ({ value: group.id, label: group.name, detail: labelsOf(group) }))}
            onChange={link}
          />
        </View>
      )}
    </>
  )
}

/**
 * Returns a new list with one id moved; the given list stays untouched. Moving from 2 to 1 in [a,
 * b, c] first leaves [a, b], then puts c in at 1 and gives [a, c, b].
 */
function moved(ids: readonly RecordId[], from: number, to: number): RecordId[] {
  const next = ids.filter((_, place) => place !== from)
  // A negative place would count from the end: moving a from 0 to -1 in [a, b, c] would give [b,
  // a, c]. The disabled arrows on the first and last rows keep such a move from being asked for.
  next.splice(to, 0, ...ids.slice(from, from + 1))
  return next
}

type AskedGroupProps = {
  group: ModifierGroup
  divided: boolean
  isFirst: boolean
  isLast: boolean
  mayChange: boolean
  /**
   * A step towards the front is -1 and one towards the end is 1; the parent adds it to the row's
   * place.
   */
  onMove: (by: -1 | 1) => void
  onRemove: () => void
}

function AskedGroup({ group, divided, isFirst, isLast, mayChange, onMove, onRemove }: AskedGroupProps) {
  const { c } = useTheme()
  return (
    <View
      style={[styles.group, divided && { borderTopWidth: StyleSheet.hairlineWidth, borderColor: c.ruleSoft }]}
    >
      <View style={styles.words}>
        <Text bold numberOfLines={1}>
          {group.name}
        </Text>
        <Muted size={12}>{labelsOf(group)}</Muted>
      </View>
      {mayChange && (
        <>
          <IconButton label="قدّمها" disabled={isFirst} onPress={() => onMove(-1)}>
            <LineIcon name="up" color={c.inkSoft} />
          </IconButton>
          <IconButton label="أخّرها" disabled={isLast} onPress={() => onMove(1)}>
            <LineIcon name="down" color={c.inkSoft} />
          </IconButton>
          <IconButton label={`أزِل ${group.name} من الصنف`} onPress={onRemove}>
            <LineIcon name="close" size={16} color={c.debt} />
          </IconButton>
        </>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  group: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 14, paddingVertical: 12 },
  words: { flex: 1 },
  link: { marginTop: 10 },
})
