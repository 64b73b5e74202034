import { deleteWriteOff } from '@/books/stock/writeOffs'
import type { RecordId } from '@/core/records/record'
import { UndoBar } from '@/ui/notices/UndoBar'

export type WrittenOff = { readonly message: string; readonly moveIds: readonly RecordId[] }

type WriteOffUndoProps = WrittenOff & { onClose: () => void }

/** Offers to put back on the shelf what has just been written off. */
export function WriteOffUndo({ message, moveIds, onClose }: WriteOffUndoProps) {
  const undo = async () => {
    await deleteWriteOff(...moveIds)
    onClose()
  }
  return <UndoBar message={message} onUndo={undo} onDismiss={onClose} />
}
