import { NotifySync } from '@/features/notifications/NotifySync'
import { useIsReplacingBooks } from '@/store/writes/replacingBooks'
import { CostRunner } from './CostRunner'
import { CountRunner } from './CountRunner'
import { DocumentSync } from './DocumentSync'
import { ExpenseScheduleRunner } from './ExpenseScheduleRunner'
import { IndexRunner } from './IndexRunner'
import { KitchenRunner } from './KitchenRunner'
import { MergeRunner } from './MergeRunner'
import { PartyRunner } from './PartyRunner'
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
      <NotifySync />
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
      <CostRunner />
      <CountRunner />
      <PartyRunner />
      <KitchenRunner />
      <DocumentSync />
    </>
  )
}
