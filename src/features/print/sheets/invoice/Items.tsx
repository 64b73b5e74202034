/** What was sold: a table on a sheet, a list on a roll. */

import type { CSSProperties, ReactNode } from 'react'
import { roundStock } from '@/core/catalogue/product'
import { Amount, N } from '@/features/print/kit/figures'
import { damaged, LineMarks, pricedLines, RollItems, unitOf } from '@/features/print/kit/itemLines'
import { PicturedItem } from '@/features/print/kit/PicturedItem'
import { itemColsOf } from '@/features/print/kit/sheetType'
import type { InvoiceLook } from './invoiceLook'

/**
 * The edge columns are flagged by hand at each cell. Th reads both flags, for the rounded corners
 * and the flush padding; Td reads only `last`, which makes the line total bold and keeps it on one
 * line.
 */
type CellProps = { look: InvoiceLook; children: ReactNode; first?: boolean; last?: boolean }

/** The space in a cell: above and below, and at its sides. */
function roomOf({ compact, dense }: InvoiceLook): readonly [block: string, inline: string] {
  // Either flag alone is enough for the tight pair. The order is block, then inline, as the CSS
  // padding shorthand expects, so Td can join the two as they stand.
  return compact || dense ? ['1mm', '1.5mm'] : ['1.6mm', '2mm']
}

/**
 * The look itself is the props object, so callers spread it instead of passing a `look` prop. The
 * helpers Th and Td take it whole, because they need children and flags beside it.
 */
export function Items(look: InvoiceLook): ReactNode {
  return look.roll ? <RollList {...look} /> : <ItemTable {...look} />
}

function RollList({
  invoice,
  items,
  settings,
  type,
  layout,
  palette,
  soft,
  hair,
  line,
  spacing,
}: InvoiceLook): ReactNode {
  // The roll's heading follows the sheet's heading style: the hairline style takes the quiet line
  // colour, and every other style takes the accent.
  const head = layout.thead === 'hairline' ? line : palette.accent
  return (
    <div style={{ marginTop: spacing }}>
      <RollItems
        items={items}
        invoice={invoice}
        decimals={settings.decimals}
        dateFormat={settings.dateFormat}
        fs={type.fs}
        ink={palette.ink}
        soft={soft}
        hair={hair}
        head={head}
      />
    </div>
  )
}

function ItemTable(look: InvoiceLook): ReactNode {
  const { invoice, settings, type, paper, spacing, layout, pad, line, soft } = look
  const { decimals } = settings
  // `lines` and `totals` run in parallel, so a row finds its total by its index, and the rows must
  // come from `lines` in the order given here. The two places values are worked out once for the
  // whole table, so every price is printed with the same setting, and so is every total.
  const { lines, totals, pricePlaces, totalPlaces } = pricedLines(look.items, invoice, decimals)
  const columns = itemColsOf(paper)
  // Without a pad the optional chain gives undefined, which is not false, so a grid layout gets
  // its frame. Only a pad that sets tableRules to exactly false goes without.
  const isFramed = layout.rows === 'grid' && pad?.tableRules !== false
  return (
    <table
      style={{
        width: '100%',
        marginTop: spacing,
        borderCollapse: 'collapse',
        fontSize: type.fs(0),
        border: isFramed ? `0.3mm solid ${line}` : undefined,
      }}
    >
      <thead>
        <tr>
          <Th look={look} first>
            الصنف
          </Th>
          <Th look={look} width={type.colMm(columns.qty)}>
            الكمية
          </Th>
          <Th look={look} width={type.colMm(columns.price ?? 0)}>
            السعر
          </Th>
          <Th look={look} width={type.colMm(columns.total)} last>
            الإجمالي
          </Th>
        </tr>
      </thead>
      <tbody>
        {lines.map((item, at) => (
          <tr key={String(at)} style={{ background: groundOf(look, at) }}>
            <Td look={look}>
              <PicturedItem
                item={item}
                settings={settings}
                k={type.k}
                square={layout.rows === 'grid'}
                hair={look.hair}
              >
                <span style={{ fontWeight: 500 }}>{item.name}</span>
                {damaged(item, invoice.type) && (
                  <span style={{ color: soft, fontSize: type.fs(-1) }}> (تالف)</span>
                )}
                <LineMarks item={item} dateFormat={settings.dateFormat} color={soft} fontSize={type.fs(-1)} />
              </PicturedItem>
            </Td>
            <Td look={look}>
              <N>{roundStock(item.qty)}</N>
              {unitOf(item) && <span style={{ color: soft, fontSize: type.fs(-1) }}> {unitOf(item)}</span>}
            </Td>
            <Td look={look} nowrap>
              <Amount minor={item.unitPrice} decimals={decimals} places={pricePlaces} />
            </Td>
            <Td look={look} last>
              <Amount minor={totals[at] ?? 0} decimals={decimals} places={totalPlaces} />
            </Td>
          </tr>
        ))}
      </tbody>
    </table>
  )
}

