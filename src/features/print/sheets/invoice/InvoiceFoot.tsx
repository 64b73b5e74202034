/** The end of the invoice sheet: places to sign, stamps, and a closing word. */
import type { CSSProperties, ReactNode } from 'react'

import type { StampPlacement } from '@/core/settings/stamp'
import { ContactLine } from '@/features/print/kit/identity'
import { MarkImages } from '@/features/print/kit/MarkImages'
import { markBaseMm } from '@/features/print/kit/marks'
import { PromoMark, SheetFoot } from '@/features/print/kit/SheetFoot'
import type { InvoiceLook } from './invoiceLook'

/**
 * Stands in when the business has written no closing note of its own.
 */
const THANKS = 'شكرًا لتعاملكم معنا'
/**
 * Only the two outer places are signed. A placement missing here, such as the centre, gets its
 * stamps without a line or words beneath.
 */
const SIGNERS: Partial<Record<StampPlacement, string>> = {
  'footer-start': 'توقيع المستلم',
  'footer-end': 'توقيع البائع',
}

/**
 * Sides for stamps that stand without signing places. 'beside-total' is listed because the type
 * asks for every placement, though InvoiceFoot filters such marks out before it looks here.
 */
const AT: Readonly<Record<StampPlacement, CSSProperties['justifyContent']>> = {
  'footer-start': 'flex-start',
  'footer-center': 'center',
  'footer-end': 'flex-end',
  'beside-total': 'flex-end',
}

/**
 * Stamps are drawn once, either within the signing places or in a row of their own. In that row
 * the first mark's placement decides the side for all of them, while on a roll they are centred.
 */
export function InvoiceFoot(look: InvoiceLook): ReactNode {
  const { roll, settings, marks, paper } = look
  // Marks beside the total don't belong to the foot, and left in they would be printed here as
  // well.
  const footMarks = marks.filter(({ placement }) => placement !== 'beside-total')
  // A roll has no room for places side by side. It gets ReceiverLine instead, which looks at the
  // same setting for itself.
  const signs = !roll && settings.showSignature
  return (
    <>
      {signs && <SigningPlaces look={look} marks={footMarks} />}
      {roll && <ReceiverLine {...look} />}
      {footMarks.length > 0 && !signs && (
        <MarkImages
          paper={look.paper}
          marks={footMarks}
          base={markBaseMm(paper, 'footer-end')}
          style={{
            gap: '2mm 6mm',
            marginTop: roll ? '3mm' : '4mm',
            justifyContent: roll ? 'center' : AT[footMarks[0]?.placement ?? 'footer-end'],
          }}
        />
      )}
      <Closing {...look} />
    </>
  )
}

/**
 * The number of grid columns has to match `places`: two as a rule, and a third in the middle, as
 * wide as its stamps, only when a mark is placed there. The cells are aligned at their lower ends,
 * so both signing lines stay level when only one side bears a stamp.
 */
function SigningPlaces({ look, marks }: { look: InvoiceLook; marks: InvoiceLook['marks'] }): ReactNode {
  const { compact, line, soft, type, paper, hasAccountBeside } = look
  const hasCentre = marks.some(({ placement }) => placement === 'footer-center')
  const places: StampPlacement[] = [
    'footer-start',
    ...(hasCentre ? ['footer-center' as const] : []),
    'footer-end',
  ]
  // With stamps less space is needed above, as they take up height themselves: 2 or 3 mm in place
  // of the 6 or 8 left for a hand to sign.
  const aboveMarks = compact ? '2mm' : '3mm'
  // Where the account stands beside the totals, some of the sheet above is blank already.
  const roomToSign = hasAccountBeside ? '6mm' : '8mm'
  return (
    <div
      data-nobreak
      style={{
        display: 'grid',
        gridTemplateColumns: hasCentre ? '1fr auto 1fr' : '1fr 1fr',
        alignItems: 'end',
        columnGap: '10mm',
        marginTop: marks.length > 0 ? aboveMarks : roomToSign,
      }}
    >
      {places.map((place) => {
        // Several marks may share one place, and a place without any still shows its line to sign
        // on.
        const own = marks.filter(({ placement }) => placement === place)
        const signer = SIGNERS[place]
        return (
          <div key={place}>
            {own.length > 0 && (
              <MarkImages
                paper={look.paper}
                marks={own}
                base={markBaseMm(paper, 'footer-end')}
                style={{ justifyContent: 'center', marginBottom: '1mm' }}
              />
            )}
            {signer && (
              <div
                style={{
                  borderTop: `0.3mm solid ${line}`,
                  paddingTop: '1.2mm',
                  color: soft,
                  fontSize: type.fs(-1.5),
                }}
              >
                {signer}
              </div>
            )}
          </div>
        )
      })}
    </div>
  )
}

/** Whoever takes goods on account signs for them. */
function ReceiverLine({ invoice, settings, type, palette }: InvoiceLook): ReactNode {
  // Drawn only for a sale with something left to pay. A total of 130,000 with 80,000 paid leaves
  // 50,000 and gets the line; paid in full, it gets none.
  if (!settings.showSignature || invoice.type !== 'sale' || invoice.remaining <= 0) return null
  return (
    <div
      style={{ display: 'flex', alignItems: 'flex-end', gap: '2mm', marginTop: '6mm', fontSize: type.fs(-1) }}
    >
      <span style={{ whiteSpace: 'nowrap' }}>توقيع المستلم</span>
      <span style={{ flex: 1, borderBottom: `0.3mm solid ${palette.ink}` }} />
    </div>
  )
}

/**
 * Has three endings, tried in order: a roll gets the note and the promo mark, a pad gets a small
 * foot without note or contact, and other paper gets the full foot with the seller's contact, if
 * there is one.
 */
function Closing({
  roll,
  pad,
  layout,
  dense,
  compact,
  settings,
  seller,
  paper,
  k,
  type,
  soft,
  line,
}: InvoiceLook): ReactNode {
  // An empty note counts as none, so the thanks are printed in its place.
  const note = settings.merchantNote || THANKS
  const small: CSSProperties = { color: soft, fontSize: type.fs(-1.5) }
  if (roll)
    return (
      <>
        <div
          style={{
            ...small,
            marginTop: '4mm',
            paddingTop: '2mm',
            borderTop: `0.25mm solid ${line}`,
            textAlign: 'center',
          }}
        >
          {note}
        </div>
        <PromoMark settings={settings} paper={paper} k={k} mono />
      </>
    )
  // Comes after the test for a roll and before the full foot, so the note and the contact line
  // aren't printed on a pad.
  if (pad)
    return <SheetFoot settings={settings} paper={paper} k={k} mono small style={{ marginTop: '4mm' }} />

  // `dense` is asked first and wins where both are set: 4 mm if dense, 3 mm if only compact,
  // otherwise 6 mm.
  const above = dense ? '4mm' : compact ? '3mm' : '6mm'
  return (
    <SheetFoot
      settings={settings}
      paper={paper}
      k={k}
      mono={layout.mono}
      style={{ ...small, marginTop: above, paddingTop: '2mm', borderTop: `0.25mm solid ${line}` }}
    >
      <div>{note}</div>
      {seller && seller.contact.length > 0 && (
        <div style={{ marginTop: '0.5mm' }}>
          <ContactLine contact={seller.contact} />
        </div>
      )}
    </SheetFoot>
  )
}
