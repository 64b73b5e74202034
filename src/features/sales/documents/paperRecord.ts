/*
 * Makes the row record for documents that are shown as paper, with a menu of one command that
 * opens the given route. The kind decides the icon, tone and word of the preview.
 */
import { router } from 'expo-router'
import type { DocumentRow } from '@/core/parties/documentRows'
import type { RecordRoute } from '@/core/records/nativeTarget'
import { preview } from '@/ui/rows/RecordPreview'
import type { RowRecord } from '@/ui/rows/rowRecord'

const RECEIPT = { icon: 'hand-money', tone: 'paid', word: 'قُبض', ink: 'paid' } as const
const PAYOUT = { icon: 'cash-out', tone: 'debt', word: 'صُرف', ink: 'debt' } as const
const OTHER = { icon: 'bill-check', tone: 'accent', word: 'الإجمالي', ink: 'ink' } as const

/**
 * Every kind but receipts and payouts gets the neutral look, whose word is the total.
 */
function lookOf(kind: DocumentRow['kind']) {
  if (kind === 'receipt') return RECEIPT
  return kind === 'payout' ? PAYOUT : OTHER
}

/** The row of a voucher or a final invoice: all that it offers is to open it. */
export function paperRecord(row: DocumentRow, route: RecordRoute): RowRecord {
  const { kind, label, number, subtitle, date, amount } = row
  const { icon, tone, word, ink } = lookOf(kind)
  // Serves as the row's title and as the small heading of the preview, whose own title is the
  // subtitle, or the label when that is empty.
  const title = `${label} #${number}`
  return {
    title,
    href: route,
    menu: [
      {
        key: 'open',
        label: kind === 'closing' ? 'فتح الفاتورة النهائية' : 'فتح الإيصال للطباعة',
        icon: 'printer-minimalistic',
        onPress: () => router.push(route),
      },
    ],
    ...preview({
      icon,
      tone,
      kicker: title,
      title: subtitle || label,
      date,
      amount: { word, value: amount, tone: ink },
    }),
  }
}
