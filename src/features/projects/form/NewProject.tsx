/** Opens a project for a customer, or changes the file of one. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { CONTRACT_MODES } from '@/core/projects/contract/areaContract'
import { PROJECT_STATUS, type Project } from '@/core/projects/project'
import type { RecordId } from '@/core/records/record'
import { formatMoneyWithSymbol } from '@/core/values/money'
import { FundTermsFields } from '@/features/projects/fund/terms/FundTermsFields'
import { CustomerPicker } from '@/features/sales/editor/CustomerPicker'
import { useRecord } from '@/store/state/snapshot'
import { useBearersLocked } from '@/store/views/funds'
import { useContract } from '@/store/views/projects'
import { useHasModule, useSetting, useSettingsLoaded, useWords } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { FormBar } from '@/ui/forms/FormBar'
import { Input, NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { useArrivalFocus } from '@/ui/keyboard/useArrivalFocus'
import { Card } from '@/ui/page/Card'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { ChoiceField } from '@/ui/pickers/ChoiceField'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { type ProjectCustomer, type ProjectEditing, useProjectForm } from './useProjectForm'

type NewProjectProps = {
  customerId?: RecordId
  /** The project to change. */
  edited?: RecordId
}

/**
 * Settles what the form may start from before it is mounted. For the records, undefined means
 * still loading and any other empty value means not there, so the order of the checks matters:
 * loading first, then a missing project, then a missing customer, then whether projects may be
 * opened without a customer.
 */
export function NewProject({ customerId, edited }: NewProjectProps) {
  const words = useWords()
  const isLoaded = useSettingsLoaded()
  const hasProjects = useHasModule('projects')
  const customer = useRecord('customers', customerId)
  const project = useRecord('projects', edited)
  const contract = useContract(edited)
  // An id that was not given is not waited for. The contract is not handed on, but waiting for it
  // keeps the form from starting before the terms of an edited project are there.
  const isLoading =
    !isLoaded ||
    (customerId && customer === undefined) ||
    (edited && (project === undefined || contract === undefined))
  if (isLoading) return <StatePage title={words.projectNew} />

  if (edited && !project) {
    const gone = { title: `هذا ${words.projectThe} غير موجود`, body: 'ربما حُذف من جهاز آخر.' }
    return <StatePage title={words.projectThe} empty={gone} />
  }
  // `projectThe` already carries the Arabic article, while `customer` does not and gets it here.
  const fromHisAccount = `${words.projectThe} يُفتح من حساب ال${words.customer}`
  if (customerId && !customer) {
    const gone = { title: `هذا ال${words.customer} غير موجود`, body: `${fromHisAccount}.` }
    return <StatePage title={words.projectNew} empty={gone} />
  }
  // Without the projects module the way in is a customer's account, so the page tells the user
  // where to begin instead of showing a form.
  if (!customer && !hasProjects) {
    const body = `افتح حساب ال${words.customer} ثم «${words.projectNew}».`
    return <StatePage title={words.projectNew} empty={{ title: fromHisAccount, body }} />
  }
  // A customer from the address wins. Otherwise the form starts from the customer kept on the
  // project, and for a new project from no id and an empty name; in both of these cases the form
  // shows its own customer field.
  return (
    <Gated can="sell" title={words.projectNew}>
      <ProjectForm
        project={project ?? undefined}
        customer={customer ?? { id: project?.customerId, name: project?.customerName ?? '' }}
        isCustomerGiven={Boolean(customer)}
      />
    </Gated>
  )
}

/**
 * `project` is undefined for a new one, and that alone decides the titles, the button's word and
 * the focus.
 */
type ProjectFormProps = {
  project: Project | undefined
  customer: ProjectCustomer
  isCustomerGiven: boolean
}

