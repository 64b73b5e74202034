/*
 * Edits a category's name in place of its row. The draft lives in local state, is saved under the
 * same id and kind, and the editor closes once the save has gone through act.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { savePfCategory } from '@/books/personal/categories'
import type { PersonalCategory } from '@/core/personal/categories'
import { FlowScope } from '@/ui/flow/FlowScope'
import { RenameLine } from '@/ui/forms/RenameLine'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import type { Act } from './CategoriesScreen'

type CategoryRenameProps = { category: PersonalCategory; act: Act; onClose: () => void }

/** The row of a category while its name is changed. */
export function CategoryRename({ category, act, onClose }: CategoryRenameProps) {
  const { id, kind } = category
  const [name, setName] = useState(category.name)
  // True only while the draft differs from the stored name, so typing the old name back lifts the
  // question.
  useLeaveQuestion(name !== category.name)
  const save = async () => {
    // A falsy result from act keeps the editor open with the typed name still in it.
    if (await act(() => savePfCategory({ id, name, kind }))) onClose()
  }
  return (
    <FlowScope>
      <View style={styles.row}>
        <RenameLine label="اسم التصنيف" name={name} onChange={setName} onSave={save} onCancel={onClose} />
      </View>
    </FlowScope>
  )
}

const styles = StyleSheet.create({
  row: { padding: 12 },
})
