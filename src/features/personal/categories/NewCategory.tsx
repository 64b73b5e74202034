/*
 * Offers a one-line form that adds a category of the given kind. The typed name drives the tile's
 * icon, the leave question and whether adding is possible. Both the button and the keyboard's done
 * key end in the same add function, which saves through act, clears the field and then tells the
 * parent.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import { savePfCategory } from '@/books/personal/categories'
import type { PfCategoryKind } from '@/core/personal/categories'
import { categoryIcon } from '@/core/personal/icons'
import { newId } from '@/core/records/record'
import { PfTile } from '@/features/personal/pieces/PfTile'
import { Button } from '@/ui/controls/Button'
import { FlowScope } from '@/ui/flow/FlowScope'
import { Input } from '@/ui/forms/Input'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { Card } from '@/ui/page/Card'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import type { Act } from './CategoriesScreen'

type NewCategoryProps = { kind: PfCategoryKind; act: Act; onAdded: () => void }

/** The picture follows the name while it is typed. */
export function NewCategory({ kind, act, onAdded }: NewCategoryProps) {
  const [name, setName] = useState('')
  const { isBusy, run } = useOneAtATime()
  // A name of spaces alone counts as empty, so it neither enables the button nor raises the leave
  // question.
  const isEmpty = name.trim() === ''
  useLeaveQuestion(!isEmpty)

  const add = () => {
    // The done key calls add directly, past the disabled button, so the check is needed here too.
    if (isEmpty) return
    void run(async () => {
      // The id is made per attempt. If act answers falsy, the typed name stays in the field and
      // onAdded is not called.
      if (!(await act(() => savePfCategory({ id: newId(), name, kind })))) return
      setName('')
      onAdded()
    })
  }
  return (
    <FlowScope>
      <Card style={styles.card}>
        <PfTile icon={categoryIcon({ id: '', name, kind })} size={44} />
        <Input
          aria-label="تصنيف جديد"
          placeholder={kind === 'expense' ? 'مثل: القهوة' : 'مثل: إيجار يصلني'}
          returnKeyType="done"
          maxLength={60}
          value={name}
          onChangeText={setName}
          onSubmitEditing={add}
          style={styles.rest}
        />
        <Button busy={isBusy} disabled={isEmpty} onPress={add}>
          أضف
        </Button>
      </Card>
    </FlowScope>
  )
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'center', gap: 8, padding: 12 },
  rest: { flex: 1 },
})