/**
 * Rows count from 0 and even ones stay plain, so the first coloured row is the second on the
 * sheet. A pad gets no row colour. For a tinted layout, 0d is added to the accent as a hexadecimal
 * alpha of 13 in 255, about 5%; this works only while the accent is a six-digit hex colour.
 */
function groundOf({ layout, palette, zebra, pad }: InvoiceLook, row: number): string | undefined {
  if (pad || row % 2 === 0) return undefined
  if (layout.rows === 'tinted') return `${palette.accent}0d`
  return layout.rows === 'zebra' ? zebra : undefined
}

function Th({ look, children, width, first, last }: CellProps & { width?: string }): ReactNode {
  const { palette, soft, hair, line, zebra, layout } = look
  const [block, inline] = roomOf(look)
  const kind = layout.thead
  // These two kinds have neither a ground nor side borders, so the outer headings drop their outer
  // padding and line up with the edge of the table. The filled and grid kinds keep it, or the text
  // would touch the edge.
  const isFlush = kind === 'rule' || kind === 'hairline'
  const ink = { filled: palette.onAccent, hairline: soft, rule: palette.accentInk, grid: palette.accentInk }
  // The corners are logical, so under the sheet's right-to-left direction the first column rounds
  // on the right. A flag that is not set spreads nothing.
  const rounded: CSSProperties = {
    ...(first && { borderStartStartRadius: '1.5mm', borderEndStartRadius: '1.5mm' }),
    ...(last && { borderStartEndRadius: '1.5mm', borderEndEndRadius: '1.5mm' }),
  }
  // The record is typed by the heading kinds, so a new kind does not compile until it has a look
  // here. In the grid entry borderBottom must stay after border, which would otherwise reset the
  // accent line.
  const looks: Readonly<Record<typeof kind, CSSProperties>> = {
    filled: { background: palette.accent, ...rounded },
    hairline: { borderBottom: `0.3mm solid ${line}` },
    rule: { borderBottom: `0.5mm solid ${palette.accent}` },
    grid: {
      background: zebra,
      border: `0.25mm solid ${hair}`,
      borderBottom: `0.5mm solid ${palette.accent}`,
    },
  }
  // The two inline paddings follow the shorthand so that they override it: at a flush outer edge
  // they become 0, elsewhere they repeat the same value.
  return (
    <th
      style={{
        width,
        padding: `${block} ${inline}`,
        paddingInlineStart: isFlush && first ? 0 : inline,
        paddingInlineEnd: isFlush && last ? 0 : inline,
        textAlign: 'start',
        whiteSpace: 'nowrap',
        fontWeight: 700,
        color: ink[kind],
        ...looks[kind],
      }}
    >
      {children}
    </th>
  )
}

function Td({ look, children, last, nowrap }: CellProps & { nowrap?: boolean }): ReactNode {
  // One rule serves both cases. Each cell draws it below, and in a grid layout the later `border`
  // puts it on all four sides.
  const rule = `0.25mm solid ${look.hair}`
  return (
    <td
      style={{
        padding: roomOf(look).join(' '),
        textAlign: 'start',
        borderBottom: rule,
        ...(look.layout.rows === 'grid' && { border: rule }),
        fontWeight: last ? 700 : undefined,
        whiteSpace: last || nowrap ? 'nowrap' : undefined,
      }}
    >
      {children}
    </td>
  )
}
