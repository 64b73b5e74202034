import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { savePfCategory } from '@/books/personal/categories'
import type { PersonalCategory } from '@/core/personal/categories'
import { IconButton } from '@/ui/controls/IconButton'
import { FlowScope } from '@/ui/flow/FlowScope'
import { Input } from '@/ui/forms/Input'
import { LineIcon } from '@/ui/icons/LineIcon'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Act } from './CategoriesScreen'

type CategoryRenameProps = { category: PersonalCategory; act: Act; onClose: () => void }

/** The row of a category while its name is changed. */
export function CategoryRename({ category, act, onClose }: CategoryRenameProps) {
  const { c } = useTheme()
  const { id, kind } = category
  const [name, setName] = useState(category.name)
  useLeaveQuestion(name !== category.name)
  const save = async () => {
    if (await act(() => savePfCategory({ id, name, kind }))) onClose()
  }
  return (
    <FlowScope>
      <View style={styles.line}>
        <Input
          autoFocus
          aria-label="اسم التصنيف"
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
    </FlowScope>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 8, padding: 12 },
  rest: { flex: 1 },
})
