/*
 * Asks before it deletes a closing, with a warning that the movements return as they were and no
 * balance changes; `onDeleted` is left to the caller, who decides where to go next.
 */
import { deleteClosing } from '@/books/parties/closings'
import type { RecordId } from '@/core/records/record'
import { AskedDeletion } from '@/ui/notices/AskedDeletion'

export function DeleteClosing({ id, onDeleted }: { id: RecordId; onDeleted: () => void }) {
  return (
    <AskedDeletion
      label="حذف الفاتورة النهائية"
      question="حذف هذه الفاتورة النهائية؟"
      consequence="تعود الحركات كما كانت تمامًا، ولا يتغيّر رصيد الزبون بشيء، الفاتورة النهائية لا تحرّك مالًا، إنما تجمع ما جرى في ورقة واحدة."
      remove={() => deleteClosing(id)}
      onDeleted={onDeleted}
    />
  )
}
