/*
 * Edits the work items of one batch in place, inside its panel. The stored items become text rows,
 * WorkItemsEditor hands back a changed list at each edit, and saving checks the rows before
 * turning them into inputs and storing them under the batch's id.
 */
import { saveFundWorkItems } from '@/books/projects/fund/batches'
import type { FundRoundRow } from '@/core/projects/fund/fundRounds'
import { useSetting } from '@/store/views/settings'
import { PanelForm } from '@/ui/forms/PanelForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { WorkItemsEditor } from './WorkItemsEditor'
import {
  emptyWorkItem,
  type WorkItemDraft,
  workItemDrafts,
  workItemInputs,
  workItemsDraftProblem,
} from './workItemDrafts'

/** Changes the work of a batch that was received before. */
export function RoundEditor({ round, onDone }: { round: FundRoundRow; onDone: () => void }) {
  const decimals = useSetting('decimals')
  // A batch without items starts with one empty row, ready to type in. Left unnamed, that row is
  // dropped on saving.
  const { fields, type, isTyped } = useTypedFields<{ readonly rows: readonly WorkItemDraft[] }>(
    () => ({ rows: round.items.length > 0 ? workItemDrafts(round.items, decimals) : [emptyWorkItem()] }),
    `fund round ${round.batchId}`,
  )
  const { rows } = fields
  const { isBusy, error, setError, submit } = useSubmit()

  const save = () => {
    const problem = workItemsDraftProblem(rows, decimals)
    if (problem) return setError(problem)
    // onDone runs only after the save has gone through, so a failed one leaves the editor open
    // with its rows.
    return submit(async () => {
      await saveFundWorkItems(round.batchId, workItemInputs(rows, decimals))
      onDone()
    })
  }

  return (
    <PanelForm
      action="احفظ البنود"
      busy={isBusy}
      error={error}
      hasUnsavedWork={isTyped}
      onSave={save}
      onCancel={onDone}
    >
      <WorkItemsEditor value={rows} onChange={(changed) => type({ rows: changed })} />
    </PanelForm>
  )
}
