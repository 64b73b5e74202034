/** Shows a client what was spent of the money that he put at the project's disposal, and what is left of it. */
import type { ReactNode } from 'react'

import type { FundCostLine } from '@/core/projects/fund/fundCostLines'
import { type FundSheetItem, type FundSheetView, fundSheetView } from '@/core/projects/fund/fundSheet'
import { type FundStatement, fundStatementTitle } from '@/core/projects/fund/fundStatement'
import { marginLabel } from '@/core/projects/fund/fundTerms'
import { formatDay, formatDayShort, type IsoDay } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { type DocumentKind, FOR_CUSTOMER, type SheetSetting } from '@/features/print/document'
import { pxAt } from '@/features/print/kit/DocHead'
import { N } from '@/features/print/kit/figures'
import { Particulars } from '@/features/print/kit/Particulars'
import { softInk } from '@/features/print/kit/palette'
import { SheetFrame } from '@/features/print/kit/SheetFrame'
import { figureCell, SheetTable, tableCell } from '@/features/print/kit/SheetTable'
import { TotalLine } from '@/features/print/kit/TotalLine'

type FundDoc = { readonly statement: FundStatement }

/**
 * The statement is the whole input. What has to be worked out from it is worked out when the sheet
 * is drawn.
 */
export const FUND: DocumentKind<FundDoc> = {
  paperFor: () => 'a4',
  copyLabels: () => FOR_CUSTOMER,
  // The project's name joins the title here, while the sheet itself prints it among the
  // particulars. The trim takes off the space that an empty name would leave at the end.
  title: ({ statement }) => `${fundStatementTitle(statement.number)} ${statement.projectName}`.trim(),
  isNumbered: true,
  draw: ({ statement }, setting) => <FundSheet statement={statement} setting={setting} />,
}

/**
 * The shape that Costs draws. groupsOf turns work items and groups by kind alike into it, so the
 * table needs no branch for the two.
 */
type Group = {
  readonly key: string
  readonly label: string
  /** How a work item stands against its plan. */
  readonly sub?: string
  readonly lines: readonly FundCostLine[]
  readonly total: MoneyAmount
}

function FundSheet({ statement, setting }: FundDoc & { setting: SheetSetting }): ReactNode {
  const { settings, k } = setting
  const px = pxAt(k)
  // One view feeds the particulars, the table and the sums, so that all three rest on the same
  // reckoning. A negative left means that more was spent than handed over: -250 is printed as 250
  // under the caption for overspending, while 0 still counts as a remainder.
  const view = fundSheetView(statement)
  // A request of 0 prints nothing. It has its own null branch because React would write out a bare
  // 0 left over from &&, whereas an empty note leaves no trace.
  const { requested, note } = statement
  const written = (amount: MoneyAmount) => <N>{formatMoney(amount, settings.decimals)}</N>
  return (
    <SheetFrame
      setting={setting}
      title={fundStatementTitle(statement.number)}
      date={statement.date}
      ending={
        <>
          <Sums statement={statement} view={view} setting={setting} />
          {requested ? (
            <div data-nobreak style={{ marginTop: '4mm', fontSize: px(13), fontWeight: 700 }}>
              المطلوب: عهدة جديدة بمبلغ {written(requested)} {settings.currencySymbol}
            </div>
          ) : null}
          {note && (
            <div
              style={{
                marginTop: '3mm',
                color: softInk(setting),
                fontSize: px(12),
                overflowWrap: 'anywhere',
              }}
            >
              {note}
            </div>
          )}
        </>
      }
    >
      <Particulars
        setting={setting}
        columns={4}
        items={[
          ['العميل', statement.customerName],
          ['المشروع', statement.projectName],
          [
            view.left < 0 ? 'صُرف أكثر من العهدة بـ' : 'الباقي من العهدة',
            <>
              {written(Math.abs(view.left))} {settings.currencySymbol}
            </>,
          ],
        ]}
      />
      <Costs
        groups={groupsOf(view, settings.decimals)}
        none={statement.number > 0 ? 'لا مصروفات جديدة في هذا الكشف.' : 'لم يُصرف شيء من العهدة بعد.'}
        setting={setting}
      />
    </SheetFrame>
  )
}

/**
 * Work items win wherever the view has a list of them, even an empty one, since an empty array is
 * truthy. Costs then gets no groups and says its sentence instead.
 */
function groupsOf({ items, groups }: FundSheetView, decimals: number): Group[] {
  // The kind becomes the React key, and the other fields go over under their own names.
  if (!items) return groups.map(({ kind, ...group }) => ({ key: kind, ...group }))
  // An item without an id takes the key 'none', so two of them in one list would clash. A round of
  // 2 adds the fund's number 2 in brackets to the name; a missing round adds nothing.
  return items.map((item) => ({
    key: item.id ?? 'none',
    label: item.round ? `${item.name} (عهدة رقم ${item.round})` : item.name,
    sub: standingOf(item, decimals),
    lines: item.lines,
    total: item.total,
  }))
}

/**
 * Writes the small line under a work item: quantity, plan, spending to date and the difference.
 * With 1000 planned and 1200 spent, left is -200 and the last part reads as 200 over the plan;
 * with 1000 spent it reads as 0 remaining.
 */
