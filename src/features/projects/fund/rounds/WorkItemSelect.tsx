import { workItemChoices } from '@/core/projects/fund/fundBatches'
import type { FundFigures } from '@/core/projects/fund/fundFigures'
import type { RecordId } from '@/core/records/record'
import { Picker } from '@/ui/pickers/Picker'

type WorkItemSelectProps = {
  fund: Pick<FundFigures, 'batches'>
  /** The id of a work item, or the empty text for none. */
  value: RecordId
  onChange: (workItemId: RecordId) => void
}

const NONE = { value: '', label: 'بدون بند عمل' }

/** The work that a cost belongs to. It is not asked for where no batch names any. */
export function WorkItemSelect({ fund, value, onChange }: WorkItemSelectProps) {
  const choices = workItemChoices(fund.batches)
  if (choices.length === 0) return null
  return (
    <Picker
      label="بند العمل"
      hint="من بنود العمل في العهدة، ليظهر المصروف تحته في الكشف"
      value={value}
      options={[NONE, ...choices]}
      onChange={onChange}
    />
  )
}
