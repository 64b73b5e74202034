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
  danger?: boolean
}

export function QuestionSheet(props: QuestionSheetProps) {
  const { visible, onClose, title, description, yes, no, onYes, danger } = props
  const { isBusy, run } = useOneAtATime()
  return (
    <ExpenseSheet visible={visible} title={title} description={description} onClose={onClose}>
      <SheetButtons
        label={yes}
        busy={isBusy}
        danger={danger}
        onPress={() =>
          run(async () => {
            await onYes()
          })
        }
        no={no}
        onClose={onClose}
      />
    </ExpenseSheet>
  )
}
