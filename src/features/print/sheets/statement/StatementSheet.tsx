/** A party's account on paper: every movement of the period with the balance after it. */
import { type CSSProperties, Fragment, type ReactNode } from 'react'

import { balanceReading, supplierBalanceReading } from '@/core/money/balanceReadings'
import { inCurrency } from '@/core/money/currencies'
import {
  accountOwed,
  type PartyStatementRow,
  paidWords,
  type StatementLine,
} from '@/core/parties/accountStatement'
import type { ForeignPayable } from '@/core/parties/foreignPayables'
import type { PartyKind } from '@/core/parties/partyEntry'
import type { PartyDetails } from '@/core/sales/partyDetails'
import { formatDay, type IsoDay } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import type { DocumentKind, SheetSetting } from '@/features/print/document'
import { pxAt } from '@/features/print/kit/DocHead'
import { Amount, columnPlaces, N } from '@/features/print/kit/figures'
import { customerLines, Joined, NumbersLine } from '@/features/print/kit/identity'
import { softInk } from '@/features/print/kit/palette'
import { SheetFrame } from '@/features/print/kit/SheetFrame'
import { SheetTable, tableCell } from '@/features/print/kit/SheetTable'

/**
 * One shape serves customers and suppliers. The party picks the words and the way the balance is
 * read, while the lines are laid out the same way for both.
 */
export type StatementDoc = {
  readonly party: PartyKind
  readonly props: {
    readonly name: string
    readonly phone?: string
    readonly details?: PartyDetails
    /** The oldest first. */
    readonly lines: readonly PartyStatementRow[]
    /** What part of the balance is owed to a supplier in other currencies. */
    readonly foreign?: readonly ForeignPayable[]
    /** Held back, and not part of the balance. */
    readonly held?: MoneyAmount
    /** Absent for the whole account. */
    readonly from?: IsoDay
    /**
     * Closes the period and is also the date of the sheet.
     */
    readonly to: IsoDay
  }
}

/**
 * Columns name debit first and credit second, as the table prints them. The words trade places
 * between the parties, so that each column says what it means for the one who is reading; the
 * amounts themselves do not move. The reader in read turns a signed balance into a word and an
 * amount.
 */
const SIDES = {
  customer: { label: 'الزبون', copy: 'نسخة الزبون', read: balanceReading, columns: ['عليه', 'له'] },
  supplier: { label: 'المورّد', copy: 'نسخة المورّد', read: supplierBalanceReading, columns: ['له', 'عليه'] },
} as const

export const STATEMENT: DocumentKind<StatementDoc> = {
  paperFor: () => 'a4',
  // Two copies, the party's own first and then the shop's.
  copyLabels: ({ party }) => [SIDES[party].copy, 'نسخة المحل'],
  title: ({ props }) => `كشف حساب ${props.name}`.trim(),
  isNumbered: true,
  draw: (doc, setting) => <StatementSheet doc={doc} setting={setting} />,
}

/**
 * Three parts follow each other: who the party is and which period is covered, beside the balance;
 * the table of movements; and the money held back, which is told apart because no line or balance
 * includes it.
 */
export function StatementSheet({ doc, setting }: { doc: StatementDoc; setting: SheetSetting }): ReactNode {
  const { party, props } = doc
  // Details and held may be absent and get a default here. Foreign stays undefined, which the
  // optional call further down allows for.
  const { name, phone, details = {}, lines, foreign, held = 0, from, to } = props
  const { settings, k } = setting
  const px = pxAt(k)
  const soft = softInk(setting)
  const written = (amount: MoneyAmount) => <N>{formatMoney(amount, settings.decimals)}</N>
  const day = (text: IsoDay) => <N>{formatDay(text, settings.dateFormat)}</N>
  // The large balance at the top is worked out from the same lines as the table, and not passed in
  // beside them, so the two cannot come from different data. An account without a word for its
  // state is headed with the plain word for balance.
  const owed = SIDES[party].read(accountOwed(lines))
  // The helper takes the field names of a customer on an invoice, so the details are renamed for
  // it, those of a supplier too.
  const { trade, address, numbers } = customerLines({
    customerTradeName: details.tradeName,
    customerAddress: details.address,
    customerTaxNumber: details.taxNumber,
    customerCommercialReg: details.commercialReg,
  })
  // Parts that are missing are dropped before joining, or a separator would stand beside nothing.
  // The elements carry keys because they are members of an array.
  const about = [
    address,
    phone && <N key="phone">{phone}</N>,
    numbers.length > 0 && <NumbersLine key="numbers" numbers={numbers} />,
  ].filter(Boolean)
  return (
    <SheetFrame setting={setting} title="كشف حساب" date={to}>
      <div style={{ display: 'flex', justifyContent: 'space-between', gap: '6mm', marginTop: '4mm' }}>
        <div>
          <div style={{ color: soft, fontSize: px(11) }}>{SIDES[party].label}</div>
          <b style={{ fontSize: px(15) }}>{[name, trade].filter(Boolean).join(' · ')}</b>
          {about.length > 0 && (
            <div style={{ color: soft, fontSize: px(11.5) }}>
              <Joined parts={about} />
            </div>
          )}
          <div style={{ color: soft, fontSize: px(11.5) }}>
            {from ? (
              <>
                من {day(from)} إلى {day(to)}
              </>
            ) : (
              <>منذ بداية الحساب حتى {day(to)}</>
            )}
          </div>
        </div>
        <div style={{ textAlign: 'end' }}>
          <div style={{ color: soft, fontSize: px(11) }}>
            {owed.settled ? 'الحساب مسدَّد' : owed.word || 'الرصيد'}
          </div>
          <b style={{ fontSize: px(20) }}>{written(owed.amount)}</b> {settings.currencySymbol}
          {foreign?.map((payable) => (
            <div key={payable.currency} style={{ color: soft, fontSize: px(11.5) }}>
              <ForeignOwed {...payable} />
            </div>
          ))}
        </div>
      </div>
      <Lines lines={lines} columns={SIDES[party].columns} setting={setting} />
      {held > 0 && (
        <div data-nobreak style={{ marginTop: '3mm', color: soft, fontSize: px(11.5) }}>
          {party === 'supplier' ? 'محجوز لدينا من مستخلصاته ' : 'مبلغ محجوز لدى الزبون '}
          {written(held)} {settings.currencySymbol}
          {party === 'supplier'
            ? '، يُدفع عند التسليم ولا يدخل في الرصيد.'
            : '، غير مستحق بعد ولا يدخل في الرصيد.'}
        </div>
      )}
    </SheetFrame>
  )
}

