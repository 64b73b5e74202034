/*
 * Shows one member as a row with photo, name, a summary of his term and its state chip; a press
 * opens the customer page under the same id that finds the photo.
 */
import type { MemberSubRow } from '@/core/memberships/memberList'
import { RecordPhoto } from '@/features/attachments/photos/RecordPhoto'
import { openMember } from '@/features/memberships/memberPages'
import { SubStateChip, summaryLine } from '@/features/memberships/termParts'
import { PanelRow } from '@/ui/panels/PanelRow'
import type { RowRecord } from '@/ui/rows/rowRecord'

/**
 * The record may be undefined and is handed on as it is. Name, summary and chip come from the row
 * alone, so they do not wait for it.
 */
type MemberRowProps = { row: MemberSubRow; record: RowRecord | undefined }

/** A member, with the term that stands for him. */
export function MemberRow({ row: { customerId, name, view }, record }: MemberRowProps) {
  return (
    <PanelRow
      recordId={customerId}
      record={record}
      accessibilityLabel={name}
      leading={<RecordPhoto kind="customer" id={customerId} />}
      title={name}
      subtitle={summaryLine(view)}
      subtitleLines={2}
      trailing={<SubStateChip view={view} />}
      onPress={() => openMember(customerId)}
    />
  )
}
