/*
 * Records a batch of money received from the client, with the work it is meant for if any is
 * named. useFundMoney holds the typed fields, the id and the state of saving, and this sheet adds
 * the check of the work items. Once the batch is recorded, the form gives way to RecordedMoney,
 * which asks for the receipt.
 */
import { recordFundBatch } from '@/books/projects/fund/batches'
import type { Project } from '@/core/projects/project'
import { docRef } from '@/core/records/attachment'
import { TenderFields } from '@/features/parties/TenderFields'
import { WorkItemsEditor } from '@/features/projects/fund/rounds/WorkItemsEditor'
import { workItemInputs, workItemsDraftProblem } from '@/features/projects/fund/rounds/workItemDrafts'
import { useSetting, useWords } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { DayField } from '@/ui/pickers/DayField'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Muted } from '@/ui/text/Muted'
import { RecordedMoney } from './RecordedMoney'
import { useFundMoney } from './useFundMoney'

const TITLE = 'استلمت عهدة'

/** Takes money that the client hands over for his project. */
export function BatchSheet({ project, onClose }: { project: Project; onClose: () => void }) {
  const { customer } = useWords()
  const decimals = useSetting('decimals')
  // The kind, here 'batch', sets this form apart from the spending and return sheets, which use
  // the same hook.
  const form = useFundMoney('batch', project)
  const { id, money, fields, type, setError, submit } = form
  const { workItems } = fields

  const save = () => {
    // The work is checked before submit is called, so a repeated item name shows as an error and
    // no money is recorded. Unnamed rows are not a problem, as they are dropped.
    const problem = workItemsDraftProblem(workItems, decimals)
    if (problem) return setError(problem)
    return submit(async () => {
      // The batch and its work items go in one call. setDone comes after the await, so the sheet
      // turns to its done state only when the recording has succeeded.
      await recordFundBatch({ ...money, entryId: id, workItems: workItemInputs(workItems, decimals) })
      form.setDone(true)
    })
  }

  // The paper is attached to the client's record, not to the batch, as the advice tells the user.
  if (form.isDone) {
    return (
      <RecordedMoney
        title={TITLE}
        done="سُجّلت العهدة"
        amount={money.amount}
        advice={`أرفق صورة الحوالة أو الإيصال، تُحفظ في ملف ال${customer}.`}
        recordRef={docRef('customer', project.customerId)}
        onClose={onClose}
      />
    )
  }
  // Only an amount of zero or less holds the form back as incomplete. The note and the work items
  // may stay empty.
  return (
    <FormSheet
      title={TITLE}
      action="سجّل العهدة"
      saving={form}
      incomplete={money.amount <= 0}
      isTyped={form.isTyped}
      onSave={save}
      onClose={onClose}
    >
      <Muted>
        {`مال ال${customer} أمانة لديك على المشروع، ولا يُحسب دخلًا. يُخصم منه ما تصرفه، وتحاسبه عليه في كشف العهدة.`}
      </Muted>
      <Field label="المبلغ">
        <NumericInput
          autoFocus
          placeholder="0"
          value={fields.amount}
          onChangeText={(amount) => type({ amount })}
        />
      </Field>
      <TenderFields label="طريقة الاستلام" tender={form.tender} />
      <DayField label="التاريخ" value={fields.date} onChange={(date) => type({ date })} />
      <Field label="ملاحظة" hint="اختيارية">
        <Input placeholder="مثال: صك رقم 1234" value={fields.note} onChangeText={(note) => type({ note })} />
      </Field>
      <Field label="بنود العمل لهذه المرحلة" hint="اختيارية: ما ستُصرف عليه هذه العهدة، لتقارنه بما صُرف فعلًا">
        <WorkItemsEditor value={workItems} onChange={(rows) => type({ workItems: rows })} />
      </Field>
    </FormSheet>
  )
}
