/*
 * Lets the user type, add and remove the work items of a batch. The rows belong to the parent:
 * nothing is kept here, and each edit builds a new list and hands it up through onChange. A row
 * reports only the field that changed, and the list merges it into that row. Nothing is checked or
 * parsed at this stage, so the rows may hold unfinished text.
 */
import { StyleSheet, View } from 'react-native'

import { IconButton } from '@/ui/controls/IconButton'
import { Input, NumericInput } from '@/ui/forms/Input'
import { TextLink } from '@/ui/forms/TextLink'
import { LineIcon } from '@/ui/icons/LineIcon'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { emptyWorkItem, type WorkItemDraft } from './workItemDrafts'

type WorkItemsEditorProps = {
  value: readonly WorkItemDraft[]
  /** Is handed the whole list. */
  onChange: (rows: readonly WorkItemDraft[]) => void
}

/** The rows in which the work of one batch is typed. */
export function WorkItemsEditor({ value: rows, onChange }: WorkItemsEditorProps) {
  // Rows are found by identity, so the list passed in must hold the same objects that were
  // rendered. Typing a unit replaces that one row by a copy and leaves the others as they are. The
  // id stays the same through edits, and as the key it keeps the inputs mounted while typing.
  // Removing the last row leaves an empty list, to which the link can still add.
  return (
    <View style={styles.rows}>
      {rows.map((row) => (
        <WorkItemRow
          key={row.id}
          row={row}
          onChange={(fields) =>
            onChange(rows.map((other) => (other === row ? { ...row, ...fields } : other)))
          }
          onRemove={() => onChange(rows.filter((other) => other !== row))}
        />
      ))}
      <TextLink label="أضف بندًا" onPress={() => onChange([...rows, emptyWorkItem()])} />
    </View>
  )
}

type WorkItemRowProps = {
  row: WorkItemDraft
  /**
   * Carries just the edited field, such as { qty }. The other fields are filled in from the row by
   * the list.
   */
  onChange: (fields: Partial<WorkItemDraft>) => void
  onRemove: () => void
}

function WorkItemRow({ row, onChange, onRemove }: WorkItemRowProps) {
  const { c } = useTheme()
  return (
    <View style={[styles.row, { borderColor: c.ruleSoft }]}>
      <View style={styles.line}>
        <Input
          aria-label="اسم البند"
          placeholder="البند، مثل: صب القواعد"
          value={row.name}
          onChangeText={(name) => onChange({ name })}
          style={styles.wide}
        />
        <IconButton label="احذف البند" onPress={onRemove}>
          <LineIcon name="close" size={16} color={c.inkSoft} />
        </IconButton>
      </View>
      <View style={styles.line}>
        <NumericInput
          aria-label="الكمية"
          placeholder="الكمية"
          value={row.qty}
          onChangeText={(qty) => onChange({ qty })}
          style={styles.wide}
        />
        <Input
          aria-label="الوحدة"
          placeholder="الوحدة"
          value={row.unit}
          onChangeText={(unit) => onChange({ unit })}
          style={styles.wide}
        />
      </View>
      <NumericInput
        aria-label="المبلغ المخطط"
        placeholder="المبلغ المخطط"
        value={row.planned}
        onChangeText={(planned) => onChange({ planned })}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  rows: { gap: 14 },
  row: { gap: 8, paddingBottom: 14, borderBottomWidth: StyleSheet.hairlineWidth },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  wide: { flex: 1 },
})
