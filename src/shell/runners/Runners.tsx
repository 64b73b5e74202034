import { useIsReplacingBooks } from '@/store/writes/replacingBooks'
import { DocumentSync } from './DocumentSync'
import { ExpenseScheduleRunner } from './ExpenseScheduleRunner'
import { IndexRunner } from './IndexRunner'
import { KitchenRunner } from './KitchenRunner'
import { MergeRunner } from './MergeRunner'
import { RecurringRunner } from './RecurringRunner'
import { RestoreRunner } from './RestoreRunner'

/**
 * All that works behind the pages. It draws nothing, and `shell/start/LateRunners` loads it. While the books are being
 * replaced the others rest; they begin anew with the new ones.
 */
export function Runners() {
  const isReplacing = useIsReplacingBooks()
  return (
    <>
      <RestoreRunner />
      {!isReplacing && <BookRunners />}
    </>
  )
}

function BookRunners() {
  return (
    <>
      <IndexRunner />
      <RecurringRunner />
      <ExpenseScheduleRunner />
      <MergeRunner />
      <KitchenRunner />
      <DocumentSync />
    </>
  )
}
