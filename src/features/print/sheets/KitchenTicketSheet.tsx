/** What a cook reads at his station: large, black, and nothing of the shop's design. */
import type { CSSProperties, ReactNode } from 'react'

import type { KitchenTicket, KitchenTicketLine } from '@/core/food/kitchenTickets'
import { counted, formatCount, NOUNS } from '@/core/values/counted'
import { clockOf } from '@/core/values/days'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import type { DocumentKind, SheetSetting } from '@/features/print/document'
import { N } from '@/features/print/kit/figures'
import { RollArticle, rollOf, rollType } from './RollArticle'

/**
 * Wraps the ticket, since a document kind hands its title and its drawing one document object.
 */
type KitchenDoc = { readonly ticket: KitchenTicket }

/**
 * rollOf turns whatever paper is asked for into a roll, '58mm' as it is and the rest into '80mm'.
 * A ticket sent with A4 therefore comes out as 80 mm, and resolvePrint gives it neither a pad nor
 * a running title.
 */
export const KITCHEN: DocumentKind<KitchenDoc> = {
  paperFor: rollOf,
  // Both copies stay in the shop, so they bear the same label. resolvePrint asks for the labels
  // only when two copies are printed and the settings allow them. The word for a copy on the
  // ticket itself comes from `ticket.copy` instead.
  copyLabels: () => ['نسخة المحل', 'نسخة المحل'],
  // Trimmed because an empty station name would leave a space at the end.
  title: ({ ticket: { cancel, orderNumber, stationName } }) =>
    `${cancel ? 'إلغاء' : 'ورقة المطبخ'} طلب ${orderNumber} ${stationName}`.trim(),
  draw: ({ ticket }, setting) => <KitchenTicketSheet ticket={ticket} setting={setting} />,
}

/**
 * The smallest type on the ticket, whatever the paper. On the narrow roll 14 × 0.82 = 11.48 would
 * round to 11, and is held at 12.
 */
const FLOOR_PX = 12

const BLACK = '#000000'

/**
 * Takes a size as designed for the 80 mm roll and gives the pixels for the roll in use. Head and
 * Line are handed this function so that they needn't know the paper.
 */
type Size = (base: number) => number

/**
 * Stacks the ticket from top to bottom: a boxed word if it cancels, a word if it is a copy, the
 * head, the lines in the order they come, the boxed note, and last the shop's name with the count.
 * Parts without a value take no room.
 */
function KitchenTicketSheet({
  ticket,
  setting,
}: {
  ticket: KitchenTicket
  setting: SheetSetting
}): ReactNode {
  const { settings } = setting
  // Narrows the plain paper name to a roll, which rollType and RollArticle need. Doing it again
  // after `paperFor` changes nothing, as a roll stays itself.
  const paper = rollOf(setting.paper)
  // On 80 mm sizes stay as written, on 58 mm they shrink to 0.82: 34 becomes 28 and 20 becomes 16.
  // The order number starts from a smaller base as well, 40 in place of 48, and so ends at 33.
  const px = rollType(paper, { narrow: 0.82, smallest: FLOOR_PX })
  // Adds up quantities, not lines, and voided lines are counted with the rest. Two lines of 1.5
  // and 2 make 3.5, which is rounded up to 4.
  const count = roundHalfUp(sumOf(ticket.lines, ({ qty }) => qty))
  return (
    <RollArticle
      name="kitchen-ticket"
      settings={settings}
      paper={paper}
      style={{ fontSize: px(15), lineHeight: 1.35 }}
    >
      {ticket.cancel && (
        <div
          style={{
            marginBottom: '2mm',
            padding: '1mm 0',
            border: `3px solid ${BLACK}`,
            fontSize: px(34),
            fontWeight: 700,
            lineHeight: 1.2,
            textAlign: 'center',
          }}
        >
          إلغاء
        </div>
      )}
      {ticket.copy && (
        <div style={{ marginBottom: '1mm', fontSize: px(14), fontWeight: 700, textAlign: 'center' }}>
          نسخة
        </div>
      )}
      <Head ticket={ticket} px={px} numberSize={px(paper === '58mm' ? 40 : 48)} />
      {ticket.lines.map((line, at) => (
        <Line key={String(at)} line={line} px={px} />
      ))}
      {ticket.note && (
        <div
          data-nobreak
          style={{
            marginTop: '2mm',
            padding: '1mm 1.5mm',
            border: `2px solid ${BLACK}`,
            fontSize: px(16),
            fontWeight: 700,
          }}
        >
          {ticket.note}
        </div>
      )}
      <div style={{ marginTop: '2mm', fontSize: px(13), textAlign: 'center' }}>
        {[settings.merchantName, counted(count, NOUNS.product)].filter(Boolean).join(' · ')}
      </div>
    </RollArticle>
  )
}

