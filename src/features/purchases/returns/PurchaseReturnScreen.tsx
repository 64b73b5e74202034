/** Goods that go back to the supplier they came from. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { LIMITS } from '@/core/sales/formChoices'
import { SupplierField } from '@/features/purchases/editor/SupplierField'
import { createCell } from '@/store/base/cell'
import { useCapabilities } from '@/store/team/capabilities'
import { useWords } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { FormBar } from '@/ui/forms/FormBar'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { SumLine } from '@/ui/panels/figures'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { HeldFormContext, useFormField, useFormValue, useHeldForm } from './heldForm'
import { ReturnLines } from './ReturnLines'
import { type ReturnForm as Form, REASONS, type ReturnStart, totalOf } from './returnForm'
import { SentBackPage } from './SentBackPage'
import { useOpeningReturn } from './useOpeningReturn'
import { changeReturn, itemsNow } from './useReturnLines'
import { useSendingBack } from './useSendingBack'

const TITLE = 'راجع للمورّد'

/**
 * Returns are recorded at purchase prices, so the permission is checked before anything else
 * mounts. Without seeCost, neither the hook that prepares the opening return nor the cell that
 * holds the form is run.
 */
export function PurchaseReturnScreen({ start }: { start: ReturnStart }) {
  const { seeCost } = useCapabilities()
  return seeCost ? <ReturnForm start={start} /> : <CostsWithheld />
}

function CostsWithheld() {
  const { owner } = useWords()
  return (
    <StatePage
      title={TITLE}
      empty={{
        icon: 'lock',
        title: 'الإرجاع للمورّد لمن يرى التكلفة',
        body: `يُسجَّل الراجع بسعر الشراء، فهو لمن عنده صلاحية «التكلفة والربح». اطلبها من ${owner}.`,
      }}
    />
  )
}

/**
 * HeldForm must not mount before the opening return exists: it takes its starting value once, on
 * its first render. Until then the page shows its title alone.
 */
function ReturnForm({ start }: { start: ReturnStart }) {
  const opening = useOpeningReturn(start)
  return opening ? <HeldForm opening={opening} /> : <StatePage title={TITLE} />
}

/**
 * Owns the cell in which the whole form lives. The initializer runs once per mount, so a later
 * change of opening does not overwrite what was typed. The context value stays the same cell
 * throughout, and the parts below subscribe to the slices they need.
 */
function HeldForm({ opening }: { opening: Form }) {
  const [held] = useState(() => createCell(opening))
  return (
    <HeldFormContext value={held}>
      <FormPage opening={opening} />
    </HeldFormContext>
  )
}

/**
 * Reads no form value itself, so typing is left to the parts that select what they show. Once the
 * return is saved, done takes the place of the whole form, which also removes the button that
 * could save it a second time.
 */
function FormPage({ opening }: { opening: Form }) {
  const { save, isBusy, error, done } = useSendingBack(opening)
  if (done) return <SentBackPage title={TITLE} sentBack={done} />
  return (
    <Screen>
      <PageHeader back title={TITLE} />
      <FormScroll
        contentContainerStyle={styles.form}
        footer={
          <FormBar>
            <Total />
            <RefusalNote text={error} />
            <Button busy={isBusy} onPress={save}>
              حفظ الراجع
            </Button>
          </FormBar>
        }
      >
        <PartyFields />
        <ReturnLines />
        <WhyFields />
      </FormScroll>
    </Screen>
  )
}

/**
 * Sums the items that the lines come to rather than the figures shown on the cards. One line may
 * split into several items with different prices, and its displayed unit price is then a rounded
 * average.
 */
function Total() {
  const total = useFormValue((form) => totalOf(itemsNow(form), form.decimals))
  return <SumLine label="يُخصم من حساب المورّد" amount={total} />
}

/**
 * Supplier and date go through changeReturn instead of a plain field setter, because both decide
 * which bills the lines are priced by. The cards build their shelves from the same two values.
 */
function PartyFields() {
  const held = useHeldForm()
  const supplier = useFormValue((form) => form.supplier)
  const date = useFormValue((form) => form.date)
  return (
    <View style={styles.row}>
      <View style={styles.wide}>
        <SupplierField
          isKnown
          supplier={supplier}
          placeholder="اختر المورّد"
          onChoose={(chosen) => changeReturn(held, { supplier: chosen })}
        />
      </View>
      <View style={styles.narrow}>
        <DayField
          flow={false}
          label="التاريخ"
          value={date}
          onChange={(day) => changeReturn(held, { date: day })}
        />
      </View>
    </View>
  )
}

/** An address may name a reason of its own. */
function WhyFields() {
  // Neither the reason nor the note bears on a price, so both are written straight into their
  // fields.
  const [reason, setReason] = useFormField('reason')
  const [note, setNote] = useFormField('note')
  // A reason from outside the fixed list must be among the options, or the picker could not show
  // it as chosen. The set keeps a known reason from appearing twice, and the filter drops the
  // empty one, which has its own option below. As the set is built from the current value, a
  // foreign reason leaves the list once another is chosen.
  const reasons = new Set<string>([...REASONS, reason].filter(Boolean))
  return (
    <>
      <Picker
        label="سبب الإرجاع"
        flow={false}
        value={reason}
        options={[
          { value: '', label: 'غير محدّد' },
          ...Array.from(reasons, (each) => ({ value: each, label: each })),
        ]}
        onChange={setReason}
      />
      <Field label="ملاحظة">
        <Input
          flow={false}
          placeholder="اختياري"
          maxLength={LIMITS.note}
          value={note}
          onChangeText={setNote}
        />
      </Field>
    </>
  )
}

const styles = StyleSheet.create({
  form: { gap: 16, paddingHorizontal: 16, paddingBottom: 24 },
  row: { flexDirection: 'row', gap: 10 },
  wide: { flex: 3 },
  narrow: { flex: 2 },
})
