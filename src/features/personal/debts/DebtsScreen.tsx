/** Everything owed between the user and other people, in one place. */
import { router } from 'expo-router'
import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'

import { pfCurrency } from '@/core/personal/currencies'
import { custodyViews } from '@/core/personal/custody'
import type { PersonDebts } from '@/core/personal/debts'
import type { PersonalLoan } from '@/core/personal/loans'
import { pfFigure } from '@/core/personal/moneyText'
import { openRests } from '@/core/personal/rests'
import { groupBy } from '@/core/records/lists'
import { ActionTiles } from '@/features/personal/pieces/ActionTiles'
import { MissingRates } from '@/features/personal/pieces/MissingRates'
import { SpacePage } from '@/features/personal/pieces/SpacePage'
import {
  type PersonalBooks,
  useDebts,
  useLoans,
  useNetWorth,
  usePersonalBooks,
  usePersonalCurrencies,
} from '@/store/views/personal'
import { Card } from '@/ui/page/Card'
import { StatePage } from '@/ui/page/StatePage'
import { Panel, PanelEmpty, type PanelHeadProps } from '@/ui/panels/Panel'
import { Stat } from '@/ui/panels/Stat'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { CustodyLine } from './CustodyLine'
import { debtTiles } from './debtTiles'
import { PersonLine } from './PersonLine'
import { RestLine } from './RestLine'
import { givenAtHome, peopleByStanding, sumsInWords } from './standing'

const TITLE = 'ما لك وما عليك'

/**
 * Loads the three sources and shows a bare titled page until all are there. The work sits in a
 * component of its own, so its hooks run unconditionally and can count on present data.
 */
export function DebtsScreen() {
  const debts = useDebts()
  const books = usePersonalBooks()
  const loans = useLoans()
  // Empty lists pass this check, since an empty array is truthy. A user without debts therefore
  // gets the full page with its empty panels.
  if (!debts || !books || !loans) return <StatePage title={TITLE} />
  return <Debts debts={debts} loans={loans} books={books} />
}

/**
 * The types have undefined taken out, which the check in DebtsScreen guarantees.
 */
type DebtsProps = {
  debts: NonNullable<ReturnType<typeof useDebts>>
  loans: readonly PersonalLoan[]
  books: PersonalBooks
}

