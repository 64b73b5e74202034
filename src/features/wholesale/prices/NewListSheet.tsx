/*
 * Asks for the name and the optional percentage of a new group list, saves it and hands the id of
 * the saved list to the caller. The sheet only frames the form, which holds the typed text, so
 * closing and moving on are left to onMade and onClose. A list made here starts without any
 * product prices; those are entered on its own page.
 */
import { useState } from 'react'

import { savePriceList } from '@/books/wholesale/prices'
import { PRICE_LIST_NAME_MAX } from '@/core/catalogue/priceLists'
import { parsePercent } from '@/core/projects/percents'
import { newId, type RecordId } from '@/core/records/record'
import { PercentInput } from '@/features/projects/PercentInput'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'

type NewListSheetProps = { visible: boolean; onMade: (id: RecordId) => void; onClose: () => void }

export function NewListSheet({ visible, onMade, onClose }: NewListSheetProps) {
  return (
    <ExpenseSheet
      visible={visible}
      title="قائمة جديدة"
      description="اسم القائمة هو اسم فئة الزبائن الذين يشترون بأسعارها."
      onClose={onClose}
    >
      <NewListForm onMade={onMade} />
    </ExpenseSheet>
  )
}

/** Drawn afresh at each opening, and so always empty at first. */
function NewListForm({ onMade }: Pick<NewListSheetProps, 'onMade'>) {
  // Made once for each opening and kept while the form stands. A second try after a failed save
  // therefore sends the same id again and not that of another list.
  const [id] = useState(newId)
  const [name, setName] = useState('')
  const [percent, setPercent] = useState('')
  const { isBusy, error, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر إنشاء القائمة. حاول مجددًا.'),
  )
  // onMade waits for the save to resolve. When the save fails it is not called, and the form stays
  // with its text and shows the reason above the button.
  const save = () =>
    submit(async () =>
      onMade(await savePriceList({ name, kind: 'group', pctOff: parsePercent(percent) }, id)),
    )
  return (
    <>
      <Field label="اسم القائمة">
        <Input
          autoFocus
          placeholder="مثل: جملة"
          maxLength={PRICE_LIST_NAME_MAX}
          value={name}
          onChangeText={setName}
        />
      </Field>
      <Field
        label="أقل من سعر البيع بـ %"
        hint="اختياري. الصنف الذي لا تكتب له سعرًا في القائمة يُحسب من سعر البيع ناقص هذه النسبة."
      >
        <PercentInput value={percent} onChange={setPercent} />
      </Field>
      <RefusalNote text={error} />
      <Button busy={isBusy} disabled={!name.trim()} onPress={save}>
        أنشئ القائمة
      </Button>
    </>
  )
}
