/** Writes the diary of a day. */
import { StyleSheet, View } from 'react-native'

import type { Project } from '@/core/projects/project'
import { SITE_WEATHER, siteDiaryId } from '@/core/projects/site/siteDiary'
import { docRef } from '@/core/records/attachment'
import type { IsoDay } from '@/core/values/days'
import { Attachments } from '@/features/attachments/Attachments'
import { useCurrentDay } from '@/store/views/currentDay'
import { IconButton } from '@/ui/controls/IconButton'
import { Field } from '@/ui/forms/Field'
import { figureFieldStyle, Input, NumericInput } from '@/ui/forms/Input'
import { TextLink } from '@/ui/forms/TextLink'
import { LineIcon } from '@/ui/icons/LineIcon'
import { askToDiscard } from '@/ui/page/useLeaveQuestion'
import { DayStrip } from '@/ui/pickers/DayStrip'
import { Picker } from '@/ui/pickers/Picker'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { blankMaterial, type MaterialDraft, useDiaryForm } from './useDiaryForm'

/**
 * The parent mounts the editor for as long as it is open, so `onClose` must unmount it.
 */
type DiaryEditorProps = {
  project: Project
  /** The day that it opens on. */
  day: IsoDay
  onClose: () => void
}

/**
 * No text is held here. Each control shows `form.fields`, the day as it was opened with the typed
 * changes laid over it, and hands its own change to `type`. The hook gets `onClose` to call once
 * the entry is stored; a save that throws does not get that far, so the sheet stays with what was
 * typed.
 */
export function DiaryEditor({ project, day, onClose }: DiaryEditorProps) {
  const today = useCurrentDay()
  // `day` only sets where the form starts. After that the strip moves it through `turnTo`, which
  // reads the other day from the store and drops what was typed, hence the question first when
  // `isTyped` is true.
  const form = useDiaryForm(project.id, day, onClose)
  const { date, fields, type, isTyped, turnTo, save } = form
  // A stored word outside the offered list is added at its end, so that the picker has an option
  // for the current value. An empty weather adds nothing, as the blank option stands for it.
  const weather =
    fields.weather && !SITE_WEATHER.includes(fields.weather)
      ? [...SITE_WEATHER, fields.weather]
      : SITE_WEATHER

  // The attachments are keyed by the day, so turning the strip mounts them anew for that day's
  // record.
  return (
    <FormSheet
      title="يومية الموقع"
      action="احفظ اليومية"
      saving={form}
      subtitle={project.name}
      isTyped={isTyped}
      onSave={save}
      onClose={onClose}
    >
      <DayStrip
        day={date}
        today={today}
        onChange={(next) => (isTyped ? askToDiscard(() => turnTo(next)) : turnTo(next))}
      />
      <Field label="عدد العمال في الموقع">
        <Input
          keyboardType="number-pad"
          selectTextOnFocus
          placeholder="0"
          style={figureFieldStyle}
          value={fields.workers}
          onChangeText={(workers) => type({ workers })}
        />
      </Field>
      <Field label="الأعمال المنجزة اليوم">
        <Input
          multiline
          placeholder="مثال: صب سقف الدور الأول"
          value={fields.workDone}
          onChangeText={(workDone) => type({ workDone })}
        />
      </Field>
      <Materials rows={fields.materials} onChange={(materials) => type({ materials })} />
      <Picker
        label="الطقس"
        flow={false}
        value={fields.weather}
        options={[{ value: '', label: 'بدون' }, ...weather.map((word) => ({ value: word, label: word }))]}
        onChange={(word) => type({ weather: word })}
      />
      <Field label="ملاحظات ومعوقات">
        <Input
          multiline
          placeholder="ما أخّر العمل، وما يحتاجه الموقع"
          value={fields.notes}
          onChangeText={(notes) => type({ notes })}
        />
      </Field>
      <Attachments key={date} variant="inline" recordRef={docRef('diary', siteDiaryId(date, project.id))} />
    </FormSheet>
  )
}

/**
 * `onChange` takes the whole list, not one row. It lands in the typed fields as one value, so on
 * saving it replaces the stored materials instead of being merged with them.
 */
type MaterialsProps = {
  rows: readonly MaterialDraft[]
  onChange: (rows: readonly MaterialDraft[]) => void
}

function Materials({ rows, onChange }: MaterialsProps) {
  const { c } = useTheme()
  // The row is found by identity, so `changed` must be an object from the current `rows`. Typing
  // in the second of three rows copies that one and passes the first and third on as they are.
  const change = (changed: MaterialDraft, fields: Partial<MaterialDraft>) =>
    onChange(rows.map((row) => (row === changed ? { ...row, ...fields } : row)))
  // The quantity stays text while it is typed and is parsed only on saving.
  return (
    <Field label="المواد المستخدمة">
      {rows.map((row) => (
        <View key={row.key} style={styles.material}>
          <Input
            aria-label="المادة"
            placeholder="المادة"
            style={styles.name}
            value={row.name}
            onChangeText={(name) => change(row, { name })}
          />
          <NumericInput
            aria-label="الكمية"
            placeholder="الكمية"
            style={styles.figure}
            value={row.qty}
            onChangeText={(qty) => change(row, { qty })}
          />
          <Input
            aria-label="الوحدة"
            placeholder="الوحدة"
            style={styles.figure}
            value={row.unit}
            onChangeText={(unit) => change(row, { unit })}
          />
          <IconButton label="احذف المادة" onPress={() => onChange(rows.filter((other) => other !== row))}>
            <LineIcon name="close" size={18} color={c.muted} />
          </IconButton>
        </View>
      ))}
      <TextLink label="أضف مادة" onPress={() => onChange([...rows, blankMaterial()])} />
    </Field>
  )
}

const styles = StyleSheet.create({
  material: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  name: { flex: 2 },
  figure: { flex: 1 },
})
