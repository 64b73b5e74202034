/** The collector's list: everybody who owes, the oldest debt first. */
import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { RecordId } from '@/core/records/record'
import { NOUNS } from '@/core/values/counted'
import { sumOf } from '@/core/values/numbers'
import { type CollectionFilter, type CollectionRow, filterCollections } from '@/core/wholesale/collections'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { AccountPaymentSheet } from '@/features/parties/AccountPaymentSheet'
import { useCustomerRecordById } from '@/features/parties/useCustomerRecordById'
import { useWords } from '@/store/views/settings'
import { useCollections } from '@/store/views/wholesale'
import { IconButton } from '@/ui/controls/IconButton'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Card } from '@/ui/page/Card'
import { EmptyState } from '@/ui/page/EmptyState'
import { ModuleGate } from '@/ui/page/ModuleGate'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Labelled } from '@/ui/panels/figures'
import { PanelList } from '@/ui/panels/PanelList'
import { useSelection } from '@/ui/rows/useSelection'
import { Count } from '@/ui/text/Count'
import { FittedMoney } from '@/ui/text/FittedMoney'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { CollectionFilters } from './CollectionFilters'
import { CollectionLine } from './CollectionLine'
import { customerGroupsOf } from './collectionWords'
import { RowSheet } from './RowSheet'
import { StatementsDock } from './StatementsDock'
import { useMaySendStatements } from './useMaySendStatements'

const owedOf = ({ owed }: CollectionRow) => owed

/**
 * Shared by the gate, the waiting page and the list, so the heading stays the same as one takes
 * the place of another.
 */
const HEADER = { title: 'التحصيل', subtitle: 'من عليه دين، الأقدم أولًا' }

const MODULE_OFF = {
  icon: 'wallet',
  title: 'التحصيل غير مفعّل',
  body: 'فعّل «التحصيل» من «نوع النشاط» في الإعدادات.',
} as const

/**
 * The list is mounted only once the rows are there, so its filter and selection start at that
 * moment and its code never meets missing rows.
 */
export function Collections() {
  const rows = useCollections()
  return (
    <ModuleGate module="collections" {...HEADER} off={MODULE_OFF}>
      {rows ? <DebtorList rows={rows} /> : <StatePage {...HEADER} />}
    </ModuleGate>
  )
}

/**
 * Holds what the parts of the page share. A pressed row goes into `opened` and shows `RowSheet`;
 * its payment button puts the customer into `payerId`, which shows the payment sheet. Ticking is a
 * separate mode: while `selection.active` holds, the rows get the selection and the dock stands
 * below the list.
 */
function DebtorList({ rows }: { rows: readonly CollectionRow[] }) {
  const { c } = useTheme()
  const recordOf = useCustomerRecordById()
  const [filter, setFilter] = useState<CollectionFilter>({ lens: 'all' })
  // Keeps the row object as it was when pressed, so the sheet goes on showing it even if a filter
  // or a payment takes it out of the list.
  const [opened, setOpened] = useState<CollectionRow>()
  const [payerId, setPayerId] = useState<RecordId>()
  // Taken from all rows and not from the shown ones; otherwise choosing one group would remove the
  // others from the picker.
  const groups = useMemo(() => customerGroupsOf(rows), [rows])
  // The list, the totals and the button that starts a selection go by these rows, while the dock
  // and the choice of empty text go by the full `rows`.
  const shown = useMemo(() => filterCollections(rows, filter), [rows, filter])
  const selection = useSelection()
  const maySend = useMaySendStatements()

  // Each picker sends only its own field, so it is merged: `{ lens: 'all', group: 'A' }` with `{
  // group: '' }` gives `{ lens: 'all', group: '' }`. The totals are those of the filtered rows and
  // change with each choice.
  const head = (
    <View style={styles.head}>
      <CollectionFilters
        groups={groups}
        filter={filter}
        onChange={(fields) => setFilter({ ...filter, ...fields })}
      />
      <Totals rows={shown} />
    </View>
  )

  // Selecting is offered only to those who may send, outside a running selection, and with a row
  // to tick. A debtor without an account is keyed by his name, with `name:` before it to keep it
  // apart from the ids. The dock gets all `rows`, since a ticked customer may have been filtered
  // away since and his name is still needed.
  return (
    <Screen>
      <PageHeader
        {...HEADER}
        back
        action={
          maySend &&
          !selection.active &&
          shown.length > 0 && (
            <IconButton label="أرسل كشوف الحساب" onPress={selection.enter}>
              <FlatIcon name="checklist-minimalistic" size={20} color={c.inkSoft} />
            </IconButton>
          )
        }
      />
      <PanelList
        rows={shown}
        keyOf={({ customerId, name }) => customerId ?? `name:${name}`}
        amountOf={owedOf}
        tourId="collections.list"
        head={head}
        empty={<NoDebtors areHidden={rows.length > 0} />}
      >
        {(row) => (
          <CollectionLine
            row={row}
            record={recordOf(row.customerId, row.name)}
            selection={selection.active ? selection : undefined}
            onOpen={() => setOpened(row)}
          />
        )}
      </PanelList>
      {selection.active && <StatementsDock selection={selection} rows={rows} />}
      <RowSheet row={opened} onPay={setPayerId} onClose={() => setOpened(undefined)} />
      {payerId && <AccountPaymentSheet customerId={payerId} onClose={() => setPayerId(undefined)} />}
      <ModuleTour id="collections" />
    </Screen>
  )
}

/**
 * Counts rows, so a debtor under a typed name, without an account, counts as one too.
 */
function Totals({ rows }: { rows: readonly CollectionRow[] }) {
  const { c } = useTheme()
  const { customers } = useWords()
  // An empty list sums to zero, and the amount then takes the plain ink colour in place of the
  // debt colour.
  const owed = sumOf(rows, (row) => row.owed)
  return (
    <TourAnchor id="collections.tiles">
      <Card style={styles.totals}>
        <Labelled label={`المتبقي على ${customers}`}>
          <FittedMoney value={owed} size={18} align="center" tone={owed > 0 ? c.debt : c.ink} />
        </Labelled>
        <Labelled label="عدد المدينين">
          <Count n={rows.length} of={NOUNS.customer} size={16} tone={c.ink} />
        </Labelled>
      </Card>
    </TourAnchor>
  )
}

/**
 * `areHidden` tells a filter that matches nobody from a business to which nobody owes: with 4 rows
 * and none shown, the text asks for another choice and does not claim that all is paid.
 */
function NoDebtors({ areHidden }: { areHidden: boolean }) {
  const { customers } = useWords()
  if (areHidden)
    return (
      <EmptyState icon="tick" title="لا نتائج بهذا الاختيار" body={`غيّر الاختيار لترى بقية ${customers}.`} />
    )
  return <EmptyState icon="tick" title="لا ديون على أحد" body="كل الحسابات مسدَّدة." />
}

const styles = StyleSheet.create({
  head: { gap: 8, paddingHorizontal: 16, paddingBottom: 12 },
  totals: { flexDirection: 'row', gap: 12, marginTop: 4 },
})
