/** The card operations that an amount from the bank covers, ticked one by one. */
import { StyleSheet, View } from 'react-native'

import type { PendingRailItem } from '@/core/money/onTheWay'
import { CARD_RAIL } from '@/core/money/rails'
import { counted } from '@/core/values/counted'
import { formatDayShort } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { BankAccountPicker } from '@/features/parties/BankAccountPicker'
import { useSetting, useSettingsLoaded } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { TickBox } from '@/ui/controls/TickBox'
import { Field } from '@/ui/forms/Field'
import { FormBar } from '@/ui/forms/FormBar'
import { NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { Card } from '@/ui/page/Card'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { StatePage } from '@/ui/page/StatePage'
import { SumLine } from '@/ui/panels/figures'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { RecordList } from '@/ui/rows/RecordList'
import { RowPress } from '@/ui/rows/RecordRow'
import { Amount } from '@/ui/text/Amount'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type PickOpening, usePick } from './usePick'

const PAGE = 'اختر المبيعات'

/**
 * The payment id names a row here, in the ticked set and in the saved settlement, so the three
 * must stay in step.
 */
const keyOf = ({ paymentId }: PendingRailItem) => paymentId

const amountOf = ({ amount }: PendingRailItem) => amount

/**
 * `usePick` takes its first method and amount from the settings in state initialisers, which run
 * once. Mounting the form before the settings have loaded would fix it to the wrong defaults, so a
 * bare page stands in until then.
 */
export function Pick({ opening }: { opening: PickOpening }) {
  const isLoaded = useSettingsLoaded()
  return (
    <Gated can="seeReports" title={PAGE}>
      {isLoaded ? <PickForm opening={opening} /> : <StatePage title={PAGE} />}
    </Gated>
  )
}

/**
 * Joins the state of `usePick` to the page. The landing fields and the totals are the head and
 * foot of the list, so they belong to the same scroll as the rows, while the save button stays in
 * the bar below.
 */
function PickForm({ opening }: { opening: PickOpening }) {
  const form = usePick(opening)
  const { pending, check } = form
  // Only a loaded, empty list ends here. While `pending` is undefined the comparison is false, so
  // the form is shown with "…" in place of the count.
  if (pending?.length === 0) {
    return (
      <StatePage
        title={PAGE}
        empty={{ icon: 'credit-card', title: CARD_RAIL.empty, body: 'سُجّل استلام كل مبيعات البطاقات.' }}
      />
    )
  }
  // The save button is disabled on `check.blocking`, and `commit` tests the same flag again before
  // it writes. `form.error` tells of a refused save; the problem with the figures themselves is
  // shown beside them in `Totals`.
  return (
    <Screen>
      <PageHeader title={PAGE} subtitle="حدّد المبيعات التي يغطيها المبلغ، واكتب المبلغ المستلم" back />
      <RecordList
        rows={pending}
        keyOf={keyOf}
        amountOf={amountOf}
        hasFields
        head={
          <View style={styles.head}>
            <Landing {...form} />
            <SectionTitle>
              {`${pending ? counted(pending.length, CARD_RAIL.unit) : '…'} قيد التحصيل`}
            </SectionTitle>
          </View>
        }
        foot={
          <View style={styles.foot}>
            <Totals {...form} />
          </View>
        }
        empty={null}
      >
        {(item) => <PendingRow item={item} isTicked={form.isTicked(item)} onPress={() => form.tick(item)} />}
      </RecordList>
      <FormBar>
        <RefusalNote text={form.error} />
        <Button busy={form.isBusy} disabled={check.blocking} onPress={form.commit}>
          احفظ
        </Button>
      </FormBar>
    </Screen>
  )
}

/**
 * Taken from the hook's own return, so `Landing` and `Totals` can be handed the whole form and a
 * renamed field fails to compile in both.
 */
type Form = ReturnType<typeof usePick>

