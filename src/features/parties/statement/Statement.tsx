/** The running account of a customer, of one of his projects, or of a supplier. */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { type BalanceReading, balanceReading, supplierBalanceReading } from '@/core/money/balanceReadings'
import { accountOwed } from '@/core/parties/accountStatement'
import type { PartyKind } from '@/core/parties/partyEntry'
import { STATEMENT_PERIODS, type StatementPeriod, type StatementWindow } from '@/core/parties/statementPeriod'
import { NOUNS, subjectForms } from '@/core/values/counted'
import type { MoneyAmount } from '@/core/values/money'
import { AccountLedger } from '@/features/parties/ledger/AccountLedger'
import { SUPPLIER_LOCKED } from '@/features/parties/supplier/supplierLocked'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Segmented } from '@/ui/controls/Segmented'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { StatePage } from '@/ui/page/StatePage'
import { BalanceCard } from '@/ui/panels/figures'
import { Count } from '@/ui/text/Count'
import { Day } from '@/ui/text/Day'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { StatementPaper } from './StatementPaper'
import { type StatementSubject, useStatement } from './useStatement'

const TITLE = 'كشف حساب'

/**
 * The page shown when useStatement answers null, which is kept apart from the undefined of an
 * account still loading.
 */
const NOT_FOUND = { icon: 'zoom', title: 'هذا الحساب غير موجود', body: 'ربما حُذف من جهاز آخر.' } as const

/**
 * Each kind of party has its own reader for the sign of a balance. The readers share one shape, so
 * the code below picks one by party and needs no further branch.
 */
const READINGS = { customer: balanceReading, supplier: supplierBalanceReading }

/**
 * These take an amount already written as text, since the number format comes from a hook that
 * only a component can call. The amount held back is told in words beside the balance because it
 * is not part of it: the balance is reckoned from the lines alone.
 */
const HELD_NOTES = {
  customer: (amount: string) => `مبلغ محجوز لدى الزبون ${amount}، غير مستحق بعد ولا يدخل في الرصيد.`,
  supplier: (amount: string) => `محجوز لدينا من مستخلصاته ${amount}، يُدفع عند التسليم ولا يدخل في الرصيد.`,
}

/**
 * Every hook runs before the two early returns, because React needs the same hooks in the same
 * order on each render. Keep any new hook above them. The chosen period lives here, and a change
 * of it runs useStatement again with new lines and a new window.
 */
export function Statement(subject: StatementSubject) {
  const { party, partyId } = subject
  const { manageExpenses, closeAccounts } = useCapabilities()
  const decimals = useSetting('decimals')
  const [period, setPeriod] = useState<StatementPeriod>('all')
  const statement = useStatement(subject, period)

  // This check stands before the one for loading, so whoever may not manage expenses gets the
  // locked page at once, whether or not the supplier's account has loaded. Customer statements do
  // not ask for this capability.
  if (party === 'supplier' && !manageExpenses) return <StatePage title={TITLE} empty={SUPPLIER_LOCKED} />
  // Two empty answers mean different things here: undefined is an account that still loads, so the
  // page gets no empty state, while null is a party that was not found.
  if (!statement) return <StatePage title={TITLE} empty={statement === null ? NOT_FOUND : undefined} />

  // Only lines and window follow the chosen period. The amount held and the open documents are
  // those of the whole account or project, so they stay the same when the period changes.
  const { name, project, lines, window, held, hasOpenDocuments } = statement
  // This is the reader itself, not its result. It is called below on what the lines add up to, and
  // the ledger receives the same function, so the card and the rows read a sign alike.
  const reading = READINGS[party]
  // Built here but handed to the ledger as its head. The button for a final invoice needs the
  // capability, an open document and a party id. Spreading an undefined project adds no key, so
  // the route gets a project only when the statement is of one.
  const head = (
    <View style={styles.head}>
      <Segmented options={STATEMENT_PERIODS} value={period} onChange={setPeriod} />
      <Balance party={party} reading={reading(accountOwed(lines))} window={window} held={held} />
      <StatementPaper party={party} statement={statement} />
      {closeAccounts && hasOpenDocuments && partyId && (
        <Button
          variant="secondary"
          onPress={() =>
            router.push({
              pathname: '/closing/new/[id]',
              params: { id: partyId, ...(project && { project: project.id }) },
            })
          }
        >
          أصدر فاتورة نهائية
        </Button>
      )}
      <SectionTitle action={<Count n={lines.length} of={subjectForms(NOUNS.entry)} />}>الحركات</SectionTitle>
    </View>
  )
  const empty = (
    <EmptyState icon="file-text" title="لا حركات في هذه الفترة" body="جرّب فترة أطول، أو «كل الحركات»." />
  )

  return (
    <Screen>
      <PageHeader
        title={project ? 'كشف مشروع' : TITLE}
        subtitle={project ? `${name} · ${project.name}` : name}
        back
      />
      <AccountLedger lines={lines} decimals={decimals} reading={reading} head={head} empty={empty} />
    </Screen>
  )
}

type BalanceProps = { party: PartyKind; reading: BalanceReading; window?: StatementWindow; held: MoneyAmount }

/**
 * Without a window the card says that the account is read from its beginning. The label falls back
 * twice: a settled account has its own words, and a reading with an empty word gets the plain word
 * for balance. A held amount of zero writes no note.
 */
function Balance({ party, reading, window, held }: BalanceProps) {
  const { c } = useTheme()
  const written = useMoneyText()
  const day = (text: string) => <Day of={text} size={12.5} tone={c.muted} />
  return (
    <BalanceCard
      label={reading.settled ? 'الحساب مسدَّد' : reading.word || 'الرصيد'}
      amount={reading.amount}
      tone={reading.tone === 'text-debt' ? c.debt : c.paid}
    >
      <Muted size={12.5} align="center">
        {window ? (
          <>
            {day(window.from)} إلى {day(window.to)}
          </>
        ) : (
          'منذ بداية الحساب'
        )}
      </Muted>
      {held > 0 && (
        <Muted size={12.5} align="center">
          {HELD_NOTES[party](written(held))}
        </Muted>
      )}
    </BalanceCard>
  )
}

const styles = StyleSheet.create({ head: { gap: 14 } })
