/** What a page has to say as it closes, shown over the page that comes to light behind it. */
import { createCell, useCell } from '@/store/base/cell'
import { UndoBar } from './UndoBar'

const SHOWN_SECONDS = 5

const said = createCell('')

export const sayOnLeaving = (message: string): void => said.set(message)

export function PartingWord() {
  const message = useCell(said)
  if (!message) return null
  return <UndoBar message={message} onDismiss={() => said.set('')} seconds={SHOWN_SECONDS} />
}
