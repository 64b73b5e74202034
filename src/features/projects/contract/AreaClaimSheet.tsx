/*
 * Turns measured square metres into a claim and opens the invoice that comes of it. The sheet
 * first looks at the tax setting, and the form is drawn only when the rate is 0. The form's state
 * and sums live in useAreaClaim; the parts here read its fields, change them through `type` and
 * show the preview it returns. Saving stays blocked while the claimed area is 0.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { type AreaFigures, formatArea } from '@/core/projects/contract/areaContract'
import { RECOVERY_CAP_TEXT } from '@/core/projects/contract/claims'
import { formatMoney } from '@/core/values/money'
import { PercentInput } from '@/features/projects/PercentInput'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { Input, NumericInput } from '@/ui/forms/Input'
import { Card } from '@/ui/page/Card'
import { Sum } from '@/ui/panels/figures'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type AreaClaimForm, type AreaClaimTerms, useAreaClaim } from './useAreaClaim'

const TITLE = 'مستخلص بالمتر'

/**
 * The same number means different things in the two modes. In the first it is the newly done area
 * itself, and in the second it is all that is done so far, from which the billed area is taken
 * off. With 120 billed, 150 measured to date claims 30.
 */
const MODES = [
  { value: 'this', label: 'في هذا المستخلص', detail: 'الأمتار المنجزة منذ المستخلص السابق' },
  {
    value: 'toDate',
    label: 'المنجز حتى اليوم',
    detail: 'ما قِيس في الموقع حتى اليوم، ويُخصم منه ما فُوتر',
  },
] as const

type AreaClaimSheetProps = AreaClaimTerms & { onClose: () => void }

/** Bills the area done since the last claim. */
export function AreaClaimSheet({ onClose, ...terms }: AreaClaimSheetProps) {
  // The choice is made here and not inside ClaimSheet, so useAreaClaim isn't run at all when a tax
  // rate is set. The sheet then holds only a notice that sends the user to a plain invoice.
  const hasTax = useSetting('defaultTaxRate') > 0
  if (!hasTax) return <ClaimSheet terms={terms} onClose={onClose} />
  return (
    <EditSheet title={TITLE} onClose={onClose}>
      <Warning>لا يمكن كتابة المستخلص مع الضريبة حاليًا. اكتبه فاتورة للمشروع بسطر المساحة.</Warning>
    </EditSheet>
  )
}

/**
 * Joins the form's state to its inputs. The percentages show only when the form has terms for
 * them, and the figures only once there is an area to bill. The notice that nothing new was done
 * belongs to the "to date" mode, where the measured area can fail to exceed what is billed.
 */
function ClaimSheet({ terms, onClose }: { terms: AreaClaimTerms; onClose: () => void }) {
  const form = useAreaClaim(terms)
  const { fields, type, claimed } = form
  const { done } = terms.area
  // The callback gets the id of the new invoice. The sheet is closed before the route changes, so
  // it isn't left open over the panel when the user comes back.
  const save = () =>
    form.save((id) => {
      onClose()
      router.push({ pathname: '/invoice/[id]', params: { id } })
    })

  return (
    <FormSheet
      title={TITLE}
      action="سجّل المستخلص"
      saving={form}
      incomplete={claimed === 0}
      onSave={save}
      onClose={onClose}
    >
      <Picker
        label="المساحة"
        hint={
          fields.mode === 'this'
            ? 'الأمتار المنجزة منذ المستخلص السابق.'
            : `ما قِيس في الموقع حتى اليوم، ويُخصم منه ما فُوتر (${formatArea(done)}).`
        }
        value={fields.mode}
        options={MODES}
        onChange={(mode) => type({ mode })}
      />
      <Field label="المساحة بالمتر المربع">
        <NumericInput
          autoFocus
          placeholder="0"
          value={fields.measured}
          onChangeText={(measured) => type({ measured })}
        />
      </Field>
      <Field label="الأعمال" hint="اختيارية">
        <Input
          placeholder="أعمال منجزة بالمتر المربع"
          value={fields.work}
          onChangeText={(work) => type({ work })}
        />
      </Field>
      <DayField label="التاريخ" value={fields.date} onChange={(date) => type({ date })} />
      {form.hasTerms && <Percents form={form} />}
      {claimed > 0 && <Figures form={form} area={terms.area} />}
      {fields.mode === 'toDate' && form.isNothingNew && (
        <Warning>{`المنجز حتى اليوم ليس أكثر مما فُوتر (${formatArea(done)}).`}</Warning>
      )}
      {form.warning && <Warning>{form.warning}</Warning>}
    </FormSheet>
  )
}

/**
 * Both inputs write into the form's shared fields, so a changed percentage reaches the figures
 * below through the form, with no state of its own here.
 */
function Percents({ form: { fields, type } }: { form: AreaClaimForm }) {
  return (
    <View style={styles.pair}>
      <View style={styles.half}>
        <Field label="النسبة المحجوزة %">
          <PercentInput value={fields.retention} onChange={(retention) => type({ retention })} />
        </Field>
      </View>
      <View style={styles.half}>
        <Field label="الاسترداد %">
          <PercentInput value={fields.recovery} onChange={(recovery) => type({ recovery })} />
        </Field>
      </View>
    </View>
  )
}

function Figures({ form, area }: { form: AreaClaimForm; area: AreaFigures }) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const { claimed, gross, preview } = form
  // Without a preview nothing is held back, and the whole gross is due now. Lines of 0 are
  // filtered out: a gross of 10000 with 500 retained and nothing recovered shows 10000 and -500
  // only. The deductions arrive as positive amounts and are negated just for the sum.
  const { retention = 0, recovery = 0, dueNow = gross, cap } = preview ?? {}
  return (
    <Card style={styles.figures}>
      <Sum
        lines={[
          { label: `${formatArea(claimed)} × ${formatMoney(area.rate, decimals)}`, amount: gross },
          { label: 'يخصم: مبلغ محجوز حتى التسليم', amount: -retention },
          { label: 'يخصم: استرداد الدفعة المقدمة', amount: -recovery },
        ].filter(({ amount }) => amount !== 0)}
        result={{ label: 'المستحق الآن', amount: dueNow, tone: c.debt }}
      />
      {cap && <Hint tone={c.warn}>{RECOVERY_CAP_TEXT[cap]}</Hint>}
      <Muted
        size={12.5}
      >{`المنجز بعده ${formatArea(area.done + claimed)} من ${formatArea(area.total)}`}</Muted>
    </Card>
  )
}

/**
 * The status role lets a screen reader announce the text when it appears while the user is typing.
 */
function Warning({ children }: { children: string }) {
  const { c } = useTheme()
  return (
    <View role="status" style={[styles.warning, { backgroundColor: c.warnSoft }]}>
      <Text bold size={13} tone={c.warn}>
        {children}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
  figures: { gap: 8 },
  warning: { paddingHorizontal: 12, paddingVertical: 10, borderRadius: 10 },
})
