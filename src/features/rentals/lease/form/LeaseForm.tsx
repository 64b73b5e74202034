/*
 * Lays out the form of a lease in cards around a single editing object. useLeaseForm supplies the
 * typed texts, the parsed input and save, and LeaseForm spreads the result into each section. The
 * sections keep no state of their own: they show the texts and write back through change or
 * moveStart, so an edit in one card reaches the others and the forecast in BillsAhead at the end.
 */
import { StyleSheet, View } from 'react-native'

import { LEASE_EVERY } from '@/core/rentals/leases'
import { leaseTermEnd } from '@/core/rentals/rentPeriods'
import { PercentInput } from '@/features/projects/PercentInput'
import { Button } from '@/ui/controls/Button'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { FormBar } from '@/ui/forms/FormBar'
import { Input, NumericInput } from '@/ui/forms/Input'
import { OptionRows } from '@/ui/forms/OptionRows'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { Card } from '@/ui/page/Card'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { DayField } from '@/ui/pickers/DayField'
import { Muted } from '@/ui/text/Muted'
import { BillsAhead } from './BillsAhead'
import { DepositFields } from './DepositFields'
import { chosenTerm, firstBillOf, TERMS } from './leaseForm'
import { TenantField } from './TenantField'
import { UnitField } from './UnitField'
import { type LeaseEditing, type LeaseFormProps, useLeaseForm } from './useLeaseForm'

/**
 * The title is split off because only the page header needs it; the rest goes to the hook.
 */
export function LeaseForm({ title, ...props }: LeaseFormProps & { title: string }) {
  const editing = useLeaseForm(props)
  const { isBusy, error, save, isBilled } = editing
  // Given to the scroll as its footer, with the refusal right above the button that caused it.
  const bar = (
    <FormBar>
      <RefusalNote text={error} />
      <Button busy={isBusy} onPress={save}>
        احفظ العقد
      </Button>
    </FormBar>
  )
  return (
    <Screen>
      <PageHeader title={title} back />
      <FormScroll footer={bar} contentContainerStyle={styles.page}>
        <Card style={styles.card}>
          {isBilled && (
            <Muted>صدرت فواتير إيجار على هذا العقد، فلا تتغير وحدته ولا مستأجره ولا بدايته.</Muted>
          )}
          <UnitField {...editing} />
          <TenantField {...editing} />
        </Card>
        <Card style={styles.card}>
          <TermFields {...editing} />
        </Card>
        <Card style={styles.card}>
          <RentFields {...editing} />
        </Card>
        <Card style={styles.card}>
          <DepositFields {...editing} />
        </Card>
        <Card style={styles.card}>
          <OtherFields {...editing} />
        </Card>
        <BillsAhead {...editing} />
      </FormScroll>
    </Screen>
  )
}

/**
 * The term is not a field of its own. chosenTerm derives the selected option from the texts, and
 * choosing one writes only the end: six months from 2025-01-31 give 2025-07-27. An empty choice is
 * ignored. The start goes through moveStart instead of change, because moving it can concern more
 * than one text.
 */
function TermFields({ texts, change, moveStart, isBilled }: LeaseEditing) {
  // Once bills exist only the start is locked; the term and the end can still change.
  return (
    <>
      <Field label="مدة العقد">
        <Segmented
          options={TERMS}
          value={chosenTerm(texts)}
          onChange={(months) => months && change({ endOn: leaseTermEnd(texts.startOn, months) })}
        />
      </Field>
      <View style={styles.pair}>
        <View style={styles.half}>
          <DayField
            label="بداية العقد"
            future
            readOnly={isBilled}
            value={texts.startOn}
            onChange={moveStart}
          />
        </View>
        <View style={styles.half}>
          <DayField label="نهاية العقد" future value={texts.endOn} onChange={(endOn) => change({ endOn })} />
        </View>
      </View>
    </>
  )
}

/**
 * The first bill is asked for only on a new lease, and only if there is more than one day to
 * choose from.
 */
function RentFields({ texts, change, lease, today }: LeaseEditing) {
  // The selected day comes from firstBillOf and not straight from the texts, so it is worked out
  // again with the current texts and day.
  const { choices, firstBillOn } = firstBillOf(texts, today)
  // The rent stays text while typed; BillsAhead works with the parsed number.
  return (
    <>
      <Field label="الإيجار الشهري">
        <NumericInput placeholder="0" value={texts.rent} onChangeText={(rent) => change({ rent })} />
      </Field>
      <Field label="موعد الدفع">
        <Segmented options={LEASE_EVERY} value={texts.every} onChange={(every) => change({ every })} />
      </Field>
      {!lease && choices.length > 1 && (
        <Field label="أول فاتورة إيجار">
          <OptionRows
            value={firstBillOn}
            options={choices.map(({ iso, label }) => ({ value: iso, label }))}
            onChange={(day) => change({ firstBillOn: day })}
          />
        </Field>
      )}
    </>
  )
}

/**
 * The placeholders are hints and are not written to the texts, so a field left alone stays empty
 * there.
 */
function OtherFields({ texts, change }: LeaseEditing) {
  return (
    <>
      <View style={styles.pair}>
        <View style={styles.half}>
          <Field label="مهلة السداد بالأيام">
            <NumericInput
              placeholder="5"
              value={texts.graceDays}
              onChangeText={(graceDays) => change({ graceDays })}
            />
          </Field>
        </View>
        <View style={styles.half}>
          <Field label="الزيادة السنوية %">
            <PercentInput
              placeholder="بدون"
              value={texts.increasePct}
              onChange={(increasePct) => change({ increasePct })}
            />
          </Field>
        </View>
      </View>
      <Field label="ملاحظات" hint="اختيارية">
        <Input
          multiline
          placeholder="ما اتُّفق عليه، من يدفع الكهرباء…"
          value={texts.note}
          onChangeText={(note) => change({ note })}
        />
      </Field>
    </>
  )
}

/**
 * Both halves take an equal share of a pair, after the gap of 10 between them.
 */
const styles = StyleSheet.create({
  page: { gap: 12, padding: 16, paddingTop: 4 },
  card: { gap: 14 },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
})
