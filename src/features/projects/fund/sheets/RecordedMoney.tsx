import type { RecordRef } from '@/core/records/attachment'
import type { MoneyAmount } from '@/core/values/money'
import { Attachments } from '@/features/attachments/Attachments'
import { useMoneyText } from '@/store/views/moneyText'
import { Button } from '@/ui/controls/Button'
import { DoneCard } from '@/ui/notices/DoneCard'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { Muted } from '@/ui/text/Muted'

type RecordedMoneyProps = {
  title: string
  /** What was recorded, before its amount. */
  done: string
  amount: MoneyAmount
  /** Whose photo is worth keeping now. */
  advice: string
  recordRef: RecordRef
  onClose: () => void
}

/** Takes the place of a form once its money is recorded, and asks for the paper that proves it. */
export function RecordedMoney({ title, done, amount, advice, recordRef, onClose }: RecordedMoneyProps) {
  const written = useMoneyText()
  return (
    <EditSheet title={title} onClose={onClose} footer={<Button onPress={onClose}>تم</Button>}>
      <DoneCard title={`${done} ${written(amount)}`}>
        <Muted>{advice}</Muted>
        <Attachments variant="inline" recordRef={recordRef} />
      </DoneCard>
    </EditSheet>
  )
}
