/** Where the user's money is: his accounts, and what he holds for others or they hold for him. */
import { router } from 'expo-router'
import { type PropsWithChildren, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { liveAccounts, type PersonalAccount } from '@/core/personal/accounts'
import { NO_ROWS } from '@/core/records/lists'
import { counted, NOUNS } from '@/core/values/counted'
import { MissingRates } from '@/features/personal/pieces/MissingRates'
import {
  useAccountBalances,
  useNetWorth,
  usePersonalBooks,
  usePersonalCurrencies,
} from '@/store/views/personal'
import { IconButton } from '@/ui/controls/IconButton'
import { TextLink } from '@/ui/forms/TextLink'
import { LineIcon } from '@/ui/icons/LineIcon'
import { useDockRoom } from '@/ui/page/dock'
import { FadeTop } from '@/ui/page/FadeTop'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Panel, PanelEmpty, Quiet } from '@/ui/panels/Panel'
import { closeSwipes } from '@/ui/rows/openRow'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { AccountLine } from './AccountLine'
import { custodyWords, kindAndCurrency } from './accountWords'
import { TotalCard } from './TotalCard'

/**
 * Shared by the header button, the panel's add button and the empty state, so that all three open
 * the same blank form.
 */
const newAccount = () => router.push('/personal/account-form')
/**
 * The flag is the text '1' because accountFormOf compares it with exactly that. No side is sent,
 * so the form begins as 'held', money of someone else that the user keeps.
 */
const newCustody = () => router.push({ pathname: '/personal/account-form', params: { custody: '1' } })

/** `tab` for the accounts tab of the space; otherwise it is a page of its own. */
export function AccountsList({ tab }: { tab?: boolean }) {
  // Undefined until the books are loaded. That is kept apart from an empty list further down: the
  // subtitle shows an ellipsis, and OwnAccounts gets undefined instead of an empty array.
  const accounts = usePersonalBooks()?.pfAccounts
  const live = liveAccounts(accounts)
  // Custody has a panel of its own, so the subtitle counts only the accounts without it: three
  // live accounts, one of them custody, are counted as two. The archived ones are picked from the
  // full list and not from the live one, custody among them.
  const own = live.filter(({ custody }) => !custody)
  const { home } = usePersonalCurrencies()
  const worth = useNetWorth()
  return (
    <Page tab={tab} subtitle={accounts ? counted(own.length, NOUNS.account) : '…'}>
      {worth && <TotalCard worth={worth} home={home} />}
      {worth && <MissingRates codes={worth.missing} />}
      <OwnAccounts accounts={accounts && own} />
      <Custody accounts={live.filter(({ custody }) => custody)} />
      <Archived accounts={(accounts ?? NO_ROWS).filter(({ archived }) => archived)} />
    </Page>
  )
}

/**
 * Places one header in two ways. As a tab it scrolls away with the content and carries the
 * subtitle; as a page of its own it stays above the scroll area, with a back button and no
 * subtitle. The space at the end differs as well: the tab leaves room for the dock, the page
 * leaves the safe area and 24 more, so an inset of 34 gives 58.
 */
function Page({ tab, subtitle, children }: PropsWithChildren<{ tab?: boolean; subtitle: string }>) {
  const { c } = useTheme()
  const { bottom } = useSafeAreaInsets()
  const dockRoom = useDockRoom()
  const header = (
    <PageHeader
      title="الحسابات"
      subtitle={tab && subtitle}
      back={!tab}
      action={
        <IconButton label="حساب جديد" onPress={newAccount}>
          <LineIcon name="plus" size={20} color={c.accentFg} />
        </IconButton>
      }
    />
  )
  return (
    <Screen>
      {!tab && header}
      <FadeTop underHeader={!tab}>
        <ScrollView
          showsVerticalScrollIndicator={false}
          onScrollBeginDrag={closeSwipes}
          contentContainerStyle={{ paddingBottom: tab ? dockRoom : bottom + 24 }}
        >
          {tab && header}
          <View style={styles.blocks}>{children}</View>
        </ScrollView>
      </FadeTop>
    </Screen>
  )
}

type Accounts = readonly PersonalAccount[]

