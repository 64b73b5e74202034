/*
 * Shows a member the expenses found for the uid he acts as, one card each, with the form for a new
 * one folded into the head of the list. The header button, the empty list and a project or
 * property handed in can each open that form. A save or a cancel folds it again and clears what it
 * was filed to. A save also raises a notice with the new title, while the rows come from the store
 * hook and not from the form.
 */
import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { Expense } from '@/core/expenses/expense'
import { paidByLabel } from '@/core/money/paymentMethods'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { formatMoney } from '@/core/values/money'
import { ExpenseForm, type ExpenseFormHandle } from '@/features/expenses/editor/ExpenseForm'
import { useActingUid } from '@/store/team/capabilities'
import { useExpenseCategories } from '@/store/views/lists'
import { useSettings } from '@/store/views/settings'
import { useOwnExpenses } from '@/store/views/takings'
import { useViewAs } from '@/store/writes/viewAs'
import { IconButton } from '@/ui/controls/IconButton'
import { LineIcon } from '@/ui/icons/LineIcon'
import { UndoBar } from '@/ui/notices/UndoBar'
import { Card } from '@/ui/page/Card'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { RecordList } from '@/ui/rows/RecordList'
import { Day } from '@/ui/text/Day'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type OwnExpensesProps = { projectId?: RecordId; propertyId?: RecordId }

/**
 * Archived categories are included, so that an older expense filed to one still gets its name on
 * the card.
 */
const EVERY_CATEGORY = { includeArchived: true }

const idOf = ({ id }: Expense) => id

/** For a member who pays small sums out of the drawer: what he paid himself, which only a manager can change. */
export function OwnExpenses({ projectId, propertyId }: OwnExpensesProps) {
  const { c } = useTheme()
  const expenses = useOwnExpenses(useActingUid())
  const categories = byId(useExpenseCategories(EVERY_CATEGORY))
  // Anything but null here takes away each way to the form: the header button, the opening at the
  // start and the action of the empty list.
  const mayWrite = useViewAs() === null
  // What the first form is filed to. A later one starts empty.
  const [filed, setFiled] = useState<OwnExpensesProps>({ projectId, propertyId })
  // Starts open only where the page was given a project or a property. It is an initial state,
  // read once, so later props change neither this nor what the form is filed to.
  const [isOpen, setOpen] = useState(mayWrite && Boolean(projectId || propertyId))
  // The time serves as the key of the bar, so that two expenses with the same title in a row mount
  // two bars and the second does not go on with the first one's state.
  const [notice, setNotice] = useState<{ key: number; message: string }>()
  const form = useRef<ExpenseFormHandle>(null)

  // Without the reset of the filing, the next form would be filed to the first project or property
  // again.
  const close = () => {
    setOpen(false)
    setFiled({})
  }
  // With the form open, a press goes through the form's own leave, which gets close as the step to
  // go on with. Calling close directly would pass over whatever the form does first. Where writing
  // is not allowed the value is false, and the header has no action.
  const formButton = mayWrite && (
    <IconButton
      label={isOpen ? 'إغلاق' : 'مصروف جديد'}
      onPress={isOpen ? () => form.current?.leave(close) : () => setOpen(true)}
    >
      <LineIcon name={isOpen ? 'close' : 'plus'} size={20} color={c.inkSoft} />
    </IconButton>
  )
  const head = (
    <View style={styles.head}>
      {isOpen && (
        <ExpenseForm
          ref={form}
          mode={{ kind: 'new', ...filed }}
          onSaved={({ title }) => {
            // The expense is saved by now, so the form is closed directly and not through leave.
            close()
            setNotice({ key: Date.now(), message: title })
          }}
          onCancel={close}
        />
      )}
      <Muted>يُسجَّل كل مصروف باسمك. تعديله أو حذفه لصاحب النشاط أو المدير.</Muted>
    </View>
  )

  return (
    <Screen>
      <PageHeader title="المصروفات" subtitle="ما تدفعه من الصندوق، باسمك" back action={formButton} />
      <RecordList
        hasFields
        rows={expenses}
        keyOf={idOf}
        head={head}
        empty={
          <EmptyState
            icon="wallet"
            title="لم تسجّل مصروفًا بعد"
            body="سجّل ما تدفعه من الصندوق، مثل أجرة توصيل أو يومية عامل."
            action="مصروف جديد"
            onAction={mayWrite && !isOpen ? () => setOpen(true) : undefined}
          />
        }
      >
        {(expense) => (
          <OwnExpenseCard expense={expense} category={categories.get(expense.categoryId ?? '')?.name} />
        )}
      </RecordList>
      {notice && <UndoBar key={notice.key} message={notice.message} onDismiss={() => setNotice(undefined)} />}
    </Screen>
  )
}

function OwnExpenseCard({ expense, category }: { expense: Expense; category: string | undefined }) {
  const { c } = useTheme()
  const settings = useSettings()
  // An empty label or a missing category is dropped before the join, so that no separator is left
  // standing for it.
  const facts = [paidByLabel(expense, settings), category].filter(Boolean)
  // The title falls back from the note to the category and then to a fixed word. An empty note
  // falls through like a missing one, because of the || between them.
  return (
    <Card style={styles.card}>
      <View style={styles.words}>
        <Text bold numberOfLines={1}>
          {expense.note || category || 'مصروف'}
        </Text>
        <Muted size={12}>
          <Day of={expense.date} size={12} tone={c.muted} />
          {` · ${facts.join(' · ')}`}
        </Muted>
      </View>
      <Num bold size={17} tone={c.debt}>
        {formatMoney(expense.amount, settings.decimals)}
      </Num>
    </Card>
  )
}

const styles = StyleSheet.create({
  head: { gap: 12, paddingHorizontal: 16, paddingBottom: 12 },
  card: { flexDirection: 'row', alignItems: 'center', gap: 12, marginBottom: 10 },
  words: { flex: 1 },
})
