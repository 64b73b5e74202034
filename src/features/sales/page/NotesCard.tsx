/*
 * Shows one card for each text that the document carries.
 */
import type { InvoiceRecord } from '@/core/sales/invoice'
import { noteLines } from '@/core/values/noteLines'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'

/** What was written on the document in words, if anything. */
export function NotesCard({ invoice: { returnReason, notes, paperRef } }: { invoice: InvoiceRecord }) {
  // Empty and missing texts are dropped here, so a document without any yields an empty list and
  // draws nothing.
  const written = [
    { label: 'سبب الإرجاع', text: returnReason },
    { label: 'ملاحظات', text: noteLines(notes).join('\n') },
    { label: 'رقم الورقة', text: paperRef },
  ].filter(({ text }) => text)
  // The labels are distinct, so they can serve as keys.
  return written.map(({ label, text }) => (
    <Card key={label}>
      <Muted>{label}</Muted>
      <Text>{text}</Text>
    </Card>
  ))
}
