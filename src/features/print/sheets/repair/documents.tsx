/** What a workshop prints for a device: the customer's receipt, or the label that is stuck on it. */
import type { RepairSheetView } from '@/core/repairs/repairSheet'
import { workOrderTitle } from '@/core/repairs/workOrders'
import { type DocumentKind, FOR_CUSTOMER } from '@/features/print/document'
import { isRoll } from '@/features/print/page/paper'
import { rollOf } from '@/features/print/sheets/RollArticle'
import { RepairLabel } from './RepairLabel'
import { RepairReceipt } from './RepairReceipt'

/**
 * The sheet holds the repair itself, and the variant alone decides paper, title and drawing.
 */
export type RepairDoc = {
  readonly sheet: RepairSheetView
  readonly variant: 'receipt' | 'label'
}

export const REPAIR: DocumentKind<RepairDoc> = {
  // A label goes on a roll whatever paper was asked for. A receipt follows a roll that was asked
  // for and otherwise comes on A5, so one asked for on A4 is still A5.
  paperFor: (asked, { variant }) => (variant === 'label' || isRoll(asked) ? rollOf(asked) : 'a5'),
  copyLabels: () => FOR_CUSTOMER,
  // Trimming takes off the space that an empty customer name would leave at the end.
  title: ({ sheet, variant }) =>
    `${variant === 'label' ? 'ملصق ' : ''}${workOrderTitle(sheet.number)} ${sheet.customerName}`.trim(),
  draw: ({ sheet, variant }, setting) =>
    variant === 'label' ? (
      <RepairLabel sheet={sheet} setting={setting} />
    ) : (
      <RepairReceipt sheet={sheet} setting={setting} />
    ),
}
