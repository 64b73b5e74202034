/** The foot of a sheet, and in it the small mark that says where the document was made. */
import type { CSSProperties, ReactNode } from 'react'
import { encode } from 'uqr'

import type { Paper } from '@/core/settings/documentDesign'
import type { BusinessSettings } from '@/core/settings/settings'
import { isRoll } from '@/features/print/page/paper'
import { APP_ORIGIN } from '@/platform/settings'
import { AppMarkSvg } from './AppMarkSvg'
import { type QrOutline, qrPath } from './qrPath'
import { sheetType } from './sheetType'

type PromoMarkProps = {
  settings: Pick<BusinessSettings, 'hidePoweredBy'>
  paper: Paper
  k?: number
  /** In black. */
  mono?: boolean
  /**
   * Gives the code one fixed side of 10mm, whatever the paper.
   */
  small?: boolean
  marginTop?: string
}

/**
 * The side of the code in millimetres for each paper. The record names every paper, so a new one
 * won't compile until it has a size here.
 */
const QR_MM: Readonly<Record<Paper, number>> = {
  a4: 11,
  'a4-landscape': 11,
  a5: 10,
  'a5-landscape': 10,
  '80mm': 14,
  '58mm': 12,
}
const SMALL_QR_MM = 10

const MADE_WITH = 'أُنشئت بتطبيق سابرل'

/** Absent where the build has no public address. In capitals, which a QR code holds in fewer squares. */
const PROMO_URL = APP_ORIGIN.toUpperCase()
/**
 * The address for people to read: without its scheme, and in small letters again. The code itself
 * holds PROMO_URL.
 */
export const PROMO_HOST = APP_ORIGIN.replace(/^\w+:\/\//, '').toLowerCase()

/**
 * Kept for as long as the module is loaded. The address never changes in that time, so one outline
 * serves every sheet.
 */
let promoCode: QrOutline | undefined

function codeOfAddress(): QrOutline {
  // Each row of squares becomes a string for qrPath: dark, light, dark gives '101'. With a border
  // of 0 the code has no margin of its own, so any space around it comes from the layout.
  promoCode ??= qrPath(
    encode(PROMO_URL, { border: 0 }).data.map((row) => row.map((isDark) => (isDark ? '1' : '0')).join('')),
  )
  return promoCode
}

/**
 * Only an explicit true hides the mark. A setting that was never made shows it.
 */
export function showsPromo({ hidePoweredBy }: Pick<BusinessSettings, 'hidePoweredBy'>): boolean {
  return hidePoweredBy !== true
}

/** Centred under a receipt. */
export function PromoMark({ marginTop = '4mm', ...mark }: PromoMarkProps): ReactNode {
  if (!showsPromo(mark.settings)) return null
  return (
    <div data-nobreak style={{ display: 'flex', justifyContent: 'center', marginTop }}>
      <Mark {...mark} />
    </div>
  )
}

/**
 * Doesn't ask whether the mark is wanted; PromoMark and SheetFoot do so before they draw it.
 */
function Mark({ paper, k = 1, mono, small }: PromoMarkProps): ReactNode {
  const { fs } = sheetType(paper, 'normal', k)
  const black = mono ? '#000000' : undefined
  // Set apart as left-to-right, so that the Arabic around it doesn't reorder its parts. Where
  // there is no address it is empty, and the dot before it goes too.
  const host = PROMO_HOST && (
    <span dir="ltr" style={{ unicodeBidi: 'isolate' }}>
      {PROMO_HOST}
    </span>
  )
  // A roll is narrow, so the address gets its own line there. On sheets it follows the words on
  // one line that may not wrap.
  return (
    <div style={{ display: 'flex', alignItems: 'center', gap: '2.5mm', flexShrink: 0 }}>
      {PROMO_URL && <PromoCode side={small ? SMALL_QR_MM : QR_MM[paper]} />}
      <div style={{ textAlign: 'start', lineHeight: 1.3, fontSize: fs(-3), color: black ?? '#6b7570' }}>
        <div style={{ display: 'flex', alignItems: 'center', gap: '1.2mm', paddingBottom: '0.6mm' }}>
          <AppMarkSvg size="4.5mm" mono={mono} />
          <b style={{ fontSize: fs(-2), color: black ?? '#12211b' }}>سابرل</b>
        </div>
        {isRoll(paper) ? (
          <>
            <div style={{ marginTop: '0.4mm' }}>{MADE_WITH}</div>
            <div>{host}</div>
          </>
        ) : (
          <div style={{ whiteSpace: 'nowrap' }}>
            {MADE_WITH}
            {host && ' · '}
            {host}
          </div>
        )}
      </div>
    </div>
  )
}

function PromoCode({ side }: { side: number }): ReactNode {
  // One unit of the view box is one square of the code. The white ground is drawn first and the
  // dark squares over it, so the code keeps its contrast on any background.
  const { d, size } = codeOfAddress()
  return (
    <svg
      role="img"
      aria-label={PROMO_HOST}
      viewBox={`0 0 ${size} ${size}`}
      shapeRendering="crispEdges"
      style={{ width: `${side}mm`, height: `${side}mm`, flexShrink: 0 }}
    >
      <path fill="#ffffff" d={`M0 0h${size}v${size}h-${size}z`} />
      <path fill="#000000" d={d} />
    </svg>
  )
}

/**
 * Has no marginTop, since a foot takes its spacing from style.
 */
type SheetFootProps = Omit<PromoMarkProps, 'marginTop'> & { style?: CSSProperties; children?: ReactNode }

/** The mark at the start, and the caller's closing line beside it. */
export function SheetFoot({ style, children, ...mark }: SheetFootProps): ReactNode {
  // Without the mark the closing line is centred on its own, and with neither of them there is no
  // foot at all.
  if (!showsPromo(mark.settings))
    return children ? (
      <footer data-nobreak style={{ ...style, textAlign: 'center' }}>
        {children}
      </footer>
    ) : null
  // Spread after the caller's style, so that a caller can set margins or type but can't undo the
  // row.
  const row = { display: 'flex', alignItems: 'center', justifyContent: 'space-between', gap: '6mm' } as const
  return (
    <footer data-nobreak style={{ ...style, ...row }}>
      <Mark {...mark} />
      {children && <div style={{ flex: 1, textAlign: 'end', textWrap: 'balance' }}>{children}</div>}
    </footer>
  )
}
