/*
 * Shows the ledger of one account over a chosen period, behind a gate that is stricter for
 * accounts that reveal costs. The period becomes a window of days, the window fetches a page of
 * the ledger, and the hero, list, buttons and export are all drawn from that page. The list is cut
 * to the latest movements, while the export and the figures of the hero cover every row.
 */
import { router } from 'expo-router'
import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { LedgerPage, LedgerRow } from '@/core/accounting/statements/accountLedger'
import { accountBalanceReading } from '@/core/money/balanceReadings'
import { ACCOUNT, COST_ACCOUNTS, holdsMoney } from '@/core/money/chart'
import { custodyOnAccount } from '@/core/projects/site/custody'
import { NO_ROWS } from '@/core/records/lists'
import { counted, NOUNS } from '@/core/values/counted'
import type { IsoDay } from '@/core/values/days'
import { formatMoney, moneyColumn, toDecimalString } from '@/core/values/money'
import { formatNumber } from '@/core/values/numbers'
import { type Period, windowOf } from '@/core/values/periods'
import { daysCovered } from '@/features/accounting/daysCovered'
import { daysInName, exportTable } from '@/features/accounting/export/exportTable'
import { useCurrentDay } from '@/store/views/currentDay'
import { useSetting } from '@/store/views/settings'
import { useAccountLedger } from '@/store/views/statements'
import { Button } from '@/ui/controls/Button'
import { IconButton } from '@/ui/controls/IconButton'
import { LineIcon } from '@/ui/icons/LineIcon'
import { EmptyState } from '@/ui/page/EmptyState'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { PanelSlice } from '@/ui/panels/Panel'
import { StatementHero } from '@/ui/panels/StatementHero'
import { PeriodPicker } from '@/ui/pickers/PeriodPicker'
import { RecordList } from '@/ui/rows/RecordList'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { accountIcon } from './accountIcon'
import { ClosingLine, LedgerLine, OpeningLine } from './LedgerRows'
import { ledgerTable } from './ledgerTable'

const TITLE = 'دفتر الأستاذ'

const LOCKED = {
  icon: 'lock',
  title: 'هذه الشاشة ليست ضمن صلاحياتك',
  body: 'دفتر الأستاذ يعرض حركة كل حساب في المحل.',
} as const

/**
 * Bounds the drawn list only. When more rows exist, a note at the foot says how many of them are
 * shown.
 */
const MOST_SHOWN = 200

type LedgerAddress = {
  accountId: string
  /** The days that the page opens on. Without the first, all of them. */
  from?: IsoDay
  to?: IsoDay
}

/**
 * Accounts in COST_ACCOUNTS need the right to see costs as well as reports. For the others the
 * right to reports is enough, so the gate has to know the account before it opens.
 */
export function LedgerAccount(address: LedgerAddress) {
  const tellsCosts = COST_ACCOUNTS.has(address.accountId)
  return (
    <Gated can={tellsCosts ? ['seeReports', 'seeCost'] : 'seeReports'} title={TITLE} locked={LOCKED}>
      <Ledger {...address} />
    </Gated>
  )
}

function Ledger({ accountId, from, to }: LedgerAddress) {
  const { c } = useTheme()
  const today = useCurrentDay()
  const decimals = useSetting('decimals')
  // The address sets the first period only: state ignores later values, so new days in the address
  // do not move a page that is already mounted. A `to` without a `from` is passed over, and
  // everything is shown.
  const [period, setPeriod] = useState<Period>(from ? { kind: 'custom', from, to } : { kind: 'all' })
  // Where a period yields no window, the ledger runs from its beginning through today.
  const window = windowOf(period, today) ?? { to: today }
  const page = useAccountLedger(accountId, window.from, window.to)
  const lines = useMemo(() => page && linesOf(page), [page])
  const writeBalance = useMemo(() => balanceColumn(page, decimals), [page, decimals])
  // Comes after all the hooks, so that their number is the same before and after the page arrives.
  // An account without movement has an empty list, which is truthy, and so goes on to its own
  // empty state.
  if (!page || !lines) return <StatePage title={TITLE} />

  const { accountName, rows } = page
  const share = () => {
    // Slashes would read as folders in a file name, so a name like Cash/Bank becomes CashBank.
    const nameInFile = accountName.replace(/[/\\]/g, '')
    // Takes the page and not the drawn lines, so that rows beyond the limit are exported too.
    const table = ledgerTable(page, (amount) => toDecimalString(amount, decimals))
    return exportTable(`${TITLE}-${nameInFile}-${daysInName(window)}`, table)
  }
  const exportButton = (
    <IconButton label={`تصدير ${accountName}`} onPress={share}>
      <LineIcon name="share" size={20} color={c.inkSoft} />
    </IconButton>
  )
  const drawn = { page, decimals, writeBalance }
  // The opening and closing lines are plain strings that occur at most once, so each serves as its
  // own key and kind. The closing line comes last whenever the list has lines, which is how the
  // panel knows where to end.
  return (
    <Screen>
      <PageHeader title={accountName} subtitle={daysCovered(window)} back action={exportButton} />
      <RecordList
        rows={lines}
        keyOf={(line) => (typeof line === 'string' ? line : line.key)}
        kindOf={(line) => (typeof line === 'string' ? line : 'row')}
        amountOf={movedBy}
        head={
          <View style={styles.head}>
            <AccountHero page={page} />
            <PeriodPicker value={period} onChange={setPeriod} />
            <MoneyMoves page={page} />
          </View>
        }
        foot={
          rows.length > MOST_SHOWN ? (
            <Muted size={12} align="center" style={styles.foot}>
              {`يُعرض آخر ${counted(MOST_SHOWN, NOUNS.entry)} من ${counted(rows.length, NOUNS.entry)}.`}
            </Muted>
          ) : null
        }
        empty={
          <EmptyState
            icon="notebook"
            title="لا حركة على هذا الحساب"
            body="أول قيد يمسّه يظهر هنا مع الرصيد الجاري."
          />
        }
      >
        {(line, place) => (
          <PanelSlice first={place === 0} last={line === 'closing'}>
            {line === 'opening' && <OpeningLine {...drawn} />}
            {line === 'closing' && <ClosingLine {...drawn} />}
            {typeof line !== 'string' && <LedgerLine row={line} {...drawn} />}
          </PanelSlice>
        )}
      </RecordList>
    </Screen>
  )
}

