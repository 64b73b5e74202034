/** One loan: what was given, what came back, what is left, and when it is expected. */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { deletePfLoan, setPfLoanDue } from '@/books/personal/loans'
import { pfCurrency } from '@/core/personal/currencies'
import {
  isOpenedByRecord,
  LOAN_STATUS_LABEL,
  loanDueWords,
  loanTitle,
  type PersonalLoan,
} from '@/core/personal/loans'
import { pfMoneyText } from '@/core/personal/moneyText'
import type { RecordId } from '@/core/records/record'
import { formatDayShort } from '@/core/values/days'
import { FittedPfMoney } from '@/features/personal/pieces/PfMoney'
import { Progress } from '@/features/personal/pieces/Progress'
import { SpacePage } from '@/features/personal/pieces/SpacePage'
import { showAlert } from '@/platform/device/alerts'
import { useCurrentDay } from '@/store/views/currentDay'
import { type PersonalBooks, useLoans, usePersonalBooks, usePersonalCurrencies } from '@/store/views/personal'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { goBack } from '@/ui/page/goBack'
import { StatePage } from '@/ui/page/StatePage'
import { useUntilLeft } from '@/ui/page/useUntilLeft'
import { MoreMenu } from '@/ui/rows/menu'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { DuePanel } from './DuePanel'
import { EntryPanel } from './EntryPanel'
import { LOAN_WORDS } from './sideWords'

const TITLE = 'السلفة'

/**
 * Chooses among three pages: a bare one while data is awaited, the loan itself, or a notice that
 * the loan is gone, with a way to the list of debts.
 */
export function LoanPage({ id }: { id: RecordId }) {
  const books = usePersonalBooks()
  const loans = useLoans()
  // The inner null means that the list is there but holds no such loan. A list that has not
  // arrived is passed on as it is, so that waiting and gone can be told apart.
  const loan = useUntilLeft(id, loans && (loans.find((one) => one.id === id) ?? null))
  // Has to stand before the test for a loan: undefined is the state of waiting, while null passes
  // on to the notice at the end.
  if (!books || loan === undefined) return <StatePage title={TITLE} />
  // With the id as key, another loan mounts afresh and does not inherit the errors of the one
  // before.
  if (loan) return <Loan key={id} loan={loan} books={books} />
  return (
    <StatePage
      title={TITLE}
      empty={{
        icon: 'money',
        title: 'لم تعد هذه السلفة موجودة',
        body: 'ربما حُذفت حركاتها من جهاز آخر.',
        action: 'ما لك وما عليك',
        // Replaces this page, so that going back does not return to the notice of a missing loan.
        onAction: () => router.replace('/personal/debts'),
      }}
    />
  )
}

/**
 * Offers repayment while something is left, and splits the loan's entries over two panels. The due
 * day and the deletion appear just for a loan that isOpenedByRecord accepts.
 */
function Loan({ loan, books }: { loan: PersonalLoan; books: PersonalBooks }) {
  const { id, side, person, left, entries } = loan
  const words = LOAN_WORDS[side]
  // The due day and the deletion each have their own submit, so each keeps its own error. The note
  // at the foot has room for one and shows that of the due day first.
  const due = useSubmit()
  const deletion = useSubmit((failure) => refusalText(failure, 'تعذّر الحذف. حاول مجددًا.'))
  // Both panels are filtered from the same entries by role, so an entry of any other role would
  // appear in neither.
  const legs = entries.filter(({ role }) => role === 'leg')
  const repayments = entries.filter(({ role }) => role === 'repayment')
  // What somebody paid beyond his debt has no record of its own that could be given a day, or be deleted.
  const isOwn = isOpenedByRecord(loan)

  // Runs once the question has been answered with the destructive button, not straight from the
  // menu.
  const remove = () =>
    deletion.submit(async () => {
      // Awaited before leaving: if it fails, the next line is not reached, and the page stays open
      // to show the refusal.
      await deletePfLoan(id)
      goBack('/personal/debts')
    })

  return (
    <SpacePage
      title={person}
      subtitle={loanTitle(loan)}
      action={isOwn && <LoanMenu onDelete={() => askToDelete(remove)} />}
    >
      <Summary loan={loan} />
      {left > 0 && (
        <Button
          onPress={() => router.push({ pathname: '/personal/repay', params: { side, person, loan: id } })}
        >
          {words.repay}
        </Button>
      )}
      {isOwn && <DuePanel loan={loan} onChange={(day) => due.submit(() => setPfLoanDue(id, day))} />}
      <EntryPanel title={words.legs} entries={legs} loan={loan} books={books} />
      <EntryPanel title={words.repayments} tone="paid" entries={repayments} loan={loan} books={books} />
      {loan.implicit && (
        <Muted size={12}>سُجّلت هذه السلفة قبل أن تُجمع السلف، فيُسدَّد منها ما رُدّ بالترتيب، الأقدم أولًا.</Muted>
      )}
      <RefusalNote text={due.error ?? deletion.error} />
    </SpacePage>
  )
}

