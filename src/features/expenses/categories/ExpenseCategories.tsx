/** The kinds of expenses, each an account of the books: added, renamed, hidden, and deleted while unused. */
import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { ensureExpenseCategory } from '@/books/expenses/categories'
import type { RecordId } from '@/core/records/record'
import { ManagersOnly } from '@/features/expenses/ManagersOnly'
import { useExpenseCategories, useExpenseSchedules, useExpenses } from '@/store/views/lists'
import { Button } from '@/ui/controls/Button'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { refusalText } from '@/ui/notices/refusals'
import { UndoBar } from '@/ui/notices/UndoBar'
import { Card } from '@/ui/page/Card'
import { EmptyState } from '@/ui/page/EmptyState'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { CategoryEditor } from './CategoryEditor'
import { CategoryLine } from './CategoryLine'

const TITLE = 'أنواع المصروفات'

/** Runs a change, and then says what it did. */
export type Act = (change: () => Promise<unknown>, done?: string) => Promise<void>

/**
 * CategoriesPage is a component of its own, so its hooks and state start only once ManagersOnly
 * renders its children.
 */
export function ExpenseCategories() {
  return (
    <ManagersOnly title={TITLE}>
      <CategoriesPage />
    </ManagersOnly>
  )
}

/**
 * Holds the one refusal and the one notice of the page. The adding card and the list both receive
 * `act`, so a change from either reports in the same place.
 */
function CategoriesPage() {
  const { bottom } = useSafeAreaInsets()
  const [error, setError] = useState<string>()
  const [notice, setNotice] = useState<{ key: number; message: string }>()

  // A failed change ends here as a refusal text and is not thrown on, so callers may leave the
  // returned promise unawaited. The success message is skipped then, and an earlier notice stays
  // until it is dismissed.
  const act: Act = async (change, done) => {
    // Cleared before the attempt, or an old refusal would still stand beside a later success.
    setError(undefined)
    try {
      await change()
      // Adding two categories gives the same message twice. The new key makes React mount a fresh
      // bar for the second instead of keeping the first.
      if (done) setNotice({ key: Date.now(), message: done })
    } catch (failure) {
      setError(refusalText(failure, 'تعذّر الحفظ. حاول مجددًا.'))
    }
  }

  return (
    <Screen>
      <PageHeader title={TITLE} subtitle="كل نوع حساب في الدفاتر" back />
      <FormScroll contentContainerStyle={[styles.page, { paddingBottom: bottom + 96 }]}>
        <NewCategory act={act} />
        <RefusalNote text={error} />
        <CategoryList act={act} />
      </FormScroll>
      {notice && <UndoBar key={notice.key} message={notice.message} onDismiss={() => setNotice(undefined)} />}
    </Screen>
  )
}

function NewCategory({ act }: { act: Act }) {
  const [text, setText] = useState('')
  const name = text.trim()
  const add = () => {
    // The keyboard's submit also calls this and knows nothing of the disabled button, so a blank
    // name is stopped here as well.
    if (!name) return
    act(async () => {
      await ensureExpenseCategory(name)
      // Runs only after the category is stored. If that fails, the typed name stays in the field
      // for another try.
      setText('')
    }, 'أُضيف النوع')
  }
  return (
    <Card style={styles.add}>
      <Input
        aria-label="نوع جديد"
        placeholder="نوع جديد، مثل: صيانة"
        returnKeyType="done"
        maxLength={60}
        value={text}
        onChangeText={setText}
        onSubmitEditing={add}
        style={styles.rest}
      />
      <Button disabled={!name} onPress={add}>
        إضافة
      </Button>
    </Card>
  )
}

const EVERY_CATEGORY = { includeArchived: true }

function CategoryList({ act }: { act: Act }) {
  const { c } = useTheme()
  const categories = useExpenseCategories(EVERY_CATEGORY)
  const expenses = useExpenses()
  const schedules = useExpenseSchedules()
  // Stays undefined until both lists are read. Schedules count too: expenses under `fuel` and
  // `fuel` with a schedule under `rent` give the set of `fuel` and `rent`.
  const used = useMemo(
    () => expenses && schedules && new Set([...expenses, ...schedules].map(({ categoryId }) => categoryId)),
    [expenses, schedules],
  )
  // A single id, so at most one line is an editor: editing another closes the first.
  const [editedId, setEditedId] = useState<RecordId>()

  // Undefined means still loading, an empty list means there are none. This check must come first,
  // as `length` cannot be read from undefined.
  if (!categories) return <LoadingCard />
  if (categories.length === 0) {
    return (
      <EmptyState
        icon="folder"
        title="لا أنواع بعد"
        body="تُضاف الأنواع من هنا أو من خانة «نوع المصروف» عند تسجيل مصروف."
      />
    )
  }
  return (
    <Card style={styles.list}>
      {categories.map((category, at) => (
        <View key={category.id} style={at > 0 && [styles.ruled, { borderColor: c.ruleSoft }]}>
          {category.id === editedId ? (
            <CategoryEditor category={category} act={act} onClose={() => setEditedId(undefined)} />
          ) : (
            <CategoryLine
              category={category}
              // Until all is read, it may be in use.
              isUsed={!used || used.has(category.id)}
              act={act}
              onEdit={() => setEditedId(category.id)}
            />
          )}
        </View>
      ))}
    </Card>
  )
}

const styles = StyleSheet.create({
  page: { gap: 12, paddingHorizontal: 16 },
  add: { flexDirection: 'row', gap: 8 },
  rest: { flex: 1 },
  list: { padding: 0, overflow: 'hidden' },
  ruled: { borderTopWidth: StyleSheet.hairlineWidth },
})