function Debts({ debts: { people, totals }, loans, books }: DebtsProps) {
  const { c } = useTheme()
  const { home } = usePersonalCurrencies()
  // Counts as 0 while no net worth is available. This sum goes into the "you owe" figure, while
  // the rows of the panel further down come from openRests.
  const owedRests = useNetWorth()?.rests ?? 0
  const { pfAccounts, pfTxns } = books
  // A custody with a balance of exactly 0 is left out of the panel, its count and the totals. A
  // negative balance stays.
  const custody = useMemo(
    () => custodyViews(pfAccounts, pfTxns).filter(({ balance }) => balance !== 0),
    [pfAccounts, pfTxns],
  )
  const rests = useMemo(() => openRests(pfTxns), [pfTxns])
  // Loans with something left, gathered under the person's key. A person without one has no entry,
  // so the lookup in People gives undefined and PersonLine falls back to an empty list.
  const openLoans = useMemo(
    () =>
      groupBy(
        loans.filter(({ left }) => left > 0),
        ({ key }) => key,
      ),
    [loans],
  )
  // Somebody who owes in one currency and is owed in another is in both owing and owed, so he gets
  // a row in both panels. The groups must not be added up as a count of people.
  const { owing, owed, settled } = peopleByStanding(people)
  const figure = { symbol: pfCurrency(home).symbol }
  // Given custody is the user's own money and is added to what is owed to him, but just the part
  // in the home currency: 300 at home and 50 in another currency add 300.
  const given = custody.filter(({ side }) => side === 'given')
  // Held custody belongs to somebody else, so it enters neither of the two totals and is seen only
  // in its panel, where it comes before the given.
  const held = custody.filter(({ side }) => side === 'held')

  // The hints sum the people alone, per currency, while the figures also take in custody or rests.
  // When nobody stands on that side sumsInWords gives an empty string, and || puts the general
  // words in its place.
  return (
    <SpacePage title={TITLE}>
      <View style={styles.totals}>
        <Stat
          {...figure}
          label="لك"
          value={pfFigure(totals.owedToYou + givenAtHome(given, home), home)}
          tone={c.paid}
          hint={sumsInWords(people, 1) || 'عند الناس وفي عُهدهم'}
        />
        <Stat
          {...figure}
          label="عليك"
          value={pfFigure(totals.youOwe + owedRests, home)}
          tone={c.debt}
          hint={sumsInWords(people, -1) || 'ديون وباقي ما اشتريت'}
        />
      </View>
      <MissingRates codes={totals.missing} />
      <Card style={styles.tiles}>
        <ActionTiles items={debtTiles()} />
      </Card>
      <People
        title="لك عند الناس"
        icon="round-arrow-left-down"
        tone="paid"
        people={owing}
        openLoans={openLoans}
        nobody={{ title: 'لا أحد مدين لك', body: 'ما تسلّفه لأحد يظهر هنا باسمه حتى يردّه.' }}
      />
      <People
        title="عليك للناس"
        icon="round-arrow-right-up"
        tone="debt"
        people={owed}
        openLoans={openLoans}
        nobody={{ title: 'لست مدينًا لأحد', body: 'ما تستلفه من أحد يظهر هنا باسمه حتى تردّه.' }}
      />
      {rests.length > 0 && (
        <Panel title="باقي عليك دفعه" icon="bill-check" tone="warn" count={rests.length}>
          {rests.map((rest) => (
            <RestLine key={rest.txn.id} rest={rest} books={books} />
          ))}
        </Panel>
      )}
      <Panel
        title="العُهد"
        icon="hand-shake"
        count={custody.length || undefined}
        action={{
          kind: 'add',
          label: 'عهدة',
          accessibilityLabel: 'عهدة جديدة',
          // Route params travel as text, hence '1' and not true.
          onPress: () => router.push({ pathname: '/personal/account-form', params: { custody: '1' } }),
        }}
      >
        {custody.length === 0 && (
          <PanelEmpty
            title="لا عُهد مفتوحة"
            body="مال أعطاك إياه أحد لتصرف منه له، أو مالك عند أحد يصرف منه لك."
          />
        )}
        {[...held, ...given].map((view) => (
          <CustodyLine key={view.account.id} view={view} />
        ))}
      </Panel>
      {settled.length > 0 && (
        <People title="سُدّدت" icon="check-circle" tone="paid" people={settled} openLoans={openLoans} />
      )}
      <Muted size={12}>
        «عليه» يعني أنه مدين لك، و«له» يعني أنك مدين له. مال غيرك في عهدتك لا يدخل في «صافي ما تملك».
      </Muted>
    </SpacePage>
  )
}

/**
 * Everything a panel head takes passes straight through, with the people and their loans added.
 */
type PeopleProps = PanelHeadProps & {
  people: readonly PersonDebts[]
  /** By the key of the person. */
  openLoans: ReadonlyMap<string, readonly PersonalLoan[]>
  /**
   * Left out for the settled group, which is rendered only when it has somebody in it.
   */
  nobody?: { title: string; body: string }
}

/**
 * One panel of people, used for all three standings. What is not named here is gathered in head
 * and handed on to Panel.
 */
function People({ people, openLoans, nobody, ...head }: PeopleProps) {
  // A count of 0 is turned into undefined, so an empty panel is given no number.
  return (
    <Panel {...head} count={people.length || undefined}>
      {people.length === 0 && nobody && <PanelEmpty {...nobody} />}
      {people.map((person) => (
        <PersonLine key={person.key} person={person} open={openLoans.get(person.key)} />
      ))}
    </Panel>
  )
}

const styles = StyleSheet.create({
  totals: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  tiles: { padding: 10, borderRadius: 20 },
})
