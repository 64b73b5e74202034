/*
 * Draws the form for a manual entry, new or stored. The draft lives in `useEntryForm`: fields
 * report their changes through the callbacks, and the altered form returns in the props. Totals
 * and cautions are worked out again from the draft at each render, so they follow the typing
 * without state of their own.
 */
import { StyleSheet, View } from 'react-native'

import { manualEntryCautions, manualEntryLabel } from '@/core/accounting/manualEntry'
import { ACCOUNT } from '@/core/money/chart'
import { formatMoney } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { useShifts } from '@/store/views/staff'
import { Button } from '@/ui/controls/Button'
import { IconButton } from '@/ui/controls/IconButton'
import { FlowScope } from '@/ui/flow/FlowScope'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TextLink } from '@/ui/forms/TextLink'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Caution } from '@/ui/notices/Caution'
import { Card } from '@/ui/page/Card'
import { DayField } from '@/ui/pickers/DayField'
import type { PickerOption } from '@/ui/pickers/OptionSheet'
import { Picker } from '@/ui/pickers/Picker'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type LineDraft, totalsOf } from './entryForm'
import type { useEntryForm } from './useEntryForm'

/**
 * An entry needs a line on each side. The limit works by withholding the delete button: with three
 * lines each has one, with two none does.
 */
const FEWEST_LINES = 2

/** The form of one entry: a day, a reason, and lines that must balance. */
export function EntryCard(props: ReturnType<typeof useEntryForm>) {
  // `change` alters fields of the entry as a whole, while `changeLine` and `removeLine` find their
  // line by its key.
  const { form, accounts, problem, isBusy, change, changeLine, addLine, removeLine } = props
  const { post, startNew } = props
  const { c } = useTheme()
  // Each line is followed by its key and not by its position, so removing one does not shift typed
  // text into another. The number shown is the position: once the second of three lines is
  // removed, the third is called 2.
  const { lines } = form
  // The post button is not disabled when the sides differ. The user sees the difference in the
  // totals, and a refusal comes back as `problem`, shown just above the button.
  return (
    <FlowScope>
      <Card style={styles.card}>
        <View style={styles.line}>
          <Text role="heading" aria-level={2} bold size={16} grow>
            {form.isStored ? `تعديل القيد ${manualEntryLabel(form)}` : 'قيد جديد'}
          </Text>
          {form.isStored && <TextLink label="قيد جديد" onPress={startNew} />}
        </View>
        <DayField label="التاريخ" value={form.date} onChange={(date) => change({ date })} />
        <Field label="السبب">
          <Input
            placeholder="تصحيح رصيد، أو سحب الشريك…"
            value={form.memo}
            onChangeText={(memo) => change({ memo })}
          />
        </Field>
        {lines.map((line, at) => (
          <LineFields
            key={line.key}
            line={line}
            place={at + 1}
            accounts={accounts}
            onChange={(fields) => changeLine(line.key, fields)}
            onRemove={lines.length > FEWEST_LINES ? () => removeLine(line.key) : undefined}
          />
        ))}
        <Button variant="secondary" icon={<LineIcon name="plus" size={16} color={c.ink} />} onPress={addLine}>
          سطر آخر
        </Button>
        <Totals {...props} />
        {manualEntryCautions(lines).map((caution) => (
          <Caution key={caution}>{caution}</Caution>
        ))}
        <DrawerCaution form={form} />
        <RefusalNote text={problem} />
        <Button busy={isBusy} onPress={post}>
          رحّل القيد
        </Button>
      </Card>
    </FlowScope>
  )
}

function Totals({ form }: Pick<ReturnType<typeof useEntryForm>, 'form'>) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  // The same number of decimals goes into the sums and their display. The difference is written
  // only above zero, so this relies on `totalsOf` giving it without a sign, whichever side is
  // short.
  const { debit, credit, difference } = totalsOf(form, decimals)
  const write = (amount: number) => formatMoney(amount, decimals)
  return (
    <View role="status" style={styles.line}>
      <Muted grow>{`مدين ${write(debit)} · دائن ${write(credit)}`}</Muted>
      {difference > 0 && (
        <Text bold size={13} tone={c.debt}>
          {`الفرق ${write(difference)}`}
        </Text>
      )}
    </View>
  )
}

/** Whoever corrects the cash box while his drawer is open finds the correction taken back by the next count. */
function DrawerCaution({ form: { isStored, lines } }: Pick<ReturnType<typeof useEntryForm>, 'form'>) {
  // `useShifts` must stay first in this chain: behind `!isStored` the hook would be skipped in
  // some renders, which React forbids. Shifts that are not there count as none open. The caution
  // looks only at the account, so it appears as soon as cash is picked on any line, before an
  // amount is typed, and never for a stored entry.
  const isInDrawer =
    useShifts()?.open && !isStored && lines.some(({ accountId }) => accountId === ACCOUNT.cash)
  if (!isInDrawer) return null
  return (
    <Caution>
      ورديتك مفتوحة، فيُحسب هذا النقد في درجها. إن كان القيد يصحّح ما قبل فتحها، فاكتبه بعد إقفالها.
    </Caution>
  )
}

type LineFieldsProps = {
  line: LineDraft
  place: number
  accounts: readonly PickerOption[]
  /**
   * Receives only the fields that changed; the rest of the line has to be kept by whoever holds
   * the draft.
   */
  onChange: (fields: Partial<LineDraft>) => void
  /**
   * Undefined hides the delete button. The property is required all the same, so a caller cannot
   * leave it out by oversight.
   */
  onRemove: (() => void) | undefined
}

/**
 * `as const` keeps the sides as exact names, so one entry can both read `line[side]` and name the
 * field to change. Debit comes before credit, as in the totals.
 */
const SIDES = [
  { side: 'debit', label: 'مدين' },
  { side: 'credit', label: 'دائن' },
] as const

/**
 * Typing on one side sends that side alone, as text. Nothing here clears the other side or parses
 * the amount.
 */
function LineFields({ line, place, accounts, onChange, onRemove }: LineFieldsProps) {
  const { c } = useTheme()
  // All lines share the same visible labels, so the spoken ones include the line's number to tell
  // them apart.
  return (
    <View style={[styles.fields, { borderColor: c.ruleSoft }]}>
      <View style={styles.line}>
        <View style={styles.grow}>
          <Picker
            title={`حساب السطر ${place}`}
            placeholder="الحساب"
            value={line.accountId}
            options={accounts}
            onChange={(accountId) => onChange({ accountId })}
          />
        </View>
        {onRemove && (
          <IconButton label={`حذف السطر ${place}`} onPress={onRemove}>
            <FlatIcon name="trash-bin-trash" size={18} color={c.inkSoft} />
          </IconButton>
        )}
      </View>
      <View style={styles.line}>
        {SIDES.map(({ side, label }) => (
          <View key={side} style={styles.grow}>
            <Field label={label}>
              <NumericInput
                aria-label={`${label}، السطر ${place}`}
                placeholder="0"
                value={line[side]}
                onChangeText={(text) => onChange({ [side]: text })}
              />
            </Field>
          </View>
        ))}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 14 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  grow: { flex: 1 },
  fields: { gap: 8, paddingTop: 12, borderTopWidth: StyleSheet.hairlineWidth },
})