type Line = 'opening' | LedgerRow | 'closing'

/** The newest first, between the balance that was carried in and the one that is left. */
function linesOf({ rows, openingDate }: LedgerPage): Line[] {
  // A balance carried in is worth showing even when nothing moved in the window: the opening and
  // closing lines then stand alone. Without either, the list stays empty and the empty state
  // appears.
  if (rows.length === 0 && !openingDate) return []
  // Rows arrive oldest first. Of 250, the slice takes the 51st to the 250th, and reversing puts
  // the 250th on top. The slice is a copy, so the order of the page's own rows is untouched.
  const newest = rows.slice(-MOST_SHOWN).reverse()
  return [...(openingDate ? (['opening'] as const) : []), ...newest, 'closing']
}

/**
 * Measures the opening balance and the running balance of every row, beyond the drawn ones too, to
 * get one writer for the column. Signs are dropped beforehand. Without a page it measures an empty
 * list, since the hook that calls it runs before the page is there.
 */
function balanceColumn(page: LedgerPage | undefined, decimals: number) {
  const balances = page ? [page.opening, ...page.rows.map(({ balance }) => balance)] : NO_ROWS
  return moneyColumn(balances.map(Math.abs), decimals)
}

/**
 * A debit of 0 falls through to the credit. Opening and closing lines carry a balance and no
 * movement, so they give undefined.
 */
const movedBy = (line: Line) => (typeof line === 'string' ? undefined : line.debit || line.credit)

function AccountHero({ page }: { page: LedgerPage }) {
  const { accountId, kind, normal, closing, totalDebit, totalCredit, rows } = page
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  // For a settled account the word takes the place of the caption and there is no badge. Otherwise
  // the caption is the plain one for a balance, and the word becomes the badge.
  const { amount, word, settled } = accountBalanceReading(closing, normal)
  return (
    <StatementHero
      icon={accountIcon(accountId, kind)}
      caption={settled ? word : 'الرصيد'}
      value={formatMoney(amount, decimals)}
      symbol={symbol}
      badge={settled ? undefined : word}
      stats={[
        { label: 'مدين', value: formatMoney(totalDebit, decimals) },
        { label: 'دائن', value: formatMoney(totalCredit, decimals) },
        { label: 'الحركات', value: formatNumber(rows.length) },
      ]}
    />
  )
}

/** What may be done with the money on this account. */
function MoneyMoves({ page: { accountId, closing, rows } }: { page: LedgerPage }) {
  // A clearing account that is back at zero still offers the settlement while the chosen period
  // has movements on it.
  const hasCardMoney = accountId === ACCOUNT.cardClearing && (closing !== 0 || rows.length > 0)
  const custodyId = custodyOnAccount(accountId)
  // Returns before the transfer button is considered, so money in a custody is moved from the
  // custody's own page.
  if (custodyId) {
    return (
      <Button
        variant="secondary"
        onPress={() => router.push({ pathname: '/staff-custody/[id]', params: { id: custodyId } })}
      >
        افتح العهدة
      </Button>
    )
  }
  // The two conditions are independent: an account may get both buttons, one or neither.
  return (
    <>
      {holdsMoney(accountId) && (
        <Button
          variant="secondary"
          onPress={() => router.push({ pathname: '/transfer', params: { from: accountId } })}
        >
          حوّل من هذا الحساب
        </Button>
      )}
      {hasCardMoney && (
        <Button variant="secondary" onPress={() => router.push('/settle')}>
          استلام مستحقات البطاقات
        </Button>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  head: { gap: 12, paddingHorizontal: 16, paddingBottom: 14 },
  foot: { paddingHorizontal: 16, paddingTop: 10 },
})
