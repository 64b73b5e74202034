/** The holder of a custody writes down what he has spent from it, and photographs the receipt. */
import { StyleSheet, View } from 'react-native'

import type { Project } from '@/core/projects/project'
import type { StaffCustody } from '@/core/projects/site/custody'
import { custodySpendWarning } from '@/core/projects/site/custodyChecks'
import { docRef } from '@/core/records/attachment'
import type { RecordId } from '@/core/records/record'
import { Attachments } from '@/features/attachments/Attachments'
import { useCurrentDay } from '@/store/views/currentDay'
import { useExpenseCategories } from '@/store/views/lists'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { useCustodyFigures } from '@/store/views/sites'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { DoneCard } from '@/ui/notices/DoneCard'
import { Card } from '@/ui/page/Card'
import { DayStrip } from '@/ui/pickers/DayStrip'
import { Picker } from '@/ui/pickers/Picker'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { Amount } from '@/ui/text/Amount'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type SavedSpend, useSpendForm } from './useSpendForm'

type SpendSheetProps = {
  /** An open one. */
  custody: StaffCustody
  /** Those that it may be spent on. */
  projects: readonly Project[]
  /**
   * Chosen from the start when given; otherwise the form asks for it.
   */
  projectId?: RecordId
  /** For the office, which also buys for itself. */
  mayBeOnNone?: boolean
  onClose: () => void
}

/**
 * Has two faces: the form, and after a save the receipt for what was saved, with the sheet still
 * open so that a photograph can be added. The form's state lives here because the footer needs its
 * save and error while the body needs its fields.
 */
export function SpendSheet({ custody, projects, projectId, mayBeOnNone, onClose }: SpendSheetProps) {
  const state = useSpendForm(custody, projects, { projectId, mayBeOnNone })
  const { saved, isTyped, startAnother, isBusy, error, save } = state
  return (
    <EditSheet
      title="صرف من العهدة"
      busy={isBusy}
      isTyped={isTyped}
      onClose={onClose}
      footer={
        saved ? (
          <View style={styles.buttons}>
            <Button onPress={onClose} style={styles.main}>
              تم
            </Button>
            <Button variant="secondary" onPress={startAnother}>
              صرف آخر
            </Button>
          </View>
        ) : (
          <>
            <RefusalNote text={error} />
            <Button busy={isBusy} onPress={save}>
              سجّل الصرف
            </Button>
          </>
        )
      }
    >
      {saved ? <Saved {...saved} /> : <Fields {...{ custody, projects, mayBeOnNone, state }} />}
    </EditSheet>
  )
}

/**
 * Taken from the hook's own return type, so the two can't drift apart.
 */
type FieldsProps = Pick<SpendSheetProps, 'custody' | 'projects' | 'mayBeOnNone'> & {
  state: ReturnType<typeof useSpendForm>
}

/**
 * Shows and changes the form but doesn't save it. Each change passes just the field that was
 * touched.
 */
function Fields({ custody, projects, mayBeOnNone, state: { form, change, amount } }: FieldsProps) {
  const { c } = useTheme()
  const written = useMoneyText()
  const decimals = useSetting('decimals')
  const today = useCurrentDay()
  // Undefined until the figures are reckoned. Meanwhile the line at the top names the holder
  // without a remainder, and there is no warning.
  const balance = useCustodyFigures(custody)?.balance
  // Advice, not a refusal: with 70 left, an amount of 90 warns that it is 20 over, and the button
  // stays as it was. The company then owes the holder the difference.
  const warning = balance === undefined ? null : custodySpendWarning(balance, amount, decimals)
  // Drops a missing title, so that no separator is left hanging after the name.
  const holder = [custody.holderName, custody.title].filter(Boolean).join(' · ')
  // An overdrawn custody has nothing left, so a balance of −20 is written as 0 here.
  const left = written(Math.max(0, balance ?? 0))
  // Until the categories load, the picker offers just the choice of none.
  const categories = useExpenseCategories() ?? []
  // The project picker is left out when there is nothing to choose. With a project set and none
  // not allowed, the bar is 1: a single project hides it and two show it. Where no project is set
  // yet, or the spend may be on none, the bar is 0, and a single project is enough to show it.
  return (
    <>
      <Muted>{balance === undefined ? `من ${holder}` : `من ${holder}، والباقي فيها ${left}`}</Muted>
      {projects.length > (form.projectId && !mayBeOnNone ? 1 : 0) && (
        <Picker
          label="المشروع"
          title="على أي مشروع؟"
          value={form.projectId}
          options={[
            ...(mayBeOnNone ? [{ value: '', label: 'بدون مشروع' }] : []),
            ...projects.map(({ id, name, site }) => ({ value: id, label: name, detail: site })),
          ]}
          onChange={(projectId) => change({ projectId })}
        />
      )}
      <Field label="المبلغ">
        <NumericInput placeholder="0" value={form.amount} onChangeText={(text) => change({ amount: text })} />
      </Field>
      {warning && (
        <View role="status" style={[styles.warning, { backgroundColor: c.warnSoft }]}>
          <Text size={13} tone={c.warn}>
            {warning}
          </Text>
        </View>
      )}
      <Picker
        label="البند"
        flow={false}
        value={form.categoryId}
        options={[
          { value: '', label: 'بدون بند' },
          ...categories.map(({ id, name }) => ({ value: id, label: name })),
        ]}
        onChange={(categoryId) => change({ categoryId })}
      />
      <Field label="البيان" hint="على ماذا، ولمن">
        <Input placeholder="مثال: إسمنت 20 كيس" value={form.note} onChangeText={(note) => change({ note })} />
      </Field>
      <Field label="اليوم">
        <DayStrip day={form.date} today={today} onChange={(date) => change({ date })} />
      </Field>
    </>
  )
}

/**
 * Comes after the save because the attachments hang on the expense's id. A spend on no project
 * gets the general title.
 */
function Saved({ id, amount, project }: SavedSpend) {
  return (
    <>
      <DoneCard
        title={project ? `سُجّل على ${project.name}` : 'سُجّل الصرف'}
        trailing={<Amount value={amount} size={18} />}
      >
        <Muted>صوّر الإيصال الآن ليبقى مع المصروف. بدون شبكة يُحفظ على الهاتف ويُرفع حين تعود.</Muted>
      </DoneCard>
      <Card>
        <Attachments variant="inline" recordRef={docRef('expense', id)} />
      </Card>
    </>
  )
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', gap: 10 },
  main: { flex: 1 },
  warning: { paddingHorizontal: 12, paddingVertical: 10, borderRadius: 10 },
})
