/** Every layout but the ruled form: a head, the goods, and what they come to. */
import type { CSSProperties, ReactNode } from 'react'

import { paymentMethodLabel } from '@/core/money/paymentMethods'
import { tafqit } from '@/core/values/amountInWords'
import { formatDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { noteLines } from '@/core/values/noteLines'
import { CopyTag } from '@/features/print/kit/CopyTag'
import { N } from '@/features/print/kit/figures'
import { listsPayments } from '@/features/print/kit/settlement'
import { TermsLines } from '@/features/print/kit/TermsText'
import { fitTerms } from '@/features/print/kit/terms'
import { InvoiceHead, LetterheadFacts, StateStamp } from './InvoiceHead'
import { Items } from './Items'
import type { InvoiceLook } from './invoiceLook'
import { CustomerBlock, Particulars } from './Parties'
import { AccountBox, Totals } from './Totals'

/**
 * The stamp and the stripe are positioned absolutely against the article in ReceiptSheet, so they
 * take no room and push nothing down. The stamp keeps 1mm more than the sheet's padding from the
 * top and the end side: with a padding of 10 it sits at 11mm. A copy label stands above the head
 * on a pad and below it on a roll. Particulars and CustomerBlock are both rendered each time, and
 * layout.particulars lets at most one of them print.
 */
export function OpenSheet(look: InvoiceLook): ReactNode {
  const { palette, roll, pad, type, padding, isCentred, copyLabel, isStriped, isLetterhead } = look
  return (
    <>
      {isCentred && !roll && !isLetterhead && (
        <StateStamp
          look={look}
          style={{ position: 'absolute', top: `${padding + 1}mm`, insetInlineEnd: `${padding + 1}mm` }}
        />
      )}
      {pad && copyLabel && (
        <div style={{ marginBottom: '2mm', textAlign: 'end' }}>
          <CopyTag label={copyLabel} fontSize={type.fs(-1.5)} mono />
        </div>
      )}
      {isStriped && (
        <div
          aria-hidden
          style={{
            position: 'absolute',
            insetBlock: 0,
            insetInlineStart: 0,
            width: '4mm',
            background: palette.accent,
          }}
        />
      )}
      <InvoiceHead {...look} />
      {roll && copyLabel && (
        <div style={{ marginTop: '2mm', textAlign: 'center', fontWeight: 700 }}>{copyLabel}</div>
      )}
      <HeadRule {...look} />
      {isLetterhead && <LetterheadFacts {...look} />}
      <Particulars {...look} />
      <CustomerBlock {...look} />
      <Items {...look} />
    </>
  )
}

/**
 * Nothing is drawn for a layout without a rule, nor on a pad. The line is a filled block with a
 * height and not a border, which is what lets its ends be rounded.
 */
function HeadRule({ layout, palette, line, roll, dense, isCentred, pad }: InvoiceLook): ReactNode {
  if (!layout.rule || pad) return null
  const isClose = isCentred || layout.head === 'letterhead'
  // The order of the tests matters: a dense sheet that is also centred gets 3mm, not 3.5mm.
  const above = roll || dense ? '3mm' : isClose ? '3.5mm' : '4mm'
  const background = layout.rule.ink === 'line' ? line : palette.accent
  return <div style={{ height: layout.rule.height, marginTop: above, borderRadius: '1mm', background }} />
}

/** The totals at the end side, and beside them all that is said in words. On a roll, one under the other. */
export function OpenReckoning(look: InvoiceLook): ReactNode {
  // On a roll the blocks follow one another at full width. Elsewhere up to three columns share a
  // row: the words, the account if it belongs beside, and the totals.
  const { roll, paper, spacing, compact, hasAccountBeside } = look
  if (roll)
    return (
      <>
        <div style={{ marginTop: spacing }}>
          <Totals {...look} />
        </div>
        <Words {...look} />
      </>
    )
  // The paper's name must end in "landscape" for the wide columns. They are given up when a
  // compact sheet also carries the account beside the totals, since two columns of this width then
  // stand next to each other.
  const isWide = paper.endsWith('landscape') && !(compact && hasAccountBeside)
  // The account and the totals share this width and neither may shrink, so the words get what is
  // left. On landscape paper that is not compact, with the account beside, that is 88 + 88 plus
  // two gaps of 6, so 188mm are taken before the words begin. A compact sheet with the account
  // beside takes 64 + 64 + 12 = 140mm. The words column has a minWidth of 0, so a long word cannot
  // push the figures off the sheet.
  const width = `${isWide ? 88 : compact ? 64 : 78}mm`
  return (
    <div style={{ display: 'flex', alignItems: 'flex-start', gap: '6mm', marginTop: spacing }}>
      <div style={{ flex: 1, minWidth: 0 }}>
        <Words {...look} />
      </div>
      {hasAccountBeside && (
        <AccountBox look={look} style={{ boxSizing: 'border-box', width, flexShrink: 0 }} />
      )}
      <div data-nobreak style={{ width, flexShrink: 0 }}>
        <Totals {...look} />
      </div>
    </div>
  )
}

/** The amount in words, how it was paid, the notes and the terms. */
function Words(look: InvoiceLook): ReactNode {
  // With a claim the words spell out claim.work, the amount that Totals prints as its grand total,
  // so the two must change together. The condition still looks at invoice.total: a document that
  // comes to 0 gets no words. Each further block appears only when it has something to say, so no
  // caption stands alone.
  const { invoice, payments, settings, paper, k, type, soft, roll, claim } = look
  const { decimals, termsPoints: points } = settings
  const terms = fitTerms(settings.terms, paper, { k, points })
  const notes = noteLines(invoice.notes)
  // The amount in words takes this margin only on a roll. On a sheet it opens its column and has
  // to start level with the totals beside it.
  const above: CSSProperties = { marginTop: roll ? '3mm' : '2mm' }
  const caption: CSSProperties = { color: soft, fontSize: type.fs(-1.5) }
  return (
    <>
      {settings.showTafqit && invoice.total > 0 && (
        <div style={{ fontSize: type.fs(-1), ...(roll && above) }}>
          {tafqit(claim?.work ?? invoice.total, { decimals })}
        </div>
      )}
      {listsPayments(invoice, payments) && (
        <div data-nobreak style={above}>
          <div style={caption}>الدفعات</div>
          {payments.map((payment) => (
            <div key={payment.id} style={{ fontSize: type.fs(-1) }}>
              <N>{formatDay(payment.date, settings.dateFormat)}</N> ·{' '}
              {paymentMethodLabel(payment, settings.paymentMethods)} ·{' '}
              <N>{formatMoney(payment.amount, decimals)}</N> {settings.currencySymbol}
            </div>
          ))}
        </div>
      )}
      {notes.length > 0 && (
        <div data-notes style={above}>
          <div style={caption}>ملاحظات</div>
          {notes.map((line, at) => (
            <div key={String(at)} style={{ overflowWrap: 'anywhere' }}>
              {line}
            </div>
          ))}
        </div>
      )}
      {terms.lines.length > 0 && (
        <TermsLines fit={terms} points={points} fs={type.fs} style={{ color: soft, ...above }} />
      )}
    </>
  )
}