function ProjectForm({ project, customer: { id, name }, isCustomerGiven }: ProjectFormProps) {
  const words = useWords()
  // The hook holds the typed form, and the field groups below receive its whole result, so they
  // share one `form` and one `change`. Only the id and name of the customer go in, even when a
  // full record was passed.
  const editing = useProjectForm(project, { id, name })
  const { form, change, isFull, isBusy, error, save } = editing
  const mayFocus = useArrivalFocus()
  // The title with the word for a file is used only when the business calls its work by this very
  // word; any other word gets a general title built from it.
  const file = words.project === 'مشروع' ? 'ملف المشروع' : `بيانات ${words.projectThe}`

  // A name of spaces alone trims to nothing and keeps the button disabled.
  const bar = (
    <FormBar>
      <RefusalNote text={error} />
      <Button busy={isBusy} disabled={!form.name.trim()} onPress={save}>
        {project ? 'حفظ' : `أنشئ ${words.projectThe}`}
      </Button>
    </FormBar>
  )
  // When `isFull` is false the card is down to an explanation, the name and, if none was given,
  // the customer. The contract fields come only with the full form. The name takes the focus for a
  // new project, not when an existing one is changed.
  return (
    <Screen>
      <PageHeader
        title={project ? file : words.projectNew}
        subtitle={isCustomerGiven ? name : undefined}
        back
      />
      <FormScroll footer={bar} contentContainerStyle={styles.page}>
        <Card style={styles.card}>
          {!isFull && (
            <Muted>
              {`سمِّ ما تعمل عليه (موقع بناء، فرع، أو طلب كبير) لتفصل فواتيره عن بقية حساب ال${words.customer}.`}
            </Muted>
          )}
          <Field label={`اسم ${words.projectThe}`}>
            <Input
              autoFocus={!project && mayFocus}
              placeholder="مثال: فيلا الأندلس"
              maxLength={120}
              value={form.name}
              onChangeText={(text) => change({ name: text })}
            />
          </Field>
          {!isCustomerGiven && <ClientField {...editing} />}
          {isFull && <ContractFields {...editing} />}
        </Card>
      </FormScroll>
    </Screen>
  )
}

/**
 * The picker is mounted only while choosing, so each opening starts its search from the name
 * chosen last.
 */
function ClientField({ form: { customer }, change }: ProjectEditing) {
  const words = useWords()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  const [isChoosing, setChoosing] = useState(false)
  return (
    <>
      <ChoiceField
        label={`ال${words.customer}`}
        hint={`اختر من ${words.customers} أو اكتب اسمًا جديدًا.`}
        value={customer.name}
        placeholder={`اختر ال${words.customer}`}
        reachable
        onOpen={() => setChoosing(true)}
      />
      {isChoosing && (
        <CustomerPicker
          initialQuery={customer.name}
          decimals={decimals}
          symbol={symbol}
          flow={false}
          onPick={(choice) => {
            // Id and name are replaced together. A newly typed name has no customer, so its id
            // becomes undefined and the id of the earlier choice does not stay behind under the
            // new name.
            change({ customer: { id: choice.customer?.id, name: choice.name } })
            setChoosing(false)
          }}
          onClose={() => setChoosing(false)}
        />
      )}
    </>
  )
}

/**
 * The fields that describe the agreement. The mode decides how the value comes in: by area it
 * follows from size and rate, otherwise it is typed. The terms of the fund appear only when the
 * form asks for them.
 */
