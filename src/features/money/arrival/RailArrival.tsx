/*
 * Shows the form that records one sum landed on a rail, with the pending money above it and
 * earlier arrivals below. `useArrival` holds the state and does the saving; the parts here get its
 * whole return spread into their props and send changes back through its setters. Typing an amount
 * yields a proposal, confirming saves it, and the outcome comes back as `done`, whose card can
 * undo the save.
 */
import { type ReactNode, type Ref, useRef } from 'react'
import { StyleSheet, type TextInput, View } from 'react-native'

import { deleteCardSettlement } from '@/books/money/cardSettlements'
import { type ArrivalProposal, arrivalSentence, leftSentence } from '@/core/money/arrival'
import { onTheWayLine } from '@/core/money/onTheWay'
import type { PaymentRail } from '@/core/money/rails'
import type { IsoDay } from '@/core/values/days'
import { roundHalfUp } from '@/core/values/numbers'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { FormBar } from '@/ui/forms/FormBar'
import { NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { useArrivalFocus } from '@/ui/keyboard/useArrivalFocus'
import { DoneCard } from '@/ui/notices/DoneCard'
import { Card } from '@/ui/page/Card'
import { EmptyState } from '@/ui/page/EmptyState'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { SummaryCard } from '@/ui/panels/SummaryCard'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { LatestArrivals } from './LatestArrivals'
import { type ArrivalDone, useArrival } from './useArrival'

/**
 * `switcher` is the control for choosing another rail, or false when there is just one. The caller
 * must give this component a key per rail, because the state in `useArrival` is not reset when
 * `rail` changes.
 */
type RailArrivalProps = { rail: PaymentRail; switcher: ReactNode }

/** One sum that has arrived on a rail. It covers the oldest payments, and what they lack of it is the commission. */
export function RailArrival({ rail, switcher }: RailArrivalProps) {
  // The hooks have to stay above the early return for loading, so that they run in the same order
  // on each render.
  const arrival = useArrival(rail)
  const { money, proposal, done } = arrival
  // Lets the edit button in the footer put the cursor in the amount field, which is drawn inside
  // `Received`.
  const amountField = useRef<TextInput>(null)
  if (!money) return <LoadingCard style={styles.loading} />

  const isEmpty = money.pending.length === 0
  // False when nothing is pending, which leaves the page without a footer. The confirm button
  // waits for a proposal, and there is none until the typed amount is above zero. A proposal that
  // is blocked also keeps it disabled.
  const bar = !isEmpty && (
    <FormBar>
      <RefusalNote text={arrival.error} />
      <View style={styles.buttons}>
        <Button
          style={styles.confirm}
          busy={arrival.isBusy}
          disabled={!proposal || Boolean(proposal.blocking)}
          onPress={arrival.confirm}
        >
          أكّد الاستلام
        </Button>
        {/* Only card sales can be picked by hand. What an app has paid is put right by its amount. */}
        <Button variant="secondary" onPress={rail.app ? () => amountField.current?.focus() : arrival.edit}>
          عدّل
        </Button>
      </View>
    </FormBar>
  )
  // The card for the last save stands outside the empty check, so it remains when that save
  // covered everything pending. Its id is kept out of the list below, or the same arrival would
  // appear twice; once the card is closed, the arrival joins the list.
  return (
    <FormScroll footer={bar} contentContainerStyle={styles.page}>
      {switcher}
      {done && <Done done={done} onClose={arrival.forgetDone} />}
      {isEmpty ? (
        <EmptyState icon="credit-card" title={rail.empty} body="كل ما وصل منها سُجّل استلامه." />
      ) : (
        <>
          <SummaryCard
            caption={`${rail.money} قيد التحصيل`}
            amount={money.summary.total}
            badge={money.late ? 'متأخرة' : undefined}
          />
          <Muted size={12.5}>
            {money.summary.count > 0 ? onTheWayLine(money.summary, rail) : 'رواجع، تُخصم من المبلغ القادم.'}
          </Muted>
          <Received {...arrival} amountField={amountField} />
          {proposal && <Proposal proposal={proposal} rail={rail} today={arrival.today} />}
          <Terms {...arrival} rail={rail} />
        </>
      )}
      <LatestArrivals rail={rail} exceptId={done?.id} />
    </FormScroll>
  )
}

/**
 * Follows the hook's return type, so a field added there reaches the parts below without another
 * declaration.
 */
type Arrival = ReturnType<typeof useArrival>

type ReceivedProps = Arrival & { amountField: Ref<TextInput> }

/**
 * `typed` is the raw text and is parsed in `useArrival`, so half-written input stays as the user
 * left it. The date shown is the current day until one is picked.
 */
function Received({ typed, setTyped, date, setDate, amountField }: ReceivedProps) {
  const symbol = useSetting('currencySymbol')
  const mayFocus = useArrivalFocus()
  return (
    <Card style={styles.card}>
      <Field label={`المبلغ المستلم (${symbol})`}>
        <NumericInput
          ref={amountField}
          autoFocus={mayFocus}
          placeholder="0"
          value={typed}
          onChangeText={setTyped}
        />
      </Field>
      <DayField label="تاريخ الاستلام" value={date} onChange={setDate} />
    </Card>
  )
}

/**
 * The rate is kept as a fraction and edited as a percentage: 0.015 gives 150 after rounding, then
 * 1.5 after dividing by 100, so two decimals of a percent survive. `??` falls back only on
 * undefined, which lets the field be emptied without the usual rate springing back. The hint about
 * remembering appears only for those who may manage settings, as only their rate is saved.
 */
function Terms({ rail, usual, typedRate, ...terms }: Arrival & { rail: PaymentRail }) {
  const { landings, landing } = terms
  return (
    <Card style={styles.card}>
      {landings.length > 1 && (
        <Picker label="أين وصل" value={landing?.value} options={landings} onChange={terms.setPlace} />
      )}
      <Field
        label={`${rail.feeWord} المعتادة (%)`}
        hint={terms.remembersRate ? 'إن غيّرتها حُفظت للمرات القادمة.' : undefined}
      >
        <NumericInput
          placeholder="0"
          value={typedRate ?? String(roundHalfUp(usual * 10_000) / 100)}
          onChangeText={terms.setTypedRate}
        />
      </Field>
    </Card>
  )
}

type ProposalProps = { proposal: ArrivalProposal; rail: PaymentRail; today: IsoDay | undefined }

/**
 * A blocked proposal shows its reason alone, since its figures can't be confirmed. Otherwise the
 * card says what the sum covers and what is left, and as a polite live region it is read out again
 * when the typing changes it. The warnings don't hold back the confirm button.
 */
function Proposal({ proposal, rail, today }: ProposalProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  if (proposal.blocking) return <RefusalNote text={proposal.blocking} />
  return (
    <Card style={styles.card} aria-live="polite">
      <Text size={14}>{arrivalSentence(proposal, { decimals, today, rail })}</Text>
      <Muted>{leftSentence(proposal, decimals, rail)}</Muted>
      {proposal.warnings.map((warning) => (
        <Text key={warning} size={13} tone={c.warn}>
          {warning}
        </Text>
      ))}
    </Card>
  )
}

/**
 * Tells of the save from the texts stored in `done`, not from the current proposal, which is gone
 * once the amount field is cleared.
 */
function Done({ done, onClose }: { done: ArrivalDone; onClose: () => void }) {
  const written = useMoneyText()
  const { isBusy, error, submit } = useSubmit()
  const undo = () =>
    submit(async () => {
      // The order matters: if the delete fails, `onClose` is not reached, so the card stays and
      // the undo can be tried again.
      await deleteCardSettlement(done.id)
      onClose()
    })
  return (
    <DoneCard title={`سُجّل استلام ${written(done.landed)}`}>
      <Text size={14}>{done.sentence}</Text>
      <Muted>{done.left}</Muted>
      <RefusalNote text={error} />
      <Button variant="secondary" busy={isBusy} onPress={undo}>
        تراجع
      </Button>
    </DoneCard>
  )
}

const styles = StyleSheet.create({
  loading: { marginHorizontal: 16 },
  page: { gap: 12, padding: 16, paddingTop: 4 },
  card: { gap: 12 },
  buttons: { flexDirection: 'row', gap: 8 },
  confirm: { flex: 1 },
})
