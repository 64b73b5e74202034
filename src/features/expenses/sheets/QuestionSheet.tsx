/*
 * Puts a yes-or-no question in a sheet and runs the answer through useOneAtATime, whose busy state
 * reaches both the sheet and its buttons. A yes does not close the sheet by itself; whoever shows
 * it must clear visible.
 */
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'
import { SheetButtons } from './SheetButtons'

type QuestionSheetProps = {
  visible: boolean
  onClose: () => void
  title: string
  description: string
  yes: string
  no: string
  /** The owner closes the sheet. */
  onYes: () => Promise<unknown>
}

export function QuestionSheet(props: QuestionSheetProps) {
  const { visible, onClose, title, description, yes, no, onYes } = props
  const { isBusy, run } = useOneAtATime()
  return (
    <ExpenseSheet visible={visible} title={title} description={description} busy={isBusy} onClose={onClose}>
      <SheetButtons label={yes} busy={isBusy} onPress={() => run(onYes)} no={no} onClose={onClose} />
    </ExpenseSheet>
  )
}
