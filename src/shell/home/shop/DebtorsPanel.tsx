/*
 * Lists the first four debtors with their photo, the line that `debtorLine` words and colours, and
 * the amount left to pay. The order is the one in which `useDebtors` hands them over; nothing is
 * sorted here. The header counts all debtors, not just those shown, and a footer to the full list
 * appears once there are more than four. A row gets its own press handler only when it stands for
 * the nameless debts.
 */
import { debtorKey } from '@/core/parties/debtorAccounts'
import { NAMELESS } from '@/core/parties/debtors'
import { gateFor } from '@/core/team/routeGates'
import type { IsoDay } from '@/core/values/days'
import { RecordPhoto } from '@/features/attachments/photos/RecordPhoto'
import { useCustomerRecordById } from '@/features/parties/useCustomerRecordById'
import { openDebts, openNamelessDebts } from '@/shell/home/openDebts'
import { debtorLine } from '@/shell/home/rowLines'
import { useCapabilities } from '@/store/team/capabilities'
import { useDebtors, useNamelessDebts } from '@/store/views/parties'
import { Footer } from '@/ui/panels/Footer'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { MoneyColumn } from '@/ui/text/MoneyColumn'
import { useTheme } from '@/ui/theme/ThemeProvider'

const SHOWN = 4

/** The most pressing of those who owe. */
export function DebtorsPanel({ today }: { today: IsoDay }) {
  const { c } = useTheme()
  const debtors = useDebtors()
  const recordOf = useCustomerRecordById()
  const nameless = useNamelessDebts()
  // `gateFor` answers with something truthy when the member is kept off the page, hence the
  // negation.
  const mayCollect = !gateFor('/collect', useCapabilities())
  // Covers both a list that has not loaded and an empty one. It stands after all the hooks, so
  // that their order stays the same on each render.
  if (!debtors?.length) return null
  const shown = debtors.slice(0, SHOWN)
  return (
    <Panel title="عليهم ديون" icon="money-bag" tone="debt" count={debtors.length}>
      <MoneyColumn amounts={shown.map(({ remaining }) => remaining)}>
        {shown.map((debtor) => {
          const { customerId, customerName, remaining } = debtor
          // A debtor without a customer record is known by name alone. The prefix keeps such a key
          // apart from a real id.
          const id = customerId ?? `name:${customerName}`
          const line = debtorLine(debtor, today)
          return (
            <PanelRow
              key={id}
              recordId={id}
              record={recordOf(customerId, customerName)}
              onPress={
                (mayCollect || nameless?.length === 1) && debtorKey(debtor) === NAMELESS
                  ? () => openNamelessDebts(nameless)
                  : undefined
              }
              leading={<RecordPhoto kind="customer" id={customerId} />}
              title={customerName}
              subtitle={line.text}
              subtitleColor={c[line.tone]}
              trailing={<Amount value={remaining} tone={c.debt} />}
            />
          )
        })}
      </MoneyColumn>
      {debtors.length > SHOWN && <Footer label="كل الديون" onPress={openDebts} />}
    </Panel>
  )
}
