/** A subcontractor's claim: this one beside those before it, and what has been reached of his contract. */
import type { ReactNode } from 'react'
import { type SubClaimSheetView, subClaimLines } from '@/core/projects/subcontracts/subClaimSheet'
import { subClaimTitle } from '@/core/projects/subcontracts/subClaims'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import type { DocumentKind, PrintMark, SheetSetting } from '@/features/print/document'
import { pxAt } from '@/features/print/kit/DocHead'
import { N } from '@/features/print/kit/figures'
import { Joined } from '@/features/print/kit/identity'
import { Particulars } from '@/features/print/kit/Particulars'
import { SheetFrame } from '@/features/print/kit/SheetFrame'
import { figureCell, SheetTable, tableCell } from '@/features/print/kit/SheetTable'
import { Signatures } from '@/features/print/kit/Signatures'

/**
 * The marks go on to the signatures untouched, and may be absent.
 */
type SubClaimDoc = { readonly sheet: SubClaimSheetView; readonly marks?: readonly PrintMark[] }

export const SUB_CLAIM: DocumentKind<SubClaimDoc> = {
  paperFor: () => 'a4',
  copyLabels: () => ['نسخة المورّد', 'نسخة المحل'],
  // The supplier's name is added for the document's title; the heading on the sheet has the
  // claim's title alone. An empty name leaves no space behind, thanks to the trim.
  title: ({ sheet }) => `${subClaimTitle(sheet.number)} ${sheet.supplierName}`.trim(),
  isNumbered: true,
  draw: (doc, setting) => <SubClaimSheet {...doc} setting={setting} />,
}

/**
 * subClaimLines decides which rows there are and in what order. It pairs a label with a key, and
 * that key picks the amount out of the object behind each column, so previous, current and toDate
 * must all know the key.
 */
function SubClaimSheet({ sheet, marks, setting }: SubClaimDoc & { setting: SheetSetting }): ReactNode {
  const { settings, k } = setting
  const px = pxAt(k)
  const cell = tableCell(setting)
  const figure = figureCell(setting)
  const written = (amount: MoneyAmount) => <N>{formatMoney(amount, settings.decimals)}</N>
  // Writes the number as it comes, without rounding it.
  const percent = (value: number) => <N>{value}%</N>
  // A first claim has nothing before it, so its column of earlier amounts is left out: claim 1 has
  // two columns of money, claim 3 has three. The captions serve as React keys too and must differ.
  // The pairs are const so that caption and amounts keep their own types when taken apart.
  const columns = [
    ...(sheet.number > 1 ? ([['السابق', sheet.previous]] as const) : []),
    ['هذا المستخلص', sheet.current] as const,
    ['الإجمالي حتى تاريخه', sheet.toDate] as const,
  ]
  // The large figure at the foot is the net of this claim alone, the same amount that the bold net
  // row has in the column for this claim, and not the net to date. The table's header is built
  // from the same columns as its cells, so the two cannot drift apart.
  return (
    <SheetFrame
      setting={setting}
      title={subClaimTitle(sheet.number)}
      date={sheet.date}
      closing={
        <Signatures
          setting={setting}
          marks={marks}
          blocks={[['المقاول'], ['المهندس'], ['المعتمد']]}
          lines={['التوقيع: .....................']}
        />
      }
    >
      <Particulars
        setting={setting}
        items={[
          ['المقاول', <Joined key="supplier" parts={[sheet.supplierName, sheet.trade]} />],
          ['المشروع', <Joined key="project" parts={[sheet.projectName, sheet.site]} />],
          ['الأعمال', sheet.scope],
          [
            'قيمة العقد',
            <>
              {written(sheet.value)} {settings.currencySymbol}
            </>,
          ],
          ['المنجز حتى تاريخه', percent(sheet.pct)],
          ['مرجعه', sheet.ref && <N>{sheet.ref}</N>],
        ]}
      />
      <SheetTable
        setting={setting}
        columns={[['البيان'], ...columns.map(([caption]) => [caption, 36, 'end'] as const)]}
      >
        {subClaimLines(sheet).map(([label, key]) => (
          <tr key={key} style={{ fontWeight: key === 'net' ? 700 : undefined }}>
            <td style={cell}>
              {label}
              {key === 'retention' && sheet.retentionPct && <> ({percent(sheet.retentionPct)})</>}
            </td>
            {columns.map(([caption, amounts]) => (
              <td key={caption} style={figure}>
                {written(amounts[key])}
              </td>
            ))}
          </tr>
        ))}
      </SheetTable>
      <div data-nobreak style={{ marginTop: '5mm', textAlign: 'end' }}>
        <div style={{ fontSize: px(12) }}>الصافي المستحق عن هذا المستخلص</div>
        <b style={{ fontSize: px(20) }}>{written(sheet.current.net)}</b> {settings.currencySymbol}
      </div>
      {sheet.note && (
        <div style={{ marginTop: '2mm', fontSize: px(12), overflowWrap: 'anywhere' }}>
          ملاحظة: {sheet.note}
        </div>
      )}
    </SheetFrame>
  )
}
