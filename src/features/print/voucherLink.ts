/*
 * Turns a money record into what the public link hook needs: the kind and id of the document, a
 * step that numbers it before sharing, and the caption sent with it. A record of a kind that has
 * no public document gives undefined, and so does no record at all.
 */
import { issueVoucherSerial } from '@/books/sales/voucherNumbers'
import { type MoneyRecordRef, VOUCHER_LABEL, type VoucherFields } from '@/core/parties/vouchers'
import type { CapabilitySet } from '@/core/team/capabilities'
import { captionOf, type LinkedDocument } from './usePublicLink'

/** The public link of a voucher, which gets its number first. Several vouchers at once have none. */
export function voucherLink(
  record: MoneyRecordRef | undefined,
  { variant, serial }: VoucherFields,
  business: string,
  rights: CapabilitySet,
): (LinkedDocument & { readonly caption: string }) | undefined {
  const linked = record && linkedDocument(record)
  // Past this check the record is known to be there, which the numbering step below relies on.
  if (!linked) return undefined
  return {
    ...linked,
    // Runs when the user shares, not when this object is built. If it is refused, the hook shows
    // the refusal and asks for no link.
    beforeShare: () => issueVoucherSerial(record, rights),
    caption: captionOf(business, `${VOUCHER_LABEL[variant]}${serial ? ` رقم ${serial}` : ''}`),
  }
}

/**
 * The link's kind is not the record's own word: a payment is linked as a receipt, an expense as a
 * voucher.
 */
function linkedDocument(record: MoneyRecordRef): Pick<LinkedDocument, 'kind' | 'docId'> | undefined {
  switch (record.kind) {
    case 'payment':
      return { kind: 'receipt', docId: record.paymentId }
    case 'group':
      return { kind: 'group', docId: record.groupId }
    case 'expense':
      return { kind: 'voucher', docId: record.expenseId }
    default:
      return undefined
  }
}
