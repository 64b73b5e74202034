import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { saveCategory, setCategoryCostKind } from '@/books/expenses/categories'
import type { Category } from '@/core/expenses/category'
import { COST_KINDS, type CostKind, costKindLabel } from '@/core/projects/costKinds'
import { useHasModule } from '@/store/views/settings'
import { IconButton } from '@/ui/controls/IconButton'
import { Input } from '@/ui/forms/Input'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Picker } from '@/ui/pickers/Picker'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Act } from './ExpenseCategories'

type CategoryEditorProps = { category: Category; act: Act; onClose: () => void }

/** The empty text stands for the other costs, which need no mark. */
const KIND_OPTIONS = [
  { value: '' as const, label: costKindLabel('other') },
  ...COST_KINDS.filter(({ value }) => value !== 'other'),
]

export function CategoryEditor({ category, act, onClose }: CategoryEditorProps) {
  const { c } = useTheme()
  const hasProjects = useHasModule('projects')
  const { id, costKind } = category
  const [name, setName] = useState(category.name)
  const [kind, setKind] = useState<CostKind | ''>(costKind === 'other' ? '' : (costKind ?? ''))

  const save = () => {
    if (!name.trim()) return
    act(async () => {
      await saveCategory(name, 'expense', id)
      const chosen = kind || undefined
      if (hasProjects && chosen !== costKind) await setCategoryCostKind(id, chosen)
      onClose()
    })
  }

  return (
    <View style={styles.editor}>
      <View style={styles.line}>
        <Input
          autoFocus
          aria-label="اسم النوع"
          returnKeyType="done"
          maxLength={60}
          value={name}
          onChangeText={setName}
          onSubmitEditing={save}
          style={styles.rest}
        />
        <IconButton label="حفظ الاسم" onPress={save}>
          <LineIcon name="check" color={c.paid} stroke={2.6} />
        </IconButton>
        <IconButton label="إلغاء" onPress={onClose}>
          <LineIcon name="close" color={c.inkSoft} />
        </IconButton>
      </View>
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
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  rest: { flex: 1 },
})
