/** The invoice as a traditional ruled form: a letterhead, a titled box, and everything in its own ruled cell. */

import type { CSSProperties, ReactNode } from 'react'
import { roundStock } from '@/core/catalogue/product'
import { tafqit } from '@/core/values/amountInWords'
import { formatDay } from '@/core/values/days'
import { noteLines } from '@/core/values/noteLines'
import { roundTo } from '@/core/values/numbers'
import { Amount, N } from '@/features/print/kit/figures'
import { damaged, LineMarks, pricedLines, unitOf } from '@/features/print/kit/itemLines'
import { PicturedItem } from '@/features/print/kit/PicturedItem'
import { type PairCell, PairsTable, packPairs, pairsThatFit } from '@/features/print/kit/pairs'
import {
  Captioned,
  type RuledGeometry,
  type RuledInks,
  RuledLetterhead,
  RuledTitleRow,
  ruledInks,
  StateTag,
} from '@/features/print/kit/ruled'
import { paidHow } from '@/features/print/kit/settlement'
import { TermsLines } from '@/features/print/kit/TermsText'
import { fitTerms } from '@/features/print/kit/terms'
import type { InvoiceLook } from './invoiceLook'
import { AccountBox, Totals } from './Totals'

/**
 * Used for plain documents only. One with a claim or a sales order takes the title from the look.
 */
const TITLES = { sale: 'فاتورة بيع', quote: 'عرض سعر', return: 'فاتورة راجع' } as const

/**
 * Both exported components leave `inks` out of their props and derive it themselves; the inner
 * parts get it handed down.
 */
type FormProps = { look: InvoiceLook; geometry: RuledGeometry; inks: RuledInks }

/** Everything above the totals. */
export function TraditionalSheet({ look, geometry }: Omit<FormProps, 'inks'>): ReactNode {
  const { invoice, settings, type, pad, copyLabel, claim, title, stamp } = look
  // RuledReckoning makes this same call with the same arguments. The two must stay alike, or the
  // upper and lower halves of the form would differ in colour.
  const inks = ruledInks(settings, Boolean(pad))
  const form = { look, geometry, inks }
  const paidInk = invoice.remaining > 0 ? inks.red : inks.green
  // A returned invoice takes the neutral label ink, whatever is still open on it. Otherwise the
  // tag is red while something remains and green once nothing does. It is used only if the look
  // has a stamp.
  const stateInk = invoice.isReturned ? inks.label : paidInk
  return (
    <>
      {!pad && (
        <RuledLetterhead
          settings={settings}
          inks={inks}
          fs={type.fs}
          nameDelta={geometry.name}
          nameSmallDelta={geometry.nameSmall}
          logoMm={geometry.logoMm}
          logoMaxMm={geometry.logoMaxMm}
          logoMaxWidthMm={geometry.logoMaxWidthMm}
        />
      )}
      <RuledTitleRow
        title={claim || invoice.salesOrder ? title : TITLES[invoice.type]}
        copyLabel={copyLabel}
        inks={inks}
        fs={type.fs}
        titleSize={`${roundTo(type.base * geometry.title, 2)}px`}
        padX={type.mm(6)}
        marginTop={pad ? '0' : type.mm(3)}
        end={stamp && <StateTag label={stamp.label} ink={stateInk} fs={type.fs} />}
      />
      <Facts {...form} />
      <Goods {...form} />
    </>
  )
}

