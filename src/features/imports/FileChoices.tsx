/** What the user decides of a file: its sheet, what its columns hold, and what becomes of records that are there already. */

import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { type ColumnMapping, type ImportKind, kindFields } from '@/core/imports/kinds'
import { isolate } from '@/core/values/arabicText'
import { columnLetter } from '@/core/values/columnLetter'
import { Segmented, type SegmentedProps } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { Picker } from '@/ui/pickers/Picker'
import { Group } from '@/ui/settings/Group'
import { Row, Stacked, Toggle } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import { asksAbout, takenFor } from './plannedFile'
import type { ChosenFile, ImportState } from './useImport'

/**
 * Offered when the kind is products, customers or suppliers. The chosen value leaves as
 * onExisting, so a renamed value here has to be renamed wherever that choice is read.
 */
const EXISTING = [
  { value: 'update', label: 'حدّثه من الملف' },
  { value: 'skip', label: 'اتركه كما هو' },
] as const

const HOLDERS = [
  { value: 'customer', label: 'زبائن' },
  { value: 'supplier', label: 'موردين' },
] as const

/**
 * Serves two questions, one on a shared phone and one on a shared name. Their answers are kept
 * apart, as onSamePhone and onSameName, so a namesake can be another person while a phone still
 * means the same one.
 */
const SAME_PERSON = [
  { value: 'another', label: 'شخص آخر' },
  { value: 'same', label: 'هو نفسه' },
] as const

/**
 * Says how a balance in the file stands to the entries already in the books: as what he owes
 * today, or as an older sum that comes on top of them.
 */
const BALANCES = [
  { value: 'today', label: 'رصيده اليوم' },
  { value: 'before', label: 'رصيد قديم يُضاف' },
] as const

/**
 * Here 'before' means that the stock on hand is kept, whereas in BALANCES it means that the sum is
 * added. The two lists share values but not their effect.
 */
const QUANTITIES = [
  { value: 'before', label: 'من قبل: أبقِ ما عندي' },
  { value: 'today', label: 'اليوم: اكتبها' },
] as const

const COSTS = [
  { value: 'bills', label: 'تبقى من فواتيرك' },
  { value: 'list', label: 'تُكتب من الملف' },
] as const

/**
 * The answers live in state, and each question passes change just the field it asks about.
 * Questions that depend on the records show up once there is a plan and asksAbout finds lines in
 * it that raise them, so a new plan can add or remove them.
 */
export function FileChoices({ state, file }: { state: ImportState; file: ChosenFile }) {
  const { kind, choices, plan, isReading, change } = state
  // Holds what the user last asked for, not what is seen: the columns also show while it is false
  // if there is no plan and nothing is being read. The row therefore toggles from showsColumns
  // rather than from this value.
  const [isOpen, setOpen] = useState(false)
  // Without a plan, the columns are what keeps the file from being one.
  const showsColumns = isOpen || (!plan && !isReading)
  // Compared by identity, so the sheet must be one of the very objects in file.sheets. When it is
  // not, the columns stay hidden and the sheet picker appears even if the file has a single sheet.
  const isChosen = file.sheets.includes(file.sheet)
  const labels = new Map(Object.entries(kindFields(kind)))
  // Follows the order of the entries in the map, which need not be that of the columns: fedBy puts
  // a column that was just matched at the end.
  const fed = [...file.mapping.values()].map((field) => labels.get(field)).join('، ')
  // The place of a heading is its key in the mapping. With the headings name, blank and note, and
  // column 0 alone mapped, just note is listed: the first is fed and the blank one has nothing to
  // show. A sheet without rows gives an empty list.
  const passedOver = (file.sheet.rows[0] ?? []).filter((heading, at) => heading && !file.mapping.has(at))
  // The second entry is false when no heading is passed over, and is filtered out before joining
  // so that no stray full stop follows the first.
  const hint = [fed || 'لم يُعرف أي عمود', passedOver.length > 0 && `لا يُستورد: ${passedOver.join('، ')}`]
  return (
    <Group>
      {isChosen && (
        <Row
          label="الأعمدة"
          hint={hint.filter(Boolean).join('. ')}
          expanded={showsColumns}
          onPress={() => setOpen(!showsColumns)}
        />
      )}
      {isChosen && showsColumns && (
        <Columns
          file={file}
          kind={kind}
          onChange={(mapping) => {
            // The first column that is matched may make a plan of the file, while others still wait for theirs.
            setOpen(true)
            state.changeMapping(mapping)
          }}
        />
      )}
      {(file.sheets.length > 1 || !isChosen) && <SheetPicker state={state} file={file} />}
      {kind === 'openings' && (
        <Question
          label="لمن هذه الأرصدة؟"
          options={HOLDERS}
          value={choices.party}
          onChange={(party) => change({ party })}
        />
      )}
      {(kind === 'products' || kind === 'customers' || kind === 'suppliers') && (
        <Question
          label="ما كان في دفاترك من قبل"
          options={EXISTING}
          value={choices.onExisting}
          onChange={(onExisting) => change({ onExisting })}
        />
      )}
      {plan && asksAbout(plan, 'phoneHolderId') && (
        <Question
          label="من هاتفه عندك باسم آخر"
          options={SAME_PERSON}
          value={choices.onSamePhone ?? takenFor(plan, 'phoneHolderId')}
          onChange={(onSamePhone) => change({ onSamePhone })}
        />
      )}
      {plan && asksAbout(plan, 'namesakeId') && (
        <Question
          label="من اسمه عندك بهاتف آخر"
          options={SAME_PERSON}
          value={choices.onSameName ?? takenFor(plan, 'namesakeId')}
          onChange={(onSameName) => change({ onSameName })}
        />
      )}
      {plan && asksAbout(plan, 'isDisputed') && (
        <Question
          label="رصيد من له حركات عندك"
          options={BALANCES}
          value={choices.balancesOf}
          onChange={(balancesOf) => change({ balancesOf })}
        />
      )}
      {plan && asksAbout(plan, 'hasOtherStock') && (
        <Question
          label="متى عُدّت كميات هذا الملف؟"
          options={QUANTITIES}
          value={choices.quantitiesOf}
          onChange={(quantitiesOf) => change({ quantitiesOf })}
        />
      )}
      {plan && asksAbout(plan, 'hasOtherCost') && (
        <Question
          label="تكلفة ما اشتريته بفواتير"
          options={COSTS}
          value={choices.costsOf}
          onChange={(costsOf) => change({ costsOf })}
        />
      )}
      {kind === 'invoices' && (
        <Toggle
          divided
          label="اخصم الكميات من المخزون"
          hint="اتركه مطفأً إن كانت كميات أصنافك اليوم مضبوطة."
          value={state.adjustStock}
          onChange={state.setAdjustStock}
        />
      )}
    </Group>
  )
}

