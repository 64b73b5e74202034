/** All that is and was between the user and one person. */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import type { PersonDebts } from '@/core/personal/debts'
import { type PersonalLoan, personLoans } from '@/core/personal/loans'
import type { PersonalTxn } from '@/core/personal/transactions'
import { ActionTiles } from '@/features/personal/pieces/ActionTiles'
import { DebtWords } from '@/features/personal/pieces/DebtWords'
import { TxnRow } from '@/features/personal/pieces/TxnRow'
import { type PersonalBooks, useDebts, useLoans, usePersonalBooks } from '@/store/views/personal'
import { Card } from '@/ui/page/Card'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { Panel } from '@/ui/panels/Panel'
import { PanelList } from '@/ui/panels/PanelList'
import { Muted } from '@/ui/text/Muted'
import { debtTiles } from './debtTiles'
import { LoanLine } from './LoanLine'

const TITLE = 'الشخص'

/** `personKey` is the one under which his debts are gathered, and not his name. */
export function PersonPage({ personKey }: { personKey: string }) {
  const books = usePersonalBooks()
  const people = useDebts()?.people
  const loans = useLoans()
  if (!books || !people || !loans) return <StatePage title={TITLE} />
  // A key that matches nobody leads to the empty page below, which offers a way back to the debts.
  const person = people.find(({ key }) => key === personKey)
  // The key makes React mount a fresh Person when the route moves to another one, so no state of
  // the former is carried over.
  if (person) return <Person key={personKey} person={person} loans={loans} books={books} />
  return (
    <StatePage
      title={TITLE}
      empty={{
        icon: 'boy',
        title: 'لا حركات مع هذا الشخص',
        body: 'ربما حُذفت حركاته من جهاز آخر.',
        action: 'الديون',
        // Replaces the page instead of pushing, so going back does not return to a person who is
        // not there.
        onAction: () => router.replace('/personal/debts'),
      }}
    />
  )
}

/**
 * Takes the person already found, so the component needs no branch for a missing one.
 */
type PersonProps = { person: PersonDebts; loans: readonly PersonalLoan[]; books: PersonalBooks }

/**
 * Defined outside the component so that the list gets the same function on each render.
 */
const idOf = ({ id }: PersonalTxn) => id

/**
 * Puts the standing, the tiles and the loans into one head above the list of all transactions with
 * the person.
 */
function Person({ person, loans, books }: PersonProps) {
  const { pfAccounts: accounts, pfCategories: categories, pfTxns } = books
  const { key, name, txns } = person
  // The loans of everybody come in, and personLoans picks by key those of this person, split into
  // open and settled. Each part gets a panel only when it has rows.
  const { open, settled } = personLoans(loans, key)
  const head = (
    <View style={styles.blocks}>
      <Standing person={person} />
      <Card style={styles.tiles}>
        <ActionTiles items={debtTiles(name)} />
      </Card>
      {open.length > 0 && (
        <Panel title="سلف مفتوحة" icon="hand-money" tone="warn" count={open.length}>
          {open.map((loan) => (
            <LoanLine key={loan.id} loan={loan} />
          ))}
        </Panel>
      )}
      {settled.length > 0 && (
        <Panel title="سُدّدت" icon="check-circle" tone="paid" count={settled.length}>
          {settled.map((loan) => (
            <LoanLine key={loan.id} loan={loan} />
          ))}
        </Panel>
      )}
    </View>
  )
  // The list runs over this person's transactions, but each row is also given the transactions of
  // the whole book.
  return (
    <Screen>
      <PageHeader title={name} back />
      <PanelList
        rows={txns}
        keyOf={idOf}
        head={head}
        panel={{ title: 'كل الحركات', icon: 'bill-list' }}
        empty={null}
      >
        {(txn) => <TxnRow txn={txn} accounts={accounts} categories={categories} txns={pfTxns} />}
      </PanelList>
    </Screen>
  )
}

/**
 * States the present balance, with a note when part of the history passed through no account.
 */
function Standing({ person: { owes, txns } }: { person: PersonDebts }) {
  // One transaction without an account is enough for the note. With one on 'cash' and one on none
  // the note appears here, while the person's row in the debts list, having no more than one open
  // loan, speaks of the last movement.
  const stoodBefore = txns.some(({ accountId }) => !accountId)
  return (
    <Card style={styles.standing}>
      <View style={styles.line}>
        <Muted style={styles.label}>بينكما الآن</Muted>
        <DebtWords owes={owes} size={22} />
      </View>
      {stoodBefore && <Muted size={12}>منه دين قائم من قبل أن تبدأ التسجيل، لم يمر بأي حساب.</Muted>}
    </Card>
  )
}

const styles = StyleSheet.create({
  blocks: { gap: 14, paddingHorizontal: 16, paddingBottom: 14 },
  standing: { gap: 8, borderRadius: 20 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  label: { flex: 1 },
  tiles: { padding: 10, borderRadius: 20 },
})