function ContractFields(editing: ProjectEditing) {
  const { id, form, change, asksForTerms } = editing
  // `id` is the project's, as the lock is looked up for the project and not taken from the draft.
  const bearersLocked = useBearersLocked(id)
  return (
    <>
      <Field label="الموقع" hint="اختياري">
        <Input
          placeholder="مثال: الهضبة، طرابلس"
          value={form.site}
          onChangeText={(site) => change({ site })}
        />
      </Field>
      <Picker
        label="طريقة التعاقد"
        hint={CONTRACT_MODES.find(({ value }) => value === form.mode)?.hint}
        value={form.mode}
        options={CONTRACT_MODES.map(({ value, label, hint }) => ({ value, label, detail: hint }))}
        onChange={(mode) => change({ mode })}
      />
      {form.mode === 'area' ? <AreaFields {...editing} /> : <ValueField {...editing} />}
      {asksForTerms && (
        <FundTermsFields
          draft={form.terms}
          onChange={(terms) => change({ terms })}
          bearersLocked={bearersLocked}
        />
      )}
      <View style={styles.pair}>
        <View style={styles.half}>
          <DayField
            label="تاريخ البدء"
            placeholder="بدون"
            future
            value={form.startOn}
            onChange={(startOn) => change({ startOn })}
          />
        </View>
        <View style={styles.half}>
          <DayField
            label="موعد التسليم المتوقع"
            placeholder="بدون"
            future
            value={form.endOn}
            onChange={(endOn) => change({ endOn })}
          />
        </View>
      </View>
      <Field label="الحالة">
        <Segmented options={PROJECT_STATUS} value={form.status} onChange={(status) => change({ status })} />
      </Field>
      <Field label="ملاحظات" hint="اختيارية">
        <Input
          multiline
          placeholder="ما اتُّفق عليه، رقم العقد…"
          value={form.notes}
          onChangeText={(notes) => change({ notes })}
        />
      </Field>
    </>
  )
}

const CONTRACT_VALUE = {
  label: 'قيمة العقد',
  hint: 'اختيارية. منها تُحسب الدفعات بالنسبة، وما بقي للفوترة.',
}

const ESTIMATED_COST = {
  label: 'التكلفة التقديرية',
  hint: 'اختيارية. للمقارنة بما صُرف، ومنها يُقسم جزء الأتعاب الثابتة على الكشوف.',
}

/**
 * One typed figure under three names. All of them write to `form.value`, so the label tells the
 * user what the number will mean while the field stays the same.
 */
function ValueField({ form, change, asksForTerms }: ProjectEditing) {
  const words = useWords()
  // Built here and not beside the two constants because the hint uses the words of the business.
  const agreedPrice = {
    label: 'السعر المتفق عليه',
    hint: `ما يدفعه ال${words.customer} في ${words.projectThe} كله. العهدة دفعات منه، والربح ما يبقى بعد المصروفات.`,
  }
  // The agreed price is tested first, so it wins even when the mode is `client`. With `client` and
  // another way of earning the figure is an estimated cost; in the remaining cases it is the
  // contract's value.
  const value =
    asksForTerms && form.terms.earn === 'price'
      ? agreedPrice
      : form.mode === 'client'
        ? ESTIMATED_COST
        : CONTRACT_VALUE
  // Inside the handler `value` is the typed text and hides the label object of the same name.
  return (
    <Field label={value.label} hint={value.hint}>
      <NumericInput placeholder="0" value={form.value} onChangeText={(value) => change({ value })} />
    </Field>
  )
}

/**
 * Area and rate are typed, but the contract's value is only shown, taken from the form's `value`
 * and not from `form.value`. By the hint, 200 square metres at 1,500 come to 300,000.
 */
function AreaFields({ form, change, value }: ProjectEditing) {
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  return (
    <>
      <View style={styles.pair}>
        <View style={styles.half}>
          <Field label="المساحة بالمتر المربع" hint="المتعاقد عليها">
            <NumericInput placeholder="0" value={form.area} onChangeText={(area) => change({ area })} />
          </Field>
        </View>
        <View style={styles.half}>
          <Field label="سعر المتر المربع">
            <NumericInput placeholder="0" value={form.rate} onChangeText={(rate) => change({ rate })} />
          </Field>
        </View>
      </View>
      <Field label="قيمة العقد" hint="المساحة × سعر المتر">
        <Text bold>{formatMoneyWithSymbol(value, decimals, symbol)}</Text>
      </Field>
    </>
  )
}

/**
 * `half` gives the two fields of a `pair` equal widths whatever their content.
 */
const styles = StyleSheet.create({
  page: { padding: 16, paddingTop: 4 },
  card: { gap: 14 },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
})