/**
 * Where and when the money landed. `chosenBank` is the raw choice and may not suit the method
 * after that is changed; `usePick` settles the account from both when it saves.
 */
function Landing({ date, setDate, methods, method, setMethod, chosenBank, setChosenBank }: Form) {
  return (
    <Card style={styles.card}>
      <DayField label="تاريخ الاستلام" value={date} onChange={setDate} />
      <Picker
        label="طريقة الاستلام"
        value={method}
        options={methods.map(({ id, label }) => ({ value: id, label }))}
        onChange={setMethod}
      />
      <BankAccountPicker label="الحساب المصرفي" method={method} value={chosenBank} onChange={setChosenBank} />
    </Card>
  )
}

type PendingRowProps = { item: PendingRailItem; isTicked: boolean; onPress: () => void }

/**
 * The row holds no state: pressing it calls back to `tick`, and the new set comes down as
 * `isTicked`. The border keeps its width and changes only its colour, so ticking doesn't move the
 * neighbouring rows.
 */
function PendingRow({ item, isTicked, onPress }: PendingRowProps) {
  const { c } = useTheme()
  const { who, refund, date, amount } = item
  // A refund is named as such even when the customer is known. `||` and not `??`, so that an empty
  // name also falls back to the words for "no name".
  const name = refund ? 'راجع' : who || 'بدون اسم'
  return (
    <RowPress
      checked={isTicked}
      accessibilityLabel={`${name}، ${formatDayShort(date)}`}
      onPress={onPress}
      style={[styles.row, { backgroundColor: c.card, borderColor: isTicked ? c.accent : c.ruleSoft }]}
      pressedStyle={{ backgroundColor: c.cardAlt }}
    >
      <TickBox on={isTicked} />
      <View style={styles.words}>
        <Text bold numberOfLines={1}>
          {name}
        </Text>
        <Muted size={12}>{formatDayShort(date)}</Muted>
      </View>
      <Amount value={amount} />
    </RowPress>
  )
}

/**
 * Shows the sum of the ticked rows, the amount received and the commission between them. The
 * received amount follows the ticks until someone types in it; after that the typed text stays and
 * the fee moves instead.
 */
function Totals({ check, received, setReceived }: Form) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  // The rate is a fraction, so 0.015 is written as 1.50%. It is shown only for a gross above zero,
  // as a rate of nothing has no meaning. A blocking problem is kept back while the gross is 0, so
  // a page with nothing ticked doesn't open with a complaint; a problem that doesn't block is
  // shown at any gross.
  const { gross, fee, impliedRate, problem, blocking } = check
  return (
    <Card style={styles.card}>
      <SumLine label="مجموع المحدَّد" amount={gross} />
      <Field
        label="المبلغ المستلم"
        hint="محسوب مبدئيًا بعمولة البنك المعتادة. عدّله إذا كان المبلغ في كشف المصرف مختلفًا."
      >
        <NumericInput placeholder="0" value={received} onChangeText={setReceived} />
      </Field>
      <View style={styles.fee}>
        <Text grow size={14}>
          عمولة البنك
        </Text>
        {gross > 0 && <Num size={13} tone={c.muted}>{`${(impliedRate * 100).toFixed(2)}%`}</Num>}
        <Num bold tone={fee === 0 ? c.ink : c.debt}>
          {formatMoney(fee, decimals)}
        </Num>
      </View>
      {!blocking || gross !== 0 ? <RefusalNote text={problem} /> : null}
    </Card>
  )
}

const styles = StyleSheet.create({
  head: { gap: 12, paddingHorizontal: 16, paddingBottom: 8 },
  foot: { paddingHorizontal: 16, paddingTop: 8 },
  card: { gap: 12 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 56,
    marginBottom: 8,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderWidth: 1.5,
    borderRadius: 14,
  },
  words: { flex: 1 },
  fee: { flexDirection: 'row', alignItems: 'baseline', gap: 10 },
})
