/*
 * Shows the chart of accounts in groups by kind, each account with its balance, to those who may
 * see both reports and costs. The accounts come from the store; the search text and the set of
 * unfolded kinds live in the page, and chartGroups turns the three into the groups that are drawn.
 * A group hides accounts without a balance behind a row that folds and unfolds them. Pressing an
 * account opens its ledger.
 */
import { router } from 'expo-router'
import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { accountBalanceReading, type BalanceReading } from '@/core/money/balanceReadings'
import { type AccountKind, normalSide } from '@/core/money/chart'
import { toggled } from '@/core/records/lists'
import { counted, NOUNS } from '@/core/values/counted'
import { openLedger } from '@/features/accounting/openLedger'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { useSetting } from '@/store/views/settings'
import { type ChartRow, useChart } from '@/store/views/statements'
import { IconButton } from '@/ui/controls/IconButton'
import { SearchField } from '@/ui/forms/SearchField'
import { IconTile } from '@/ui/icons/IconTile'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Gated } from '@/ui/page/Gated'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { TourAnchor } from '@/ui/page/tourSlots'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Sheet } from '@/ui/panels/statement'
import { RecordList } from '@/ui/rows/RecordList'
import { RowPress } from '@/ui/rows/RecordRow'
import { MoneyColumn, useMoneyFigure } from '@/ui/text/MoneyColumn'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { accountIcon } from './accountIcon'
import { type ChartGroup, chartGroups } from './chartGroups'

const TITLE = 'دليل الحسابات'

const LOCKED = {
  icon: 'lock',
  title: 'هذه الشاشة ليست ضمن صلاحياتك',
  body: 'دليل الحسابات يعرض كل حساب في المحل ورصيده.',
} as const

/**
 * The chart is a component of its own so that its hooks run only once the gate draws it.
 */
export function ChartOfAccounts() {
  return (
    <Gated can={['seeReports', 'seeCost']} title={TITLE} locked={LOCKED}>
      <Chart />
    </Gated>
  )
}

function Chart() {
  const { c } = useTheme()
  const { accounts, isLoaded } = useChart()
  const [search, setSearch] = useState('')
  // Holds the kinds whose idle accounts are shown. It starts empty, so every group opens folded.
  const [unfolded, setUnfolded] = useState<ReadonlySet<AccountKind>>(new Set())
  // The memo compares the set by identity, so a fold has to hand in a new set; changing the old
  // one in place would leave the groups as they were.
  const groups = useMemo(() => chartGroups(accounts, { search, unfolded }), [accounts, search, unfolded])
  // The subtitle counts the whole chart, even while a search narrows the groups below it. The tour
  // waits for the accounts to load, and until then a loading card stands at the foot of the list.
  return (
    <Screen>
      <PageHeader
        title={TITLE}
        subtitle={counted(accounts.length, NOUNS.account)}
        back
        action={
          <IconButton label="حسابات أضفتها" onPress={() => router.push('/settings/accounts')}>
            <LineIcon name="plus" size={20} color={c.inkSoft} />
          </IconButton>
        }
      />
      <RecordList
        hasFields
        rows={groups}
        keyOf={({ kind }) => kind}
        tourId="ledger.list"
        head={
          <TourAnchor id="ledger.search" style={styles.head}>
            <SearchField placeholder="ابحث بالاسم أو الرقم" value={search} onChangeText={setSearch} />
          </TourAnchor>
        }
        empty={<Muted align="center">لا حساب بهذا الاسم.</Muted>}
        foot={isLoaded ? null : <LoadingCard style={styles.loading} />}
      >
        {(group) => (
          <Group
            group={group}
            isUnfolded={unfolded.has(group.kind)}
            onFold={() => setUnfolded(toggled(unfolded, group.kind))}
          />
        )}
      </RecordList>
      {isLoaded && <ModuleTour id="ledger" />}
    </Screen>
  )
}

type GroupProps = { group: ChartGroup; isUnfolded: boolean; onFold: () => void }

/**
 * `count` goes into the heading, `shown` is what gets drawn, and `idle` is the number of accounts
 * the fold row speaks of. That row depends on `idle` alone, so it remains after unfolding and
 * offers the way back.
 */
function Group({ group: { title, count, shown, idle }, isUnfolded, onFold }: GroupProps) {
  const { c } = useTheme()
  // The column is given balances without their sign because the rows print them that way; which
  // side a balance is on is told by a word beside it. With -120 and 45, it gets 120 and 45.
  return (
    <View style={styles.group}>
      <Sheet title={title} hint={counted(count, NOUNS.account)}>
        <MoneyColumn amounts={shown.map(({ balance }) => Math.abs(balance))}>
          {shown.map((account) => (
            <AccountRow key={account.id} account={account} />
          ))}
        </MoneyColumn>
        {idle > 0 && (
          <RowPress
            onPress={onFold}
            style={[styles.fold, { borderColor: c.ruleSoft }]}
            pressedStyle={styles.pressed}
          >
            <Text size={13} tone={c.accentFg} grow>
              {isUnfolded ? 'إخفاء الحسابات بلا رصيد' : `${counted(idle, NOUNS.otherAccount)} بلا رصيد`}
            </Text>
            <LineIcon name={isUnfolded ? 'up' : 'down'} size={15} color={c.accentFg} />
          </RowPress>
        )}
      </Sheet>
    </View>
  )
}

/**
 * The balance is read against the normal side of the account's kind, so the same signed number can
 * read differently for two kinds. The ledger is opened without days, which shows the account's
 * whole movement.
 */
function AccountRow({ account: { id, code, name, kind, balance } }: { account: ChartRow }) {
  const { c } = useTheme()
  return (
    <PanelRow
      leading={<IconTile name={accountIcon(id, kind)} />}
      title={name}
      subtitle={
        <Num size={12.5} tone={c.muted}>
          {code}
        </Num>
      }
      trailing={<Balance reading={accountBalanceReading(balance, normalSide(kind))} />}
      onPress={() => openLedger(id, {})}
    />
  )
}

/**
 * Draws a settled balance as a dot, and any other as its amount. Where the reading carries a word,
 * both take the colour of debt and the word stands beneath the figure.
 */
function Balance({ reading: { amount, word, settled } }: { reading: BalanceReading }) {
  const { c } = useTheme()
  const write = useMoneyFigure(useSetting('decimals'))
  // This return must stay below the hooks. Placed above them, it would change how many run when a
  // balance becomes settled, which React does not allow.
  if (settled) return <Muted>·</Muted>
  return (
    <View style={styles.balance}>
      <Num bold tone={word ? c.debt : c.ink}>
        {write(amount)}
      </Num>
      {word ? (
        <Text size={12} tone={c.debt}>
          {word}
        </Text>
      ) : null}
    </View>
  )
}

const styles = StyleSheet.create({
  head: { paddingHorizontal: 16, paddingBottom: 12 },
  loading: { marginHorizontal: 16 },
  group: { paddingBottom: 14 },
  balance: { alignItems: 'flex-end' },
  fold: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: TOUCH_TARGET,
    paddingHorizontal: 14,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  pressed: { opacity: 0.6 },
})