function Facts({ look, geometry, inks }: FormProps): ReactNode {
  const { invoice, payments, settings, customer, type, pad, widthMm, padding, fact } = look
  // Gives a list of one cell or none, so that spreading it into a row drops a missing value
  // together with its label. The test is on the value itself, and a JSX element always passes it.
  // That is why the phone is checked before it is wrapped: wrapped first, an empty one would still
  // leave a cell.
  const cell = (label: string, value: ReactNode, span = 1): PairCell[] =>
    value ? [{ label, value, span }] : []
  const numbers = customer.numbers.flatMap(({ label, value }) => cell(label, <N>{value}</N>))
  // The same count goes to packPairs and to PairsTable. They have to agree, since the rows are
  // packed for exactly that many pairs across.
  const pairs = pairsThatFit(geometry, type, widthMm, padding)
  // Two groups, the document and the customer, packed in this order. A quote passes undefined as
  // its payment method and so has no such cell. The customer's name asks for a span of 2, as the
  // trade is joined to it; without either, the joined text is empty and the cell is dropped.
  const rows = [
    [
      ...cell(
        'الرقم',
        <span style={{ color: inks.serial }}>
          <N>{invoice.number}</N>
        </span>,
      ),
      ...cell('التاريخ', <N>{formatDay(invoice.date, settings.dateFormat)}</N>),
      ...cell('طريقة الدفع', invoice.type === 'quote' ? undefined : paidHow(invoice, payments, settings)),
      ...(fact && !fact.isText ? cell(fact.label, <N>{fact.value}</N>) : []),
    ],
    [
      ...cell('الزبون', [invoice.customerName, customer.trade].filter(Boolean).join(' · '), 2),
      ...cell('الهاتف', invoice.customerPhone && <N>{invoice.customerPhone}</N>),
      ...cell('العنوان', customer.address),
      ...numbers,
    ],
  ]
  return (
    <PairsTable
      rows={packPairs(rows, pairs)}
      pairs={pairs}
      labelWidth={type.colMm(geometry.labelMm)}
      inks={inks}
      fs={type.fs}
      cellPad={`${type.mm(0.9)} ${type.mm(1.5)}`}
      rowHeight={type.mm(5.5)}
      rules={pad?.tableRules !== false}
      marginTop={type.mm(3)}
    />
  )
}

function Goods({ look, geometry: { cols }, inks }: FormProps): ReactNode {
  const { invoice, settings, type, pad } = look
  const { decimals, dateFormat } = settings
  // A row takes its total by index, so `lines` and `totals` must keep their common order. The
  // running number in the first column is that index plus 1.
  const { lines, totals, pricePlaces, totalPlaces } = pricedLines(look.items, invoice, decimals)
  // A unit column needs a width in the geometry and at least one line with a unit. Without the
  // column, a line's unit is printed behind its quantity instead. The heading and the body cell
  // hang on this one flag; if they differed, all columns after it would shift.
  const hasUnits = cols.unit !== undefined && lines.some(unitOf)

  // True without a pad, and on a pad unless tableRules is exactly false. It governs the frame of
  // the table and the borders of its cells together.
  const isRuled = pad?.tableRules !== false
  const cell: CSSProperties = {
    padding: `${type.mm(1.4)} ${type.mm(1.5)}`,
    border: isRuled ? `0.25mm solid ${inks.rule}` : undefined,
    textAlign: 'start',
    verticalAlign: 'top',
  }
  // For headings, prices and totals, which must not break across lines. Names and quantities use
  // the plain cell and may wrap.
  const unbroken: CSSProperties = { ...cell, whiteSpace: 'nowrap' }
  // The text is also the key, so no two headings may be the same. A heading without a width leaves
  // its column to the browser: the item name passes none and so takes what the fixed columns
  // leave.
  const head = (text: string, width?: number) => (
    <th
      key={text}
      style={{
        ...unbroken,
        width: width === undefined ? undefined : type.colMm(width),
        background: inks.tint,
        color: inks.label,
        fontSize: type.fs(-1),
      }}
    >
      {text}
    </th>
  )
  return (
    <table
      style={{
        width: '100%',
        marginTop: type.mm(3),
        borderCollapse: 'collapse',
        border: isRuled ? `0.3mm solid ${inks.frame}` : undefined,
      }}
    >
      <thead>
        <tr>
          {head('م', cols.no)}
          {head('الصنف')}
          {hasUnits && head('الوحدة', cols.unit)}
          {head('الكمية', cols.qty)}
          {head('السعر', cols.price)}
          {head('الإجمالي', cols.total)}
        </tr>
      </thead>
      <tbody>
        {lines.map((item, at) => (
          <tr key={String(at)}>
            <td style={{ ...cell, textAlign: 'center', color: inks.label }}>
              <N>{at + 1}</N>
            </td>
            <td style={{ ...cell, fontWeight: 500 }}>
              <PicturedItem item={item} settings={settings} k={type.k} square hair={inks.rule}>
                {item.name}
                {damaged(item, invoice.type) && (
                  <span style={{ color: inks.label, fontWeight: 400, fontSize: type.fs(-1) }}> (تالف)</span>
                )}
                <LineMarks item={item} dateFormat={dateFormat} color={inks.label} fontSize={type.fs(-1)} />
              </PicturedItem>
            </td>
            {hasUnits && <td style={{ ...cell, textAlign: 'center' }}>{item.unit}</td>}
            <td style={cell}>
              <N>{roundStock(item.qty)}</N>
              {!hasUnits && unitOf(item) && <span style={{ fontSize: type.fs(-1) }}> {unitOf(item)}</span>}
            </td>
            <td style={unbroken}>
              <Amount minor={item.unitPrice} decimals={decimals} places={pricePlaces} />
            </td>
            <td style={{ ...unbroken, fontWeight: 700 }}>
              <Amount minor={totals[at] ?? 0} decimals={decimals} places={totalPlaces} />
            </td>
          </tr>
        ))}
      </tbody>
    </table>
  )
}

