/** Money received, or money paid out, as the other party takes it home. */
import type { ReactNode } from 'react'

import { VOUCHER_LABEL, type VoucherFields } from '@/core/parties/vouchers'
import type { DocumentKind, PrintMark, SheetSetting } from '@/features/print/document'
import { LAYOUTS } from '@/features/print/kit/layouts'
import { sheetType } from '@/features/print/kit/sheetType'
import { fontStackFor } from '@/features/print/page/documentFaces'
import { isRoll, widthOf } from '@/features/print/page/paper'
import { OpenVoucher } from './OpenVoucher'
import { RuledVoucher } from './RuledVoucher'
import { voucherLook } from './voucherLook'

type VoucherDoc = { readonly vouchers: readonly VoucherFields[]; readonly marks?: readonly PrintMark[] }

const SHOPS_COPY = 'نسخة المحل'

export const VOUCHER: DocumentKind<VoucherDoc> = {
  paperFor: (asked) => asked,
  copyLabels: ({ vouchers: [first] }) => [receiversCopy(first), SHOPS_COPY],
  title({ vouchers }) {
    const serials = vouchers.flatMap(({ serial }) => serial ?? [])
    return `${VOUCHER_LABEL[vouchers[0]?.variant ?? 'receipt']} ${serials.join('، ')}`.trim()
  },
  draw: ({ vouchers, marks }, setting) =>
    vouchers.map((voucher, at) => (
      <div key={String(at)} style={{ breakBefore: at > 0 ? 'page' : undefined }}>
        <VoucherSheet voucher={voucher} marks={marks} setting={setting} />
      </div>
    )),
}

function receiversCopy(voucher: VoucherFields | undefined): string {
  if (voucher?.variant !== 'payout' || voucher.party === 'customer') return 'نسخة الزبون'
  return voucher.party === 'supplier' ? 'نسخة المورّد' : 'نسخة المستلم'
}

type VoucherSheetProps = { voucher: VoucherFields; marks?: readonly PrintMark[]; setting: SheetSetting }

export function VoucherSheet({ voucher, marks = [], setting }: VoucherSheetProps): ReactNode {
  const look = voucherLook(voucher, marks, setting)
  const { paper, settings, palette, pad, widthMm, k } = look
  const Form = LAYOUTS[palette.design].head === 'frame' ? RuledVoucher : OpenVoucher
  return (
    <section
      className="print-sheet"
      dir="rtl"
      lang="ar"
      data-nobreak
      style={{
        boxSizing: 'border-box',
        ...widthOf(widthMm),
        padding: pad ? 0 : '2mm',
        background: '#ffffff',
        color: palette.ink,
        fontFamily: fontStackFor(settings.theme.font),
        fontSize: sheetType(paper, 'normal', k).fs(0),
        lineHeight: 1.5,
        ...(isRoll(paper) && { paddingInline: 0 }),
      }}
    >
      <Form {...look} />
    </section>
  )
}
