/*
 * Edits the percentage by which a price list goes below the sale price. RuleSheet is the frame,
 * while RuleForm keeps the typed text, parses it on saving and hands it to savePriceList. The
 * sheet closes itself only after the save has gone through.
 */
import { useState } from 'react'

import { savePriceList } from '@/books/wholesale/prices'
import type { PriceList } from '@/core/catalogue/priceLists'
import { parsePercent, percentText } from '@/core/projects/percents'
import { PercentInput } from '@/features/projects/PercentInput'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'

type RuleSheetProps = { visible: boolean; list: PriceList; onClose: () => void }

/** The percent off the sale price for whatever the list does not price. */
export function RuleSheet({ visible, list, onClose }: RuleSheetProps) {
  return (
    <ExpenseSheet
      visible={visible}
      title="أقل من سعر البيع بـ %"
      description="الصنف الذي لا تكتب له سعرًا في هذه القائمة يُحسب من سعر البيع ناقص هذه النسبة."
      onClose={onClose}
    >
      <RuleForm list={list} onClose={onClose} />
    </ExpenseSheet>
  )
}

function RuleForm({ list: { id, name, pctOff }, onClose }: Omit<RuleSheetProps, 'visible'>) {
  // Read from the list once, on mount, so a later change of the list does not overwrite what is
  // being typed.
  const [percent, setPercent] = useState(percentText(pctOff))
  const { isBusy, error, submit } = useSubmit()
  const save = () =>
    submit(async () => {
      // The name goes along unchanged beside the new percent, and kind is sent as 'group' whatever
      // the list holds.
      await savePriceList({ id, name, kind: 'group', pctOff: parsePercent(percent) })
      // Skipped when the save rejects, so the form stays open with the typed percent and the
      // refusal under it.
      onClose()
    })
  return (
    <>
      <Field hint="اتركها فارغة ليبقى سعر البيع للأصناف التي لا سعر لها في القائمة.">
        <PercentInput autoFocus aria-label="النسبة" placeholder="0" value={percent} onChange={setPercent} />
      </Field>
      <RefusalNote text={error} />
      <Button busy={isBusy} onPress={save}>
        حفظ
      </Button>
    </>
  )
}
