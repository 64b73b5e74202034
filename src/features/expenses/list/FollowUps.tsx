/*
 * Decides whether a saved expense calls for one more question, and asks it. followUpOf turns the
 * saved result into at most one follow-up, which the caller holds and hands to FollowUpSheet. A
 * yes runs the matching change through the given changes, whose notice then tells what was done; a
 * no only closes the sheet.
 */
import { linkExpenseToOccurrence } from '@/books/expenses/postRuns'
import { changeScheduleAmount } from '@/books/expenses/runAmounts'
import type { ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import { linkCandidate, type ScheduleOccurrence } from '@/core/expenses/occurrences'
import { runTitle } from '@/core/expenses/runWords'
import { byId, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { NewAmount, SavedExpense } from '@/features/expenses/editor/useExpenseForm'
import { QuestionSheet } from '@/features/expenses/sheets/QuestionSheet'
import { useRecord } from '@/store/state/snapshot'
import { useMoneyText } from '@/store/views/moneyText'
import type { useScheduleContext } from '@/store/views/schedules'
import type { ExpenseChanges } from './useExpenseChanges'

export type FollowUp =
  | { readonly kind: 'amount'; readonly asked: NewAmount }
  | {
      /**
       * Carries its finished title, so the sheet can ask without looking up the schedule again.
       */
      readonly kind: 'link'
      readonly expenseId: RecordId
      readonly occ: ScheduleOccurrence
      readonly title: string
    }

/** What a saved expense leaves to be asked, if anything. */
export function followUpOf(
  { id, expense, askNewAmount, plain }: SavedExpense,
  schedules: Rows<ExpenseSchedule>,
  context: ReturnType<typeof useScheduleContext>,
): FollowUp | undefined {
  // The order matters: a new amount goes first, and an expense that raises it is not also matched
  // to a schedule.
  if (askNewAmount) return { kind: 'amount', asked: askNewAmount }
  // Schedules or a context that have not loaded mean no question, rather than a guess.
  if (!plain || !schedules || !context) return undefined
  const occ = linkCandidate({ ...expense, id }, schedules, context)
  // The title needs the interval of the schedule, so a candidate whose schedule is not in the rows
  // is dropped.
  const schedule = occ && byId(schedules).get(occ.scheduleId)
  return schedule ? { kind: 'link', expenseId: id, occ, title: runTitle(occ, schedule.every) } : undefined
}

/**
 * The changes have to come from the hook call whose notice the page shows, as each call keeps a
 * notice of its own.
 */
type FollowUpSheetProps = { followUp: FollowUp | undefined; onClose: () => void; changes: ExpenseChanges }

export function FollowUpSheet({ followUp, onClose, changes }: FollowUpSheetProps) {
  const written = useMoneyText()
  // Hooks run on every render, so the id is worked out before the early return and is undefined
  // for an amount question.
  const expenseId = followUp?.kind === 'link' ? followUp.expenseId : undefined
  // The notice above the sheet can take the expense back.
  const isTakenBack = useRecord('expenses', expenseId) === null && expenseId !== undefined
  if (!followUp || isTakenBack) return null
  if (followUp.kind === 'amount') {
    // make resolves even when the change was refused, after telling the user, so the sheet closes
    // either way.
    const { scheduleId, runOn, amount, lines } = followUp.asked
    return (
      <QuestionSheet
        visible
        title="هل تغيّر المبلغ؟"
        description={`دفعت ${written(amount)} هذه المرة. هل يبقى هذا هو المبلغ في المواعيد القادمة؟`}
        yes="نعم، غيّره"
        no="هذه المرة فقط"
        onYes={() =>
          changes
            .make(() => changeScheduleAmount(scheduleId, runOn, amount, lines), {
              message: 'تغيّر المبلغ من الموعد القادم',
            })
            .then(onClose)
        }
        onClose={onClose}
      />
    )
  }
  const { occ, title } = followUp
  return (
    <QuestionSheet
      visible
      title={`هل هذه دفعة «${title}»؟`}
      description="إن كانت هي، سُجّل موعدها مدفوعًا بهذا المصروف، فلا يُحسب مرتين."
      yes="نعم، هي"
      no="لا، مصروف آخر"
      onYes={() =>
        changes
          .make(() => linkExpenseToOccurrence(followUp.expenseId, occ.scheduleId, occ.runOn), {
            message: `سُجّل ${title}`,
          })
          .then(onClose)
      }
      onClose={onClose}
    />
  )
}