/**
 * The sign chooses the words and is then removed: an owed amount of -50 reads as an advance of 50
 * that the supplier holds. An estimated amount is marked as such.
 */
function ForeignOwed({ currency, owed, estimated }: ForeignPayable): ReactNode {
  return (
    <>
      {owed > 0 ? 'منها' : 'دفعة مقدّمة لديه'} <N>{inCurrency(Math.abs(owed), currency)}</N>
      {estimated && ' (تقديري)'}
    </>
  )
}

/** With its note, unless it has a paper of its own, which tells that. A note may begin with the words of the label. */
function titleOf({ label, note, href }: StatementLine): string[] {
  if (!note || href) return [label]
  return note.startsWith(label) ? [note] : [label, note]
}

/** By which the supplier finds a bill or a payment in his own books. */
function foundBy({ numbers: { ours, his } = {}, foreign }: StatementLine): ReactNode[] {
  return [
    ours && (
      <>
        رقمها لدينا <N>{ours}</N>
      </>
    ),
    his && (
      <>
        رقمها لديه <N>{his}</N>
      </>
    ),
    foreign && <N>{inCurrency(foreign.amountForeign, foreign.currency)}</N>,
  ]
}

type LinesProps = {
  lines: readonly PartyStatementRow[]
  /** The words for debit and credit. */
  columns: readonly [string, string]
  setting: SheetSetting
}

/**
 * A row has five cells: four from movement, and the balance, which is added outside because a
 * folded line has none.
 */
function Lines({ lines, columns, setting }: LinesProps): ReactNode {
  const { settings, k } = setting
  const { decimals, dateFormat } = settings
  const px = pxAt(k)
  const soft = softInk(setting)
  const cell = tableCell(setting)
  // Amounts must stay on one line, or their digits would break across two.
  const figure: CSSProperties = { ...cell, whiteSpace: 'nowrap' }
  // One measure for debit, credit and balance together, so that an amount looks the same in
  // whichever of the three columns it stands.
  const places = columnPlaces(
    lines.flatMap(({ debit, credit, balance }) => [debit, credit, balance]),
    decimals,
  )
  // Zero gives false, which React draws as nothing, so the side of a movement that was not used
  // stays blank. The balance does not go through here, since a balance of zero has to be printed.
  const amount = (value: MoneyAmount) =>
    value !== 0 && <Amount minor={value} decimals={decimals} places={places} />
  // Used for a line and for those folded beneath it, so that both fill the same columns.
  const movement = (line: StatementLine) => {
    const { date, ref, debit, credit } = line
    // The first text that is left becomes the title, in the ink of the sheet, and the others
    // follow it in soft ink. Filtering has to come before the split, as the gaps from foundBy
    // would otherwise reach the joined parts. What was paid comes last.
    const [title, ...about] = [...titleOf(line), ...foundBy(line), paidWords(line, decimals)].filter(Boolean)
    return (
      <>
        <td style={{ ...cell, whiteSpace: 'nowrap', color: soft }}>
          <N>{formatDay(date, dateFormat)}</N>
        </td>
        <td style={cell}>
          {title}
          {ref && (
            <>
              {' '}
              <N>#{ref}</N>
            </>
          )}
          {about.length > 0 && (
            <span style={{ color: soft }}>
              {' · '}
              <Joined parts={about} />
            </span>
          )}
        </td>
        <td style={figure}>{amount(debit)}</td>
        <td style={figure}>{amount(credit)}</td>
      </>
    )
  }
  // The description has no width of its own and takes what the other four leave. Folded lines
  // follow their parent in smaller, softer type, with an empty last cell that keeps the row at
  // five columns. The fragment carries the key, as it is the outermost element for each line.
  return (
    <SheetTable
      setting={setting}
      columns={[['التاريخ', 24], ['البيان'], [columns[0], 27], [columns[1], 27], ['الرصيد', 30]]}
    >
      {lines.map((line) => (
        <Fragment key={line.key}>
          <tr>
            {movement(line)}
            <td style={{ ...figure, fontWeight: 700 }}>
              <Amount minor={line.balance} decimals={decimals} places={places} />
            </td>
          </tr>
          {line.children?.map((folded) => (
            <tr key={folded.key} style={{ color: soft, fontSize: px(11) }}>
              {movement(folded)}
              <td style={cell} />
            </tr>
          ))}
        </Fragment>
      ))}
    </SheetTable>
  )
}