/**
 * Two columns. The number's side doesn't shrink, up to 60% of the width, while the station's side
 * may, so a long station name wraps and leaves the order number whole.
 */
function Head({
  ticket,
  px,
  numberSize,
}: {
  ticket: KitchenTicket
  px: Size
  /**
   * Already in pixels for this roll. Passing it through `px` again would shrink it twice on the
   * narrow one.
   */
  numberSize: number
}): ReactNode {
  // Channel, table and round share one line, and missing ones are dropped before joining, so no
  // separator is left dangling. The word for the table is put in front only when there is a table.
  const { channel, table, roundLabel, waiter } = ticket
  return (
    <header
      style={{
        display: 'flex',
        alignItems: 'flex-start',
        justifyContent: 'space-between',
        gap: '2mm',
        paddingBottom: '1.5mm',
        borderBottom: `2px solid ${BLACK}`,
      }}
    >
      <div style={{ minWidth: 0 }}>
        <b style={{ fontSize: px(17) }}>{ticket.stationName}</b>
        <div style={{ fontSize: px(14) }}>
          {[channel, table && `طاولة ${table}`, roundLabel].filter(Boolean).join(' · ')}
        </div>
        {waiter && <div style={{ fontSize: px(13) }}>{waiter}</div>}
      </div>
      <div style={{ flexShrink: 0, maxWidth: '60%', textAlign: 'end' }}>
        <div style={{ fontSize: px(13) }}>طلب</div>
        <div style={{ fontSize: numberSize, fontWeight: 700, lineHeight: 1 }}>
          <N>{ticket.orderNumber}</N>
        </div>
        <div style={{ marginTop: '1mm', fontSize: px(14) }}>
          <N>{clockOf(ticket.at)}</N>
        </div>
      </div>
    </header>
  )
}

/**
 * One item with all that changes it, kept together by `data-nobreak`. What is left out stands in
 * boxes, what is added is bold beneath, then come the notes, the free note and the seat.
 */
function Line({ line, px }: { line: KitchenTicketLine; px: Size }): ReactNode {
  // Set on the whole line and once more on each omission, because a line drawn through a parent
  // doesn't carry into its inline blocks. Without the second one, the boxes of a voided item would
  // stand unstruck.
  const struck = line.voided && 'line-through'
  // The indent of 10 mm is the quantity's least width of 8 mm and the gap of 2 mm, so details
  // begin under the item's name. It has to change along with those two. A quantity wider than 8 mm
  // pushes only the name further in.
  const under = (size: number): CSSProperties => ({ marginInlineStart: '10mm', fontSize: px(size) })
  return (
    <div
      data-line
      data-nobreak
      style={{
        padding: '1.5mm 0',
        borderBottom: `1px dashed ${BLACK}`,
        textDecoration: struck,
      }}
    >
      <div style={{ display: 'flex', alignItems: 'baseline', gap: '2mm' }}>
        <b style={{ flexShrink: 0, minWidth: '8mm', fontSize: px(22) }}>
          <N>{formatCount(line.qty)}</N>
          <span style={{ fontSize: px(15) }}>×</span>
        </b>
        <b style={{ minWidth: 0, fontSize: px(20) }}>{line.name}</b>
      </div>
      {line.from && <div style={under(14)}>من {line.from}</div>}
      {line.omits.map((omitted) => (
        <span
          key={omitted}
          data-omit
          style={{
            display: 'inline-block',
            marginTop: '1mm',
            marginInlineStart: '10mm',
            padding: '0 1.5mm',
            border: `2px solid ${BLACK}`,
            fontSize: px(18),
            fontWeight: 700,
            textDecoration: struck,
          }}
        >
          {omitted}
        </span>
      ))}
      {line.adds.map((added) => (
        <div key={added} style={{ ...under(17), fontWeight: 700 }}>
          {added}
        </div>
      ))}
      {line.notes.map((note) => (
        <div key={note} style={{ ...under(16), fontWeight: 700 }}>
          {note}
        </div>
      ))}
      {line.note && (
        <div style={under(16)}>
          ملاحظة: <b>{line.note}</b>
        </div>
      )}
      {line.seat && <div style={under(14)}>مقعد {line.seat}</div>}
    </div>
  )
}
