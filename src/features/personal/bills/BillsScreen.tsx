/** What the owner pays again and again: what is due, what is late, and what he has stopped. */
import { router } from 'expo-router'

import { billDueWords, type PfBillView, rhythmLabel } from '@/core/personal/bills'
import { formatDayShort } from '@/core/values/days'
import { PayRow } from '@/features/personal/pieces/PayRow'
import { PfMoney } from '@/features/personal/pieces/PfMoney'
import { SpacePage } from '@/features/personal/pieces/SpacePage'
import { billActions } from '@/features/personal/rowActions/billActions'
import { useBillViews } from '@/store/views/personal'
import { IconButton } from '@/ui/controls/IconButton'
import { LineIcon } from '@/ui/icons/LineIcon'
import { StatePage } from '@/ui/page/StatePage'
import { DateBadge } from '@/ui/panels/DateBadge'
import { Panel, PanelEmpty } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { openRecordMenu } from '@/ui/rows/menu'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * Shared by the waiting page and the loaded one, so the heading stays the same once the bills
 * arrive.
 */
const TITLE = 'الفواتير المتكررة'
const NEW = 'فاتورة متكررة جديدة'

const newBill = () => router.push('/personal/bills/form')

/**
 * Every state but these two counts as running, an overdue bill included. BillsScreen filters once
 * with this test and once with its opposite, so each view lands in exactly one of the two panels.
 */
const isAtRest = ({ state }: PfBillView) => state === 'stopped' || state === 'ended'

export function BillsScreen() {
  const { c } = useTheme()
  const views = useBillViews()
  // Only absent views stop here. An empty list is truthy in JavaScript, so an owner without bills
  // goes on to the page and meets the invitation in the upper panel.
  if (!views) return <StatePage title={TITLE} />
  const running = views.filter((view) => !isAtRest(view))
  const atRest = views.filter(isAtRest)
  const plus = (
    <IconButton label={NEW} onPress={newBill}>
      <LineIcon name="plus" size={20} color={c.accentFg} />
    </IconButton>
  )
  return (
    <SpacePage title={TITLE} action={plus}>
      <Panel
        title="القادمة"
        icon="calendar-date"
        count={running.length}
        action={{ kind: 'add', label: 'فاتورة', accessibilityLabel: NEW, onPress: newBill }}
      >
        {running.length === 0 && (
          <PanelEmpty
            title="ما الذي تدفعه كل شهر؟"
            body="الإيجار، الإنترنت، اشتراك أو قسط: أضفه مرة، ويذكّرك هاتفك قبل كل موعد."
            action="أضف فاتورة"
            onAction={newBill}
          />
        )}
        {running.map((view) => (
          <PayRow
            key={view.bill.id}
            view={view}
            leading={view.next && <DateBadge iso={view.next} late={view.state === 'overdue'} />}
            subtitle={dueLine(view)}
          />
        ))}
      </Panel>
      {atRest.length > 0 && (
        <Panel title="موقوفة أو منتهية" icon="archive" tone="neutral" count={atRest.length}>
          {atRest.map((view) => (
            <BillAtRest key={view.bill.id} view={view} />
          ))}
        </Panel>
      )}
      {views.length > 0 && (
        <Muted size={12}>
          اضغط على فاتورة لتدفعها أو تتخطى موعدها أو توقفها، واسحبها جانبًا للدفع أو الحذف.
        </Muted>
      )}
    </SpacePage>
  )
}

/**
 * The count of late days is added from two upwards: three entries in `overdue` add a part with the
 * number 3, while a single one adds nothing to the due words and the rhythm.
 */
function dueLine(view: PfBillView): string {
  const late = view.overdue.length
  const more = late > 1 ? ` · ${late} مواعيد لم تُدفع` : ''
  return `${billDueWords(view)} · ${rhythmLabel(view.bill.rhythm)}${more}`
}

/**
 * A stopped or ended bill gets a plain row without a date badge, its amount in the muted colour.
 * The last paid day is named only where there is one.
 */
function BillAtRest({ view }: { view: PfBillView }) {
  const { c } = useTheme()
  const { bill, lastPaid } = view
  // One record serves both the row itself and the menu that a tap opens, so the two offer the same
  // actions.
  const record = billActions(view)
  return (
    <PanelRow
      recordId={bill.id}
      record={record}
      onPress={() => openRecordMenu(record)}
      title={bill.name}
      subtitle={billDueWords(view) + (lastPaid ? ` · آخر دفعة عن ${formatDayShort(lastPaid)}` : '')}
      trailing={<PfMoney value={bill.amount} currency={bill.currency} tone={c.muted} />}
    />
  )
}
