/** Who buys, and the box in which a formal layout gathers what there is to know of the document. */
import type { CSSProperties, ReactNode } from 'react'

import { formatDay } from '@/core/values/days'
import { N } from '@/features/print/kit/figures'
import { Joined, NumbersLine } from '@/features/print/kit/identity'
import { paidHow } from '@/features/print/kit/settlement'
import type { InvoiceLook } from './invoiceLook'

/**
 * The trade follows the name in a lighter weight, because both callers wrap the whole in bold.
 */
function CustomerName({ invoice, customer, soft }: InvoiceLook): ReactNode {
  return (
    <>
      {invoice.customerName}
      {customer.trade && <span style={{ fontWeight: 500, color: soft }}> · {customer.trade}</span>}
    </>
  )
}

/** His address and official numbers. */
function CustomerDetails({
  customer,
  size,
  look,
}: {
  customer: InvoiceLook['customer']
  /**
   * A step for type.fs, not a length: CustomerBlock passes -1, and the tighter cells of
   * Particulars pass -1.5.
   */
  size: number
  look: InvoiceLook
}): ReactNode {
  const { address, numbers } = customer
  // Without an address and numbers there is no element at all, so no empty line opens under the
  // name.
  if (!address && numbers.length === 0) return null
  // The parts form an array, so the element in it needs a key of its own. An empty address or a
  // false in place of the numbers is filtered out before Joined sees it, which leaves no gap to be
  // joined.
  const parts = [address, numbers.length > 0 && <NumbersLine key="numbers" numbers={numbers} />]
  return (
    <div style={{ color: look.soft, fontSize: look.type.fs(size), fontWeight: 400 }}>
      <Joined parts={parts.filter(Boolean)} />
    </div>
  )
}

export function CustomerBlock(look: InvoiceLook): ReactNode {
  const { invoice, customer, roll, type, soft, spacing } = look
  // A layout with particulars shows the customer in its box, so this block steps aside there. The
  // name decides for the whole block: without it the phone is not printed either. On a roll only
  // the caption and the name with its trade remain.
  if (!invoice.customerName || look.layout.particulars) return null
  const caption: CSSProperties = { color: soft, fontSize: type.fs(-1.5) }
  return (
    <div
      style={{
        display: 'flex',
        flexWrap: 'wrap',
        justifyContent: 'space-between',
        gap: '4mm',
        marginTop: spacing,
      }}
    >
      <div style={{ minWidth: 0 }}>
        <div style={caption}>الزبون</div>
        <b>
          <CustomerName {...look} />
        </b>
        {!roll && <CustomerDetails customer={customer} size={-1} look={look} />}
      </div>
      {!roll && invoice.customerPhone && (
        <div style={{ textAlign: 'end' }}>
          <div style={caption}>الهاتف</div>
          <b>
            <N>{invoice.customerPhone}</N>
          </b>
        </div>
      )}
    </div>
  )
}

/**
 * The span counts columns of the three-column grid in Particulars and is 1 when left out.
 */
type Cell = { label: string; value: ReactNode; span?: number }

export function Particulars(look: InvoiceLook): ReactNode {
  const { invoice, payments, settings, fact, customer, palette, hair, soft, type } = look
  // The counterpart of the test in CustomerBlock: the same flag turns one on and the other off, so
  // the customer is not printed twice.
  if (!look.layout.particulars) return null
  // The third place goes to the layout's fact if there is one and it is not marked as text. In all
  // other cases it says how the document was paid, so the row is full either way.
  const third: Cell =
    fact && !fact.isText
      ? { label: fact.label, value: <N>{fact.value}</N> }
      : { label: 'طريقة الدفع', value: paidHow(invoice, payments, settings) }
  // The spans fill the row's three columns: 2 for the customer and 1 for the phone, or 3 for the
  // customer alone. Without a name the list stays empty and the row is left out, and the phone
  // with it.
  const party: Cell[] = invoice.customerName
    ? [
        {
          label: 'الزبون',
          span: invoice.customerPhone ? 2 : 3,
          value: (
            <>
              <CustomerName {...look} />
              <CustomerDetails customer={customer} size={-1.5} look={look} />
            </>
          ),
        },
        ...(invoice.customerPhone ? [{ label: 'الهاتف', value: <N>{invoice.customerPhone}</N> }] : []),
      ]
    : []
  // Each row is a grid of its own, so the spans within one must add up to 3 or a cell would wrap
  // onto a second line. The label serves as the key of its cell and has to differ from the others
  // in the row.
  const rows: Cell[][] = [
    [
      { label: 'رقم المستند', value: <N>{invoice.number}</N> },
      { label: 'التاريخ', value: <N>{formatDay(invoice.date, settings.dateFormat)}</N> },
      third,
    ],
    ...(party.length > 0 ? [party] : []),
  ]
  // Inner rules are drawn only above later rows and before later cells. The outer edge belongs to
  // the accent frame and would otherwise be lined twice.
  const rule = `0.25mm solid ${hair}`
  return (
    <div
      data-nobreak
      style={{
        marginTop: '3mm',
        border: `0.3mm solid ${palette.accent}`,
        borderRadius: '1.5mm',
        overflow: 'hidden',
      }}
    >
      {rows.map((cells, row) => (
        <div
          key={String(row)}
          style={{
            display: 'grid',
            gridTemplateColumns: '1fr 1fr 1fr',
            borderTop: row > 0 ? rule : undefined,
          }}
        >
          {cells.map(({ label, value, span = 1 }, at) => (
            <div
              key={label}
              style={{
                gridColumn: `span ${span}`,
                padding: '1.6mm 3mm',
                borderInlineStart: at > 0 ? rule : undefined,
              }}
            >
              <div style={{ color: soft, fontSize: type.fs(-1.5) }}>{label}</div>
              <b>{value}</b>
            </div>
          ))}
        </div>
      ))}
    </div>
  )
}
