/** What the document comes to, what was paid of it, and what it does to the customer's account. */
import type { CSSProperties, ReactNode } from 'react'

import { invoicesNamed } from '@/core/sales/invoice'
import { breakdownOf } from '@/core/sales/totals'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { N } from '@/features/print/kit/figures'
import { discountLabel } from '@/features/print/kit/itemLines'
import { MarkImages } from '@/features/print/kit/MarkImages'
import { markBaseMm } from '@/features/print/kit/marks'
import type { InvoiceLook } from './invoiceLook'

type RowProps = {
  look: InvoiceLook
  label: string
  value: MoneyAmount
  /** In front of the figure. */
  sign?: '+' | '−'
  /**
   * Colours the label and the figure alike. Without it the label is soft and the figure takes the
   * ink of the sheet.
   */
  tone?: string
  bold?: boolean
  style?: CSSProperties
}

/**
 * The sign is passed apart from the value and only put in front of the text; it does not alter the
 * figure. Callers therefore pass the plain amount: AccountBox, for one, takes Math.abs first,
 * since a negative value with a sign would show two. The caller's style is spread last and can
 * replace any default of the row.
 */
function Row({ look, label, value, sign, tone, bold, style }: RowProps): ReactNode {
  const { settings, compact, soft, palette } = look
  const row: CSSProperties = {
    display: 'flex',
    // A figure too long for the rest of its line takes the next one: past the edge it would lose its digits.
    flexWrap: 'wrap',
    columnGap: '4mm',
    padding: compact ? '0.35mm 0' : '0.6mm 0',
    fontWeight: bold ? 700 : 400,
  }
  const figure = formatMoney(value, settings.decimals)
  return (
    <div style={{ ...row, ...style }}>
      <span style={{ color: tone ?? soft }}>{label}</span>
      <span style={{ marginInlineStart: 'auto', whiteSpace: 'nowrap', color: tone ?? palette.ink }}>
        <N>{sign ? `${sign} ${figure}` : figure}</N> {settings.currencySymbol}
      </span>
    </div>
  )
}

/** How a layout sets its grand total off. */
function totalLook({ layout, palette, roll, line }: InvoiceLook): CSSProperties & { tone: string } {
  const room = { margin: '0.6mm 0', padding: '1.2mm 2mm', borderRadius: '1.5mm' }
  // A roll takes the ruled look whatever the layout asks for, so the total never gets a filled
  // ground or an outline there. A framed layout also ends at the last return, because its frame is
  // drawn by Totals around all the rows. The tone travels with the styles but is no CSS property,
  // so Totals separates it before it spreads the rest.
  const kind = roll ? 'ruled' : layout.total
  if (kind === 'filled') return { ...room, background: palette.accent, tone: palette.onAccent }
  if (kind === 'outlined') return { ...room, border: `0.4mm solid ${palette.accent}`, tone: palette.ink }
  return { borderTop: `0.3mm solid ${roll ? palette.ink : line}`, tone: palette.ink }
}

/**
 * Keyed by givenBack.how. The `credited` wording also serves a sale that was paid beyond its
 * total.
 */
const GIVEN_BACK = { paid: 'رُدّ للزبون', credited: 'قُيّد للزبون', both: 'رُدّ وقُيّد للزبون' } as const

