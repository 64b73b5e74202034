/** What both forms of a voucher are drawn with. */
import type { VoucherFields } from '@/core/parties/vouchers'
import type { PrintMark, SheetSetting } from '@/features/print/document'
import { docPalette } from '@/features/print/kit/palette'
import { contentWidthMm, isRoll } from '@/features/print/page/paper'

export type VoucherLook = ReturnType<typeof voucherLook>

export function voucherLook(voucher: VoucherFields, marks: readonly PrintMark[], setting: SheetSetting) {
  const { settings, paper, k, copyLabel, stationery } = setting
  const pad = isRoll(paper) ? undefined : stationery
  const mono = isRoll(paper) || Boolean(pad)
  return {
    voucher,
    settings,
    paper,
    k,
    copyLabel,
    pad,
    /** In black, as on rolls and on pre-printed paper. */
    mono,
    palette: docPalette(settings, undefined, mono),
    marks: pad?.keepMarks === false ? [] : marks,
    widthMm: contentWidthMm({ paper, stationery: pad }),
  }
}
