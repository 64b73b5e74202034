import type { Cheque } from '@/core/money/cheques'
import { formatDay } from '@/core/values/days'
import { useSetting } from '@/store/views/settings'
import { Muted } from '@/ui/text/Muted'

/** Tells which cheque a payment clears, and so on which day it will be dated. */
export function ClearingNote({ cheque: { number, bank, date } }: { cheque: Cheque }) {
  const day = formatDay(date, useSetting('dateFormat'))
  return <Muted>{`صرف الصك ${number} من ${bank}، بتاريخ الصك ${day}.`}</Muted>
}
