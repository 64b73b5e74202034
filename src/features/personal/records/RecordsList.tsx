/** All that the user earned, spent, moved and lent, day by day. */
import type { PersonalTxn } from '@/core/personal/transactions'
import { PfMoney } from '@/features/personal/pieces/PfMoney'
import { TxnRow } from '@/features/personal/pieces/TxnRow'
import { openRecord } from '@/features/personal/rowActions/openRecord'
import { EmptyState } from '@/ui/page/EmptyState'
import { FadeTop } from '@/ui/page/FadeTop'
import { Screen } from '@/ui/page/Screen'
import { DayPanels } from '@/ui/panels/DayPanels'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { RecordsHead } from './RecordsHead'
import { NO_FILTERS, type RecordsStart, totalsOf } from './recordFilters'
import { type RecordsListState, useRecordsList } from './useRecordsList'

const idOf = ({ id }: PersonalTxn) => id
const dayOf = ({ on }: PersonalTxn) => on

/**
 * Kept outside the component so that a page without a start passes the hook the same object on
 * each render; a `{}` written as the default would be a new one each time.
 */
const FROM_THE_NEWEST: RecordsStart = {}

/** `tab` for the records tab of the space; otherwise it is a page of its own, which a link may have narrowed. */
export function RecordsList({
  tab = false,
  start = FROM_THE_NEWEST,
}: {
  tab?: boolean
  start?: RecordsStart
}) {
  const { c } = useTheme()
  // The head and the empty state get this same object, so a filter changed in either place acts on
  // the rows listed here.
  const list = useRecordsList(start)
  const { books, rates, listed, filters } = list

  // What a day shows is the expense side alone. A salary of 900,000 beside a coffee of 10,000
  // gives 10,000. The kind filter goes along because it decides what counts: with debts listed,
  // 5,000 lent and 2,000 collected give 5,000. Without rates, or with nothing spent, no figure is
  // drawn.
  const spentOn = (txns: readonly PersonalTxn[]) => {
    const spent = rates ? totalsOf(txns, rates, filters.kind).expense : 0
    return rates && spent > 0 && <PfMoney value={spent} currency={rates.home} size={13} tone={c.inkSoft} />
  }
  return (
    <Screen>
      <FadeTop>
        <DayPanels
          rows={listed}
          keyOf={idOf}
          dayOf={dayOf}
          dayFigure={spentOn}
          aboveTabs={tab}
          question={JSON.stringify(filters)}
          head={<RecordsHead list={list} tab={tab} />}
          empty={<NothingListed list={list} />}
        >
          {(txn) => (
            <TxnRow
              txn={txn}
              accounts={books?.pfAccounts}
              categories={books?.pfCategories}
              txns={books?.pfTxns}
              showDate={false}
            />
          )}
        </DayPanels>
      </FadeTop>
    </Screen>
  )
}

function NothingListed({ list: { isFiltered, changeFilters } }: { list: RecordsListState }) {
  if (isFiltered) {
    // `NO_FILTERS` has no `category` key, so undefined is written out: spread over filters already
    // set, a missing key would leave the old category standing. The empty text would not do
    // either, as it asks for unsorted records.
    return (
      <EmptyState
        icon="wallet"
        title="لا توجد نتائج"
        body="جرّب تغيير كلمة البحث أو مسح التصفية."
        action="مسح التصفية"
        onAction={() => changeFilters({ ...NO_FILTERS, category: undefined })}
      />
    )
  }
  return (
    <EmptyState
      icon="wallet"
      title="لا حركة بعد"
      body="سجّل أول مصروف، ولو كان قهوة: المبلغ وصورة التصنيف يكفيان."
      action="مصروف جديد"
      onAction={() => openRecord({ kind: 'expense' })}
    />
  )
}