/**
 * The type parameter ties the options to the value and to onChange, so an answer from another list
 * does not compile. The label is taken out and the rest goes to Segmented as it came.
 */
function Question<Answer>({ label, ...answers }: SegmentedProps<Answer> & { label: string }) {
  return (
    <Stacked divided label={label}>
      <Segmented {...answers} />
    </Stacked>
  )
}

/**
 * Sheets are told apart by their place, written as text for the picker, so two that carry the same
 * name remain separate options.
 */
function SheetPicker({ state, file }: { state: ImportState; file: ChosenFile }) {
  const options = file.sheets.map(({ name }, at) => ({ value: String(at), label: name }))
  // For a sheet outside the list indexOf gives -1, and no option has the value "-1", so none of
  // them counts as chosen until the user picks one.
  return (
    <Stacked divided label="الورقة">
      <Picker
        flow={false}
        title="الورقة"
        value={String(file.sheets.indexOf(file.sheet))}
        options={options}
        onChange={(at) => {
          // Turns the text back into a place: "1" gives the second sheet. The check after it
          // covers a place that holds none, and void marks that the promise is not awaited here.
          const sheet = file.sheets[Number(at)]
          if (sheet) void state.changeSheet(sheet)
        }}
      />
    </Stacked>
  )
}

/** The value of a column that is passed over. */
const NOTHING = ''

/**
 * onChange receives the complete new mapping, not the one column that changed.
 */
type ColumnsProps = { file: ChosenFile; kind: ImportKind; onChange: (mapping: ColumnMapping) => void }

function Columns({ file, kind, onChange }: ColumnsProps) {
  // The first row gives the headings and the second an example for each. Both default to empty, so
  // an empty sheet draws no fields, and a second row shorter than the headings leaves the later
  // columns without an example.
  const [header = [], first = []] = file.sheet.rows
  const fields = Object.entries(kindFields(kind)).map(([value, label]) => ({ value, label }))
  const options = [{ value: NOTHING, label: 'لا يُستورد' }, ...fields]
  return (
    <View style={styles.columns}>
      <Muted size={12.5}>اختر لكل عمود في ملفك ما يحمله. ما لا تختاره لا يُستورد.</Muted>
      {header.map((heading, column) => (
        <Field
          // biome-ignore lint/suspicious/noArrayIndexKey: a column is its place
          key={column}
          label={`${columnLetter(column)} · ${heading || 'بلا عنوان'}`}
          hint={first[column] ? `مثل: ${isolate(first[column])}` : undefined}
        >
          <Picker
            flow={false}
            title={heading || columnLetter(column)}
            value={file.mapping.get(column) ?? NOTHING}
            options={options}
            onChange={(field) => onChange(fedBy(file.mapping, column, field))}
          />
        </Field>
      ))}
    </View>
  )
}

/** A field is fed by one column: choosing it here takes it from where it was. */
function fedBy(mapping: ColumnMapping, column: number, field: string): ColumnMapping {
  // Drops both the old entry of this column and whichever column had the field. From 0 to name and
  // 1 to phone, choosing phone for column 2 leaves 0 to name and then adds 2 to phone.
  const others = [...mapping].filter(([at, fed]) => at !== column && fed !== field)
  // Choosing NOTHING just leaves the column out. The result is a new map in either case, and the
  // one in the file is not altered.
  return new Map(field === NOTHING ? others : [...others, [column, field]])
}

const styles = StyleSheet.create({ columns: { gap: 14, paddingHorizontal: 14, paddingBottom: 14 } })
