/*
 * Lists the loans that a repayment may go to and previews what the money does to each. The choice
 * and the split are already worked out in the repayment that is passed in; a row looks up its own
 * share there and reports a press with the loan's id. Since nothing is stored here, a tick shows
 * after the parent has worked out the repayment again.
 */
import { StyleSheet, View } from 'react-native'

import { loanDueWords, loanTitle, type PersonalLoan } from '@/core/personal/loans'
import { pfMoneyText } from '@/core/personal/moneyText'
import type { RepaymentPart } from '@/core/personal/repayments'
import type { RecordId } from '@/core/records/record'
import { PfMoney } from '@/features/personal/pieces/PfMoney'
import { useCurrentDay } from '@/store/views/currentDay'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { SelectMark } from '@/ui/rows/SelectMark'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Repayment } from './repayForm'

type LoanChoicesProps = { repayment: Repayment; onPress: (id: RecordId) => void }

/** The open loans between the two, and what the money does to each. */
export function LoanChoices({ repayment: { candidates, chosen, plan }, onPress }: LoanChoicesProps) {
  // A chosen loan is recognised by object identity, so chosen must hold the very objects of
  // candidates and not copies. The parts of the plan are matched by loan id instead.
  return (
    <Panel title="أي سلفة يردّ؟" hint="تُسدَّد بالترتيب، الأقدم بعملة المبلغ أولًا">
      {candidates.map((loan) => (
        <LoanChoice
          key={loan.id}
          loan={loan}
          isChosen={chosen.includes(loan)}
          part={plan.parts.find(({ loanId }) => loanId === loan.id)}
          onPress={() => onPress(loan.id)}
        />
      ))}
    </Panel>
  )
}

type LoanChoiceProps = {
  loan: PersonalLoan
  isChosen: boolean
  /**
   * Undefined when the plan has no part for this loan; the line under the row is then left out.
   */
  part: RepaymentPart | undefined
  onPress: () => void
}

function LoanChoice({ loan, isChosen, part, onPress }: LoanChoiceProps) {
  const { c } = useTheme()
  const today = useCurrentDay()
  const { side, currency, left, principal, overdue } = loan
  // The figures of a row are all in the loan's currency, whichever currency was paid.
  const money = (amount: number) => pfMoneyText(amount, currency)
  // For a principal of 1000 with 400 left, this names both. A part of 150 then adds a line that
  // says 150 is repaid and 250 stays, while a part that clears the loan gets a fixed text without
  // the subtraction.
  const rest = `بقي ${money(left)} من ${money(principal)}`
  return (
    <PanelRow
      checked={isChosen}
      onPress={onPress}
      leading={<SelectMark on={isChosen} />}
      title={loanTitle(loan)}
      subtitle={[rest, loanDueWords(loan, today)].filter(Boolean).join(' · ')}
      subtitleLines={2}
      subtitleColor={overdue ? c.debt : undefined}
      below={
        part && (
          <View style={styles.below}>
            <Text bold size={12.5} tone={c.paid}>
              {part.clears
                ? 'تُسدَّد كاملة'
                : `يُسدَّد منها ${money(part.loanAmount)}، ويبقى ${money(left - part.loanAmount)}`}
            </Text>
          </View>
        )
      }
      trailing={<PfMoney value={left} currency={currency} tone={side === 'lent' ? c.paid : c.debt} />}
    />
  )
}

const styles = StyleSheet.create({ below: { paddingTop: 2 } })