export function Totals(look: InvoiceLook): ReactNode {
  const { invoice, claim, givenBack, across, settings, palette, layout, roll, due, type, marks } = look
  // The subtotal row is printed only if a discount or tax stands between it and the total. A
  // claim's retention is added to it, because retention is taken off in a row of its own below the
  // grand total.
  const { discountAmount: discount, taxAmount: tax } = breakdownOf(invoice, settings.decimals)
  const { tone, ...grand } = totalLook(look)
  // With a claim the paid row shows the claim's own paidCash. The sums below still work from
  // invoice.paid.
  const paid = claim?.paidCash ?? invoice.paid
  // The offset is treated as a part of adjusted: with 50 adjusted and 30 offset, one row shows 30
  // from the balance and another the other 20. Both count as 0 when absent.
  const { adjusted = 0, offset = 0 } = invoice
  // What a job calls remaining is without the goods that came back, and without what was waived.
  const settled = invoice.total - invoice.paid - invoice.remaining
  // What neither payment nor adjustment explains is put down to returned goods. A sale of 1000
  // with 400 paid and 350 remaining has 250 settled; if 50 of that was adjusted, 200 came off
  // through returns.
  const offDebt = invoice.type === 'sale' ? settled - adjusted : 0
  // What was given back is added here because it has a row of its own further down, and the two
  // cancel out. With 100 given back in the example above, the rows read 1000 − 400 − 300 − 50 +
  // 100 = 350, which is what remains.
  const returned = offDebt + (givenBack?.amount ?? 0)
  // He pays another sale with it, or has it on his account.
  const beyond = invoice.type === 'sale' && !claim && !givenBack ? invoice.paid - invoice.total : 0
  // A missing `across` and an empty list both give an empty suffix, so the label then stands
  // without brackets. This one goes to the offset row, the next to the rows for money given back
  // or credited.
  const from = across?.from.length ? ` (${invoicesNamed(across.from)})` : ''
  const to = across?.to.length ? ` (منه في ${invoicesNamed(across.to)})` : ''
  const frame: CSSProperties = {
    border: `0.4mm solid ${palette.accent}`,
    borderRadius: '2mm',
    padding: roll ? '2mm' : '2mm 3mm',
  }
  // Marks with another placement are passed over here.
  const beside = marks.filter(({ placement }) => placement === 'beside-total')
  return (
    <>
      <div style={layout.total === 'framed' ? frame : {}}>
        {(discount > 0 || tax > 0) && (
          <Row look={look} label="المجموع" value={invoice.subtotal + (claim?.retention ?? 0)} />
        )}
        {discount > 0 && <Row look={look} label={discountLabel(invoice)} value={discount} sign="−" />}
        {tax > 0 && <Row look={look} label={`الضريبة (${invoice.taxRate}%)`} value={tax} />}
        <Row
          look={look}
          label="الإجمالي"
          value={claim?.work ?? invoice.total}
          bold
          tone={tone}
          style={{ ...grand, fontSize: type.fs(1) }}
        />
        {claim && claim.retention > 0 && (
          <Row look={look} label={claim.retentionLabel} value={claim.retention} sign="−" />
        )}
        {claim && claim.recovery > 0 && (
          <Row look={look} label="يخصم: استرداد الدفعة المقدمة" value={claim.recovery} sign="−" />
        )}
        {paid > 0 && <Row look={look} label="المدفوع" value={paid} />}
        {returned > 0 && <Row look={look} label="خُصم براجع" value={returned} sign="−" />}
        {offset > 0 && <Row look={look} label={`من الرصيد${from}`} value={offset} sign="−" />}
        {adjusted > offset && <Row look={look} label="تسوية" value={adjusted - offset} sign="−" />}
        {givenBack && <Row look={look} label={GIVEN_BACK[givenBack.how] + to} value={givenBack.amount} />}
        {beyond > 0 && <Row look={look} label={GIVEN_BACK.credited + to} value={beyond} />}
        {invoice.type === 'sale' && invoice.remaining > 0 && (
          <Row look={look} label={remainingLabel(look)} value={invoice.remaining} bold tone={due} />
        )}
      </div>
      {!look.hasAccountBeside && (
        <AccountBox look={look} style={{ marginTop: look.compact ? '2mm' : '3mm' }} />
      )}
      {beside.length > 0 && (
        <MarkImages
          paper={look.paper}
          marks={beside}
          base={markBaseMm(look.paper, 'beside-total')}
          style={{ justifyContent: 'flex-end', marginTop: '3mm' }}
        />
      )}
    </>
  )
}

/**
 * A claim comes first, whatever else applies. The longer wording is for a sheet with an account,
 * where the account's own sum owed also appears and the two must be told apart; a compact sheet
 * keeps the short one.
 */
function remainingLabel({ claim, compact, account }: InvoiceLook): string {
  if (claim) return 'المستحق الآن'
  return account && !compact ? 'المتبقي من هذه الفاتورة' : 'المتبقي'
}

/** The customer's account before and after this document, for one who owed, or had money with the business. */
export function AccountBox({ look, style }: { look: InvoiceLook; style?: CSSProperties }): ReactNode {
  const { invoice, account, roll, pad, compact, hair, line, soft, due, type } = look
  // Callers may render the box without asking whether there is an account. Totals does so only
  // while hasAccountBeside is false; otherwise the sheet's reckoning sets it in a column of its
  // own, and it must not appear twice.
  if (!account) return null
  const { before, effect } = account
  // Above zero the customer owes; below zero the business holds money of his. The rows print
  // absolute values, and the labels say which way each goes. With −300 before and an effect of
  // 500, the box reads 300 in his favour, + 500, then 200 owed in the due colour. A result of
  // exactly 0 keeps the label for a debt but not its colour.
  const after = before + effect
  const inline = compact ? '1.5mm 2.5mm' : '2mm 3mm'
  // The caller's style comes last, since the place decides the outside: a top margin under the
  // totals, or a fixed width as a column beside them.
  const box: CSSProperties = {
    border: `0.3mm solid ${hair}`,
    borderRadius: '1.5mm',
    padding: roll ? '1.5mm 2mm' : inline,
    background: roll || pad ? undefined : '#f7faf8',
    ...style,
  }
  const owedLabel = compact ? 'المستحق على الحساب' : 'الإجمالي المستحق على الحساب'
  return (
    <div data-nobreak style={box}>
      <div
        style={{
          marginBottom: compact ? '0.5mm' : '1mm',
          fontWeight: 700,
          color: soft,
          fontSize: type.fs(-1.5),
        }}
      >
        حساب الزبون
      </div>
      <Row look={look} label={before > 0 ? 'رصيد سابق' : 'رصيد لكم سابقًا'} value={Math.abs(before)} />
      <Row
        look={look}
        label={invoice.type === 'return' ? 'هذا الراجع' : 'هذه الفاتورة'}
        value={Math.abs(effect)}
        sign={effect < 0 ? '−' : '+'}
      />
      <div style={{ margin: '1mm 0', borderTop: `0.3mm solid ${line}` }} />
      <Row
        look={look}
        label={after >= 0 ? owedLabel : 'الرصيد لكم عندنا'}
        value={Math.abs(after)}
        bold
        tone={after > 0 ? due : undefined}
      />
    </div>
  )
}