function standingOf(
  { qty, unit, planned, spentToDate }: FundSheetItem,
  decimals: number,
): string | undefined {
  // Compared with undefined and not tested for truth, so that an item on which 0 was spent still
  // gets its line.
  if (spentToDate === undefined) return undefined
  const said = (words: string, amount: MoneyAmount) => `${words} ${formatMoney(amount, decimals)}`
  // The 0 merely lets the subtraction go through. Without a plan the last part is dropped by its
  // own check, and this difference is not shown.
  const left = (planned ?? 0) - spentToDate
  // A part whose condition fails is false and is filtered out before the joining, so no stray dot
  // is left. Amounts are already text by then, which is why a zero amount stays.
  return [
    qty !== undefined && ['الكمية', qty, unit].filter(Boolean).join(' '),
    planned !== undefined && said('المخطط', planned),
    said('المصروف حتى تاريخه', spentToDate),
    planned !== undefined && (left >= 0 ? said('المتبقي', left) : said('زاد على المخطط', -left)),
  ]
    .filter(Boolean)
    .join(' · ')
}

type CostsProps = {
  groups: readonly Group[]
  /** Said where there are no groups. */
  none: string
  setting: SheetSetting
}

/**
 * Draws a heading row for a group and its cost lines below it. The two form one array, in which
 * React compares keys, so a line's key must differ from that of its group.
 */
function Costs({ groups, none, setting }: CostsProps): ReactNode {
  // With stationery the heading rows get no grey fill. Their breakAfter asks the browser not to
  // end a page between a heading and its first line.
  const { settings, k, stationery } = setting
  const px = pxAt(k)
  const soft = softInk(setting)
  const cell = tableCell(setting)
  const figure = figureCell(setting)
  const written = (amount: MoneyAmount) => <N>{formatMoney(amount, settings.decimals)}</N>
  const day = (date: IsoDay) => <N>{formatDayShort(date)}</N>
  // The spans below count on these three columns: the sentence for no groups covers all of them,
  // and a heading covers the first two so that its total stands above the amounts.
  return (
    <SheetTable setting={setting} columns={[['التاريخ', 24], ['البيان'], ['المبلغ', 32, 'end']]}>
      {groups.length === 0 && (
        <tr>
          <td colSpan={3} style={{ ...cell, color: soft }}>
            {none}
          </td>
        </tr>
      )}
      {groups.map(({ key, label, sub, lines, total }) => [
        <tr key={key} style={{ background: stationery ? undefined : '#f2f4f3', breakAfter: 'avoid' }}>
          <td colSpan={2} style={cell}>
            <b>{label}</b>
            {sub && <div style={{ color: soft, fontSize: px(10.5) }}>{sub}</div>}
          </td>
          <td style={{ ...figure, fontWeight: 700 }}>{written(total)}</td>
        </tr>,
        ...lines.map((line) => (
          <tr key={line.key} data-nobreak>
            <td style={{ ...cell, color: soft, whiteSpace: 'nowrap' }}>{day(line.date)}</td>
            <td style={cell}>{line.label}</td>
            <td style={figure}>{written(line.amount)}</td>
          </tr>
        )),
      ])}
    </SheetTable>
  )
}

type SumsProps = FundDoc & { view: FundSheetView; setting: SheetSetting }

/** The money that came in beside what was made of it. */
function Sums({ statement, view, setting }: SumsProps): ReactNode {
  const { settings, k, stationery } = setting
  const { decimals, currencySymbol: symbol, dateFormat } = settings
  const line = { decimals, symbol, k, mono: Boolean(stationery) }
  // Number 0 stands for the account as it runs, so the captions speak of spending to date and not
  // of one statement.
  const isRunning = statement.number === 0
  // These are compared with 0 for inequality, so a negative amount is printed too; money returned
  // to the client shows only above 0.
  const { fee, margin, before } = view
  // A basis of 0 and a minWidth of 0 keep the two columns equal, however long a label is.
  const half = { flex: '1 1 0', minWidth: 0 } as const
  return (
    <div data-nobreak style={{ display: 'flex', alignItems: 'flex-start', gap: '8mm', marginTop: '5mm' }}>
      <div style={half}>
        {statement.batches.map(({ number, date, amount }) => (
          <TotalLine
            key={number}
            {...line}
            label={
              <>
                عهدة رقم <N>{number}</N> · <N>{formatDay(date, dateFormat)}</N>
              </>
            }
            value={amount}
          />
        ))}
        <TotalLine {...line} label="استُلم من العهدة" value={view.received} strong />
        {view.returned > 0 && <TotalLine {...line} label="أُعيد إلى العميل" value={view.returned} />}
      </div>
      <div style={half}>
        <TotalLine
          {...line}
          label={isRunning ? 'المصروفات حتى تاريخه' : 'مصروفات هذا الكشف'}
          value={view.spend}
        />
        {fee !== 0 && <TotalLine {...line} label={statement.feeLabel ?? 'الأتعاب'} value={fee} />}
        {margin !== 0 && <TotalLine {...line} label={marginLabel(margin)} value={margin} />}
        <TotalLine
          {...line}
          label={isRunning ? 'المصروفات والأتعاب حتى تاريخه' : 'مجموع الكشف'}
          value={view.total}
          strong
        />
        {before !== 0 && <TotalLine {...line} label="الكشوف السابقة" value={before} />}
        <TotalLine {...line} label="المصروف حتى الآن" value={view.toDate} strong />
      </div>
    </div>
  )
}