/** The totals at the end side, and what is said in words beside them. */
export function RuledReckoning({ look, geometry }: Omit<FormProps, 'inks'>): ReactNode {
  const { invoice, settings, paper, k, type, claim, pad } = look
  const inks = ruledInks(settings, Boolean(pad))
  // The fitted terms depend on the paper, the scale and the points setting. TermsLines below gets
  // the same points value, so that the fitting and the printing agree.
  const terms = fitTerms(settings.terms, paper, { k, points: settings.termsPoints })
  const notes = noteLines(invoice.notes)
  // Shared by the three captioned boxes. `ruled` also decides the frame around the totals, so a
  // pad without table rules loses all of these lines at once.
  const box = { inks, type, ruled: pad?.tableRules !== false }
  // The account and the totals both take this width and do not shrink. On a compact sheet that has
  // both, 62 replaces the geometry's own measure, because the words must fit in what two such
  // columns leave. Either number passes through type.colMm before it is used.
  const width = type.colMm(look.compact && look.hasAccountBeside ? 62 : geometry.figuresMm)
  // The words column alone is flexible, and its minWidth of 0 lets long text wrap instead of
  // pushing the figures out. As in the open layout, the amount in words follows claim.work where
  // there is a claim, to match the grand total in Totals.
  return (
    <div style={{ display: 'flex', alignItems: 'flex-start', gap: type.mm(4), marginTop: type.mm(3) }}>
      <div style={{ display: 'flex', flexDirection: 'column', flex: 1, minWidth: 0, gap: type.mm(2) }}>
        {settings.showTafqit && invoice.total > 0 && (
          <Captioned {...box} caption="المبلغ كتابةً">
            {tafqit(claim?.work ?? invoice.total, { decimals: settings.decimals })}
          </Captioned>
        )}
        {notes.length > 0 && (
          <Captioned {...box} caption="ملاحظات">
            {notes.map((line, at) => (
              <div key={String(at)} style={{ overflowWrap: 'anywhere' }}>
                {line}
              </div>
            ))}
          </Captioned>
        )}
        {terms.lines.length > 0 && (
          <Captioned {...box} caption="الشروط">
            <TermsLines fit={terms} points={settings.termsPoints} fs={type.fs} />
          </Captioned>
        )}
      </div>
      {look.hasAccountBeside && (
        <AccountBox look={look} style={{ boxSizing: 'border-box', width, flexShrink: 0 }} />
      )}
      <div
        data-nobreak
        style={{
          width,
          flexShrink: 0,
          boxSizing: 'border-box',
          padding: `${type.mm(1)} ${type.mm(2)}`,
          border: box.ruled ? `0.3mm solid ${inks.frame}` : undefined,
        }}
      >
        <Totals {...look} />
      </div>
    </div>
  )
}