/**
 * Reads the balances once for a whole panel and returns a lookup for its rows. An account without
 * an entry counts as 0, and so does each one while the balances are loading, so a 0 from here does
 * not prove that the account is empty.
 */
function useBalanceOf() {
  const balances = useAccountBalances()
  return ({ id }: PersonalAccount) => balances?.get(id) ?? 0
}

/**
 * Tells three cases apart: undefined is still loading, an empty array invites the user to add a
 * first account, and anything else is listed.
 */
function OwnAccounts({ accounts }: { accounts: Accounts | undefined }) {
  const { c } = useTheme()
  const balanceOf = useBalanceOf()
  return (
    <Panel
      title="حساباتك"
      icon="wallet-money"
      count={accounts?.length}
      action={{ kind: 'add', label: 'حساب', accessibilityLabel: 'حساب جديد', onPress: newAccount }}
    >
      {!accounts && <Quiet>جارٍ التحميل…</Quiet>}
      {accounts?.length === 0 && (
        <PanelEmpty
          title="أين مالك؟"
          body="أضف النقد الذي معك، وحسابك في المصرف، وأي محفظة أو بطاقة."
          action="أضف حسابًا"
          onAction={newAccount}
        />
      )}
      {accounts?.map((account) => {
        const balance = balanceOf(account)
        // AccountLine drops the sign, so a balance below zero has to be said in words here as well
        // as by the tone. Both additions can appear together, for an overdrawn account that is
        // also left out of the net worth.
        const state = `${balance < 0 ? ' · مكشوف' : ''}${account.excluded ? ' · خارج صافي ما تملك' : ''}`
        return (
          <AccountLine
            key={account.id}
            account={account}
            balance={balance}
            subtitle={kindAndCurrency(account) + state}
            tone={balance < 0 ? c.debt : c.ink}
          />
        )
      })}
    </Panel>
  )
}

/**
 * Says whose money it is in place of the kind and currency. Money held for another takes the
 * warning tone, because it is not the user's to count; money he gave out keeps the plain one. A
 * count of 0 is turned into undefined, so the panel gets no number beside its empty text.
 */
function Custody({ accounts }: { accounts: Accounts }) {
  const { c } = useTheme()
  const balanceOf = useBalanceOf()
  return (
    <Panel
      title="العُهد"
      icon="hand-shake"
      count={accounts.length || undefined}
      action={{ kind: 'add', label: 'عهدة', accessibilityLabel: 'عهدة جديدة', onPress: newCustody }}
    >
      {accounts.length === 0 && (
        <PanelEmpty
          title="لا عُهد"
          body="مال أعطاك إياه أحد لتصرف منه له، أو مالك عند أحد يصرف منه لك: سجّله عهدة وتابع ما صُرف وما بقي."
        />
      )}
      {accounts.map((account) => (
        <AccountLine
          key={account.id}
          account={account}
          balance={balanceOf(account)}
          subtitle={custodyWords(account)}
          tone={account.custody?.side === 'held' ? c.warn : c.ink}
        />
      ))}
    </Panel>
  )
}

function Archived({ accounts }: { accounts: Accounts }) {
  const { c } = useTheme()
  const balanceOf = useBalanceOf()
  // Folded at first, and again after each new mount, as nothing stores the choice. The hooks stand
  // before the early return because React needs them to run in the same order at every render,
  // also when the list goes from empty to filled.
  const [isShown, setShown] = useState(false)
  if (accounts.length === 0) return null
  return (
    <>
      <TextLink
        label={isShown ? 'أخفِ المؤرشفة' : `الحسابات المؤرشفة (${accounts.length})`}
        onPress={() => setShown(!isShown)}
      />
      {isShown && (
        <Panel title="مؤرشفة" icon="archive" tone="neutral" count={accounts.length}>
          {accounts.map((account) => (
            <AccountLine
              key={account.id}
              account={account}
              balance={balanceOf(account)}
              subtitle={kindAndCurrency(account)}
              tone={c.muted}
            />
          ))}
        </Panel>
      )}
    </>
  )
}

const styles = StyleSheet.create({ blocks: { gap: 14, paddingHorizontal: 16 } })
