/*
 * Edits one expense category in place: its name and, where the projects module is on, the budget
 * heading its costs fall under. Both are kept as local drafts until saving, which runs through the
 * `act` of the parent list.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { saveCategory, setCategoryCostKind } from '@/books/expenses/categories'
import type { Category } from '@/core/expenses/category'
import { COST_KINDS, type CostKind, costKindLabel } from '@/core/projects/costKinds'
import { useHasModule } from '@/store/views/settings'
import { RenameLine } from '@/ui/forms/RenameLine'
import { Picker } from '@/ui/pickers/Picker'
import type { Act } from './ExpenseCategories'

type CategoryEditorProps = { category: Category; act: Act; onClose: () => void }

/** The empty text stands for the other costs, which need no mark. */
const KIND_OPTIONS = [
  { value: '' as const, label: costKindLabel('other') },
  ...COST_KINDS.filter(({ value }) => value !== 'other'),
]

export function CategoryEditor({ category, act, onClose }: CategoryEditorProps) {
  const hasProjects = useHasModule('projects')
  const { id, costKind } = category
  const [name, setName] = useState(category.name)
  // A stored 'other' and a missing kind both start on the first option, so the picker shows them
  // alike.
  const [kind, setKind] = useState<CostKind | ''>(costKind === 'other' ? '' : (costKind ?? ''))

  const save = () => {
    // A name of spaces alone is ignored, and the editor stays open.
    if (!name.trim()) return
    act(async () => {
      await saveCategory(name, 'expense', id)
      const chosen = kind || undefined
      // The kind is written only when it differs from the stored one. `onClose` comes after both
      // writes, so a failed write leaves the editor open with its drafts.
      if (hasProjects && chosen !== costKind) await setCategoryCostKind(id, chosen)
      onClose()
    })
  }

  return (
    <View style={styles.editor}>
      <RenameLine label="اسم النوع" name={name} onChange={setName} onSave={save} onCancel={onClose} />
      {hasProjects && (
        <Picker
          label="بنده في ميزانية المشاريع"
          value={kind}
          options={KIND_OPTIONS}
          onChange={setKind}
          flow={false}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  editor: { gap: 10, padding: 12 },
})
