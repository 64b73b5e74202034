import { useState } from 'react'

import { recordFundBatch } from '@/books/projects/fund/batches'
import type { Project } from '@/core/projects/project'
import { docRef } from '@/core/records/attachment'
import { NO_ROWS } from '@/core/records/lists'
import { TenderFields } from '@/features/parties/TenderFields'
import { WorkItemsEditor } from '@/features/projects/fund/rounds/WorkItemsEditor'
import {
  type WorkItemDraft,
  workItemInputs,
  workItemsDraftProblem,
} from '@/features/projects/fund/rounds/workItemDrafts'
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
  const form = useFundMoney(project, 'in')
  const { id, money, setError, submit } = form
  const [workItems, setWorkItems] = useState<readonly WorkItemDraft[]>(NO_ROWS)
  const [isDone, setDone] = useState(false)

  const save = () => {
    const problem = workItemsDraftProblem(workItems, decimals)
    if (problem) return setError(problem)
    return submit(async () => {
      await recordFundBatch({ ...money, entryId: id, workItems: workItemInputs(workItems, decimals) })
      setDone(true)
    })
  }

  if (isDone) {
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
  return (
    <FormSheet
      title={TITLE}
      action="سجّل العهدة"
      saving={form}
      incomplete={money.amount <= 0}
      onSave={save}
      onClose={onClose}
    >
      <Muted>
        {`مال ال${customer} أمانة لديك على المشروع، ولا يُحسب دخلًا. يُخصم منه ما تصرفه، وتحاسبه عليه في كشف العهدة.`}
      </Muted>
      <Field label="المبلغ">
        <NumericInput autoFocus placeholder="0" value={form.typed} onChangeText={form.setTyped} />
      </Field>
      <TenderFields label="طريقة الاستلام" tender={form.tender} />
      <DayField label="التاريخ" value={money.date} onChange={form.setDate} />
      <Field label="ملاحظة" hint="اختيارية">
        <Input placeholder="مثال: صك رقم 1234" value={money.note} onChangeText={form.setNote} />
      </Field>
      <Field label="بنود العمل لهذه المرحلة" hint="اختيارية: ما ستُصرف عليه هذه العهدة، لتقارنه بما صُرف فعلًا">
        <WorkItemsEditor value={workItems} onChange={setWorkItems} />
      </Field>
    </FormSheet>
  )
}
