import { type Cheque, clearingDay } from '@/core/money/cheques'
import { formatDay } from '@/core/values/days'
import { useSetting } from '@/store/views/settings'
import { Muted } from '@/ui/text/Muted'

/** Tells which cheque a payment clears, and so on which day it will be dated. */
export function ClearingNote({ cheque }: { cheque: Cheque }) {
  const { number, bank, date } = cheque
  const format = useSetting('dateFormat')
  const paidOn = clearingDay(cheque, useSetting('booksClosedThrough'))
  const day = formatDay(paidOn, format)
  if (paidOn !== date) {
    return (
      <Muted>{`صرف الصك ${number} من ${bank}، بتاريخ اليوم ${day}، لأن تاريخ الصك داخل فترة مقفلة.`}</Muted>
    )
  }
  return <Muted>{`صرف الصك ${number} من ${bank}، بتاريخ الصك ${day}.`}</Muted>
}
