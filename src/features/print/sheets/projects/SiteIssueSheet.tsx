/** Goes with the materials to a site or back from it, and is signed at both ends. */
import type { ReactNode } from 'react'

import { type SiteIssueSheetView, siteIssueSheetTitle } from '@/core/projects/site/siteIssueSheet'
import { measuresInOrder } from '@/core/values/arabicText'
import { formatCount } from '@/core/values/counted'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import type { DocumentKind, SheetSetting } from '@/features/print/document'
import { pxAt } from '@/features/print/kit/DocHead'
import { N } from '@/features/print/kit/figures'
import { Particulars } from '@/features/print/kit/Particulars'
import { softInk } from '@/features/print/kit/palette'
import { onHalfSheet, SheetFrame } from '@/features/print/kit/SheetFrame'
import { figureCell, SheetTable, tableCell } from '@/features/print/kit/SheetTable'
import { Signatures } from '@/features/print/kit/Signatures'
import { NoteAndDay } from './NoteAndDay'

/**
 * withCost is true or absent. It governs the two cost columns and the total row together.
 */
type SiteIssueDoc = { readonly sheet: SiteIssueSheetView; readonly withCost?: true }

export const SITE_ISSUE: DocumentKind<SiteIssueDoc> = {
  paperFor: () => 'a5',
  // Two labels, one for the copy that stays at the site and one for the shop's.
  copyLabels: () => ['نسخة الموقع', 'نسخة المحل'],
  title: ({ sheet }) => `${siteIssueSheetTitle(sheet)} ${sheet.projectName}`.trim(),
  isNumbered: true,
  // The setting is fitted to the half sheet here, once, so that the scale, the cells and the frame
  // inside SiteIssueSheet all come from the same fitted setting.
  draw: (doc, setting) => <SiteIssueSheet {...doc} setting={onHalfSheet(setting)} />,
}

const STORE = 'أمين المخزن'
const DRIVER = ['السائق', 'نقله'] as const

/**
 * Looked up by the direction of the sheet. Whoever hands over stands first and whoever receives
 * stands second, so the storekeeper changes places between out and back, while the driver signs
 * third in both.
 */
const SIGNED_BY = {
  out: [[STORE, 'سلّمه'], ['المستلم في الموقع', 'استلمه'], DRIVER],
  back: [['المسلِّم في الموقع', 'سلّمه'], [STORE, 'استلمه'], DRIVER],
} as const

/**
 * Quantities, costs and the total are printed as the view gives them; nothing is added up here.
 * The number of items at the end counts lines and not pieces: two lines of 10 each give 2.
 */
function SiteIssueSheet({ sheet, withCost, setting }: SiteIssueDoc & { setting: SheetSetting }): ReactNode {
  const { settings, k, stationery } = setting
  const px = pxAt(k)
  const soft = softInk(setting)
  const cell = tableCell(setting)
  const figure = figureCell(setting)
  // The rule above the total goes away only where the stationery sets tableRules to false.
  // Stationery that leaves it unset gets a black rule, and a sheet without stationery a dark grey
  // one. It is spread after the cell's style, so that its top border wins.
  const sumRule =
    stationery?.tableRules === false ? {} : { borderTop: `2px solid ${stationery ? '#000000' : '#333333'}` }
  const written = (amount: MoneyAmount) => <N>{formatMoney(amount, settings.decimals)}</N>
  // The total's caption spans 5 columns: number, item, quantity, unit and unit cost. That puts the
  // sum under the values, so a new column before them must change the span as well. Rows are keyed
  // by position, which lets the same item stand on two lines.
  return (
    <SheetFrame
      setting={setting}
      title={siteIssueSheetTitle(sheet)}
      date={sheet.date}
      ending={
        <>
          <div style={{ marginTop: '2mm', color: soft, fontSize: px(11) }}>
            عدد الأصناف: <N>{sheet.lines.length}</N>
          </div>
          <NoteAndDay setting={setting} label="ملاحظة" note={sheet.note} date={sheet.date} />
        </>
      }
      closing={
        <Signatures
          setting={setting}
          blocks={SIGNED_BY[sheet.direction]}
          lines={['الاسم: .....................', 'التاريخ: ...................']}
        />
      }
    >
      <Particulars
        setting={setting}
        items={[
          ['المشروع', sheet.projectName],
          ['الموقع', sheet.site],
          ['العميل', sheet.customerName],
        ]}
      />
      <SheetTable
        setting={setting}
        columns={[
          ['#', 8],
          ['الصنف'],
          ['الكمية', 18, 'end'],
          ['الوحدة', 16],
          ...(withCost
            ? ([
                ['تكلفة الوحدة', 20, 'end'],
                ['القيمة', 22, 'end'],
              ] as const)
            : []),
        ]}
      >
        {sheet.lines.map(({ name, unit, qty, unitCost, value }, at) => (
          <tr key={String(at)}>
            <td style={{ ...cell, color: soft }}>
              <N>{at + 1}</N>
            </td>
            <td style={{ ...cell, fontWeight: 600 }}>{measuresInOrder(name)}</td>
            <td style={{ ...figure, fontWeight: 700 }}>
              <N>{formatCount(qty)}</N>
            </td>
            <td style={cell}>{unit}</td>
            {withCost && (
              <>
                <td style={figure}>{written(unitCost)}</td>
                <td style={figure}>{written(value)}</td>
              </>
            )}
          </tr>
        ))}
        {withCost && (
          <tr style={{ fontWeight: 700 }}>
            <td colSpan={5} style={{ ...cell, ...sumRule }}>
              {sheet.direction === 'back' ? 'الإجمالي الراجع بالتكلفة' : 'الإجمالي بالتكلفة'}
            </td>
            <td style={{ ...figure, ...sumRule }}>
              {written(sheet.total)} {settings.currencySymbol}
            </td>
          </tr>
        )}
      </SheetTable>
    </SheetFrame>
  )
}
