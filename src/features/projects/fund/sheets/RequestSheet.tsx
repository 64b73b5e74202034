import { useState } from 'react'

import { issueFundStatement } from '@/books/projects/fund/statements'
import type { FundFigures } from '@/core/projects/fund/fundFigures'
import { fundStatementTitle } from '@/core/projects/fund/fundStatement'
import type { Project } from '@/core/projects/project'
import { newId } from '@/core/records/record'
import { parseFilled, toDecimalString } from '@/core/values/money'
import { openStatement } from '@/features/projects/fund/openStatement'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Muted } from '@/ui/text/Muted'

type RequestSheetProps = { project: Project; fund: FundFigures; onClose: () => void }

/** Asks the client for his next batch, on a statement of what became of the money so far. */
export function RequestSheet({ project, fund, onClose }: RequestSheetProps) {
  const written = useMoneyText()
  const decimals = useSetting('decimals')
  const overspent = Math.max(0, -fund.left)
  const [id] = useState(newId)
  const [proposed] = useState((fund.batches.at(-1)?.amount ?? 0) + overspent)
  const [typed, setTyped] = useState(proposed > 0 ? toDecimalString(proposed, decimals) : '')
  const [note, setNote] = useState('')
  const saving = useSubmit((failure) => refusalText(failure, 'تعذّر إصدار الكشف. حاول مجددًا.'))
  const requested = parseFilled(typed, decimals, proposed)

  const issue = () =>
    saving.submit(async () => {
      await issueFundStatement({ id, project, requested, note })
      onClose()
      openStatement(id)
    })

  const what = fund.pending.length > 0 ? 'بالمصروفات التي لم تدخل كشفًا بعد' : 'بما صُرف حتى الآن'
  return (
    <FormSheet
      title="اطلب عهدة جديدة"
      action="أصدر الكشف مع الطلب"
      saving={saving}
      incomplete={requested <= 0}
      onSave={issue}
      onClose={onClose}
    >
      <Muted>
        {`يصدر ${fundStatementTitle(fund.nextNumber)} ${what}، ويُطلب فيه المبلغ. ثم تفتح ورقته لتطبعها أو ترسلها.`}
      </Muted>
      <Field
        label="المبلغ المطلوب"
        hint={overspent > 0 ? `منه ${written(overspent)} لتغطية ما صُرف فوق العهدة` : undefined}
      >
        <NumericInput autoFocus={proposed === 0} placeholder="0" value={typed} onChangeText={setTyped} />
      </Field>
      <Field label="ملاحظة" hint="اختيارية، تُطبع على الكشف">
        <Input placeholder="مثال: لأعمال المرحلة الثانية" value={note} onChangeText={setNote} />
      </Field>
    </FormSheet>
  )
}