function LoanMenu({ onDelete }: { onDelete: () => void }) {
  return (
    <MoreMenu
      items={[
        { key: 'delete', label: 'حذف السلفة', icon: 'trash-bin-trash', danger: true, onPress: onDelete },
      ]}
    />
  )
}

/**
 * The cancel button carries no handler, so remove is tied to the destructive one alone.
 */
function askToDelete(remove: () => void): void {
  showAlert({
    title: 'حذف السلفة؟',
    message: 'تُحذف كل حركاتها، ما خرج وما رُدّ، ويعود رصيد كل حساب كما كان قبلها.',
    buttons: [
      { text: 'إلغاء', style: 'cancel' },
      { text: 'حذف', style: 'destructive', onPress: remove },
    ],
  })
}

/**
 * The head of the page: state and due words, what is left, and how far repayment has come. A loan
 * with nothing left loses the large figure and keeps the bar.
 */
function Summary({ loan }: { loan: PersonalLoan }) {
  const { c } = useTheme()
  const { home } = usePersonalCurrencies()
  const today = useCurrentDay()
  const { side, currency, principal, repaid, left, status, overdue, settledOn } = loan
  // The day is added only where settledOn is known; otherwise the text says just that the loan is
  // settled.
  const settled = `سُدّدت${settledOn ? ` في ${formatDayShort(settledOn)}` : ''}`
  // Used while something is left; at exactly 0 the state line takes the paid tone, even for a loan
  // marked overdue.
  const stateTone = overdue ? c.debt : c.inkSoft
  // The loan's currency is spelled out only when it differs from the home currency.
  const countedIn = currency === home ? '' : ` · السلفة ب${pfCurrency(currency).the}`
  // The bar's ratio is capped at 1, and a principal of 0 gives 0 instead of a division by zero. So
  // 300 repaid of 1200 gives 0.25, and 1300 of 1200 gives 1.
  return (
    <Card style={styles.card}>
      <View style={styles.line}>
        <Text bold size={13} grow tone={left === 0 ? c.paid : stateTone}>
          {left === 0 ? settled : LOAN_STATUS_LABEL[status]}
        </Text>
        <Text size={12.5} tone={overdue ? c.debt : c.muted}>
          {loanDueWords(loan, today)}
        </Text>
      </View>
      {left > 0 && (
        <View>
          <Muted size={12}>{LOAN_WORDS[side].left}</Muted>
          <FittedPfMoney
            value={left}
            currency={currency}
            size={32}
            tone={side === 'lent' ? c.paid : c.debt}
          />
        </View>
      )}
      <Progress ratio={principal > 0 ? Math.min(1, repaid / principal) : 0} tone={c.paid} />
      <Muted size={12.5}>
        {`رُدّ ${pfMoneyText(repaid, currency)} من ${pfMoneyText(principal, currency)}${countedIn}`}
      </Muted>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10, borderRadius: 20 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
})
