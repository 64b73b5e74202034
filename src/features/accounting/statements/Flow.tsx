/*
 * Shows the cash movement of a window: a hero card with the closing balance, then one sheet for
 * each group of rows, then the net. Rows pass through flowLines, which turns signed amounts into
 * unsigned ones with a direction and a tone, and AmountSheet draws them. The net goes through the
 * same helper, moved, so its sign is told in the same way as that of the rows. When no group has
 * rows, a single quiet sheet takes the place of both the groups and the net.
 */
import { type FlowRow, flowHeadline } from '@/core/accounting/statements/cashFlow'
import { formatDayShort } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import type { DayWindow } from '@/core/values/periods'
import { openLedger } from '@/features/accounting/openLedger'
import { useCashFlow } from '@/store/views/statements'
import { Quiet } from '@/ui/panels/Panel'
import { StatementHero } from '@/ui/panels/StatementHero'
import { Sheet } from '@/ui/panels/statement'
import { Muted } from '@/ui/text/Muted'
import { type AmountLine, AmountSheet, gainTone } from './AmountSheet'
import type { StatementProps } from './statementProps'
import { useFigures } from './useFigures'

export function Flow({ window }: StatementProps) {
  const { from, to } = window
  const { write, symbol } = useFigures()
  const flow = useCashFlow(from, to)
  if (!flow) return null

  const { opening, closing, net, inflows, outflows, financing } = flow
  const { inflow, outflow, partner } = flowHeadline(flow)
  // Financing lines get a share of 0 after flowLines has worked one out. Groups without rows are
  // dropped here, so the length of this list also decides below whether the net is shown.
  const groups = [
    { title: 'ما دخل', lines: flowLines(inflows, window) },
    { title: 'ما خرج', lines: flowLines(outflows, window) },
    // What a partner puts in and takes out is no part of any whole.
    { title: 'من الشريك وإليه', lines: flowLines(financing, window).map((line) => ({ ...line, share: 0 })) },
  ].filter(({ lines }) => lines.length > 0)
  return (
    <>
      <StatementHero
        caption={`الرصيد الختامي · ${formatDayShort(to)}`}
        value={write(Math.abs(closing))}
        symbol={symbol}
        badge={closing < 0 ? 'عجز' : undefined}
        note="ما في الخزينة والمصارف والمحافظ معًا."
        stats={[
          {
            label: from ? `الافتتاحي · ${formatDayShort(from)}` : 'الافتتاحي',
            value: opening < 0 ? `${write(Math.abs(opening))} عجز` : write(opening),
          },
          { label: 'دخل', value: write(inflow) },
          { label: 'خرج', value: write(outflow) },
          ...(partner === 0
            ? []
            : [{ label: partner > 0 ? 'أدخل الشريك' : 'سحب الشريك', value: write(Math.abs(partner)) }]),
        ]}
      />
      {groups.map((group) => (
        <AmountSheet key={group.title} {...group} />
      ))}
      {groups.length > 0 ? (
        <AmountSheet lines={[{ label: 'صافي الحركة', ...moved(net), total: true }]} />
      ) : (
        <Sheet>
          <Quiet>لا حركة نقدية في هذه الفترة.</Quiet>
        </Sheet>
      )}
      <Muted size={12}>التحويلات بين حسابات المحل لا تظهر هنا، فهي لا تغيّر ما يملكه من نقد.</Muted>
    </>
  )
}

/**
 * The sign moves into direction and tone: -250 gives 250 with 'out' twice, while 0 counts as 'in'.
 */
function moved(amount: number) {
  const direction = amount < 0 ? 'out' : 'in'
  return { amount: Math.abs(amount), direction, tone: gainTone(amount) } as const
}

function flowLines(rows: readonly FlowRow[], window: DayWindow): AmountLine[] {
  // Absolute values keep a row of the opposite sign from shrinking the whole. Amounts of 300 and
  // -100 make 400, with shares of 0.75 and 0.25. A whole of 0 gives shares of 0 instead of a
  // division by zero.
  const whole = sumOf(rows, ({ amount }) => Math.abs(amount))
  return rows.map(({ key, label, amount, accountId }) => ({
    key,
    label,
    ...moved(amount),
    share: whole > 0 ? Math.abs(amount) / whole : 0,
    onPress: accountId ? () => openLedger(accountId, window) : undefined,
  }))
}
