/*
 * Issues a fund statement that also asks the client for a new batch. It proposes an amount, issues
 * the statement under the id that came with the typed fields, and then either sends it over
 * WhatsApp or closes and opens it. After a sending attempt the form is replaced by its outcome,
 * from which the statement can still be opened.
 */
import { useState } from 'react'

import { issueFundStatement } from '@/books/projects/fund/statements'
import type { FundFigures } from '@/core/projects/fund/fundFigures'
import { fundStatementTitle } from '@/core/projects/fund/fundStatement'
import type { Project } from '@/core/projects/project'
import { parseFilled, toDecimalString } from '@/core/values/money'
import { openStatement } from '@/features/projects/fund/openStatement'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting, useWords } from '@/store/views/settings'
import { sendViaWhatsApp, useWhatsAppAuto, type WaSendResult } from '@/store/webService/whatsapp'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { type Notice, NoticeRow } from '@/ui/notices/NoticeRow'
import { refusalText } from '@/ui/notices/refusals'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Muted } from '@/ui/text/Muted'

type RequestSheetProps = { project: Project; fund: FundFigures; onClose: () => void }

const TITLE = 'اطلب عهدة جديدة'

/** Asks the client for his next batch, on a statement of what became of the money so far. */
export function RequestSheet({ project, onClose, ...opened }: RequestSheetProps) {
  // As it was when the sheet opened: the new statement changes it while that is still being sent.
  const [fund] = useState(opened.fund)
  const written = useMoneyText()
  const decimals = useSetting('decimals')
  // A fund with 300 overspent has a left of -300, which gives 300 here. A fund with money left
  // gives 0.
  const overspent = Math.max(0, -fund.left)
  // Proposes the amount of the latest batch plus what was overspent: 5000 and 300 give 5300.
  // Without any batch only the overspent part remains, possibly 0. Held in state, the proposal
  // stays put while the sheet is open.
  const [proposed] = useState((fund.batches.at(-1)?.amount ?? 0) + overspent)
  const [outcome, setOutcome] = useState<WaSendResult>()
  // The id is used for issuing, sending and opening, so all three mean the same statement. Once
  // there is an outcome no draft name is passed any more, as the request has been issued.
  const { fields, type, isTyped, id } = useTypedFields(
    () => ({ amount: proposed > 0 ? toDecimalString(proposed, decimals) : '', note: '' }),
    outcome ? undefined : `fund request ${project.id}`,
  )
  const { note } = fields
  const saving = useSubmit((failure) => refusalText(failure, 'تعذّر إصدار الكشف. حاول مجددًا.'))
  const requested = parseFilled(fields.amount, decimals, proposed)
  const { customer } = useWords()
  const { canSend } = useWhatsAppAuto()

  // The sheet is closed before the statement opens.
  const show = () => {
    onClose()
    openStatement(id)
  }
  const issue = () =>
    saving.submit(async () => {
      // The statement has to exist before it can be sent by its id. If issuing fails, nothing is
      // sent or opened.
      await issueFundStatement({ id, project, requested, note })
      // A result that is not ok is stored as well, so a failed sending also leaves the form, and
      // the statement is not issued a second time from it.
      if (canSend) setOutcome(await sendViaWhatsApp('fund', id))
      else show()
    })

  // By now there is nothing left to save, so the sheet's main action just closes it and isTyped is
  // false.
  if (outcome) {
    return (
      <FormSheet title={TITLE} action="تم" saving={saving} isTyped={false} onSave={onClose} onClose={onClose}>
        <Outcome result={outcome} onShow={show} />
      </FormSheet>
    )
  }

  // Follows the same canSend as issue does, so the text tells beforehand which way the statement
  // will go.
  const next = canSend ? `ويُرسل إلى ال${customer} على واتساب.` : 'ثم تفتح ورقته لتطبعها أو ترسلها.'
  // Pending spending is named only if there is some. Otherwise the statement is described by what
  // has been spent so far.
  const what = fund.pending.length > 0 ? 'بالمصروفات التي لم تدخل كشفًا بعد' : 'بما صُرف حتى الآن'
  // The field takes the focus only when there is no proposal, since the amount must then be typed.
  // A requested amount of zero or less keeps the form incomplete.
  return (
    <FormSheet
      title={TITLE}
      action={canSend ? 'أرسل الطلب' : 'أصدر الكشف مع الطلب'}
      saving={saving}
      incomplete={requested <= 0}
      isTyped={isTyped}
      onSave={issue}
      onClose={onClose}
    >
      <Muted>{`يصدر ${fundStatementTitle(fund.nextNumber)} ${what}، ويُطلب فيه المبلغ. ${next}`}</Muted>
      <Field
        label="المبلغ المطلوب"
        hint={overspent > 0 ? `منه ${written(overspent)} لتغطية ما صُرف فوق العهدة` : undefined}
      >
        <NumericInput
          autoFocus={proposed === 0}
          placeholder="0"
          value={fields.amount}
          onChangeText={(amount) => type({ amount })}
        />
      </Field>
      <Field label="ملاحظة" hint="اختيارية، تُطبع على الكشف">
        <Input
          placeholder="مثال: لأعمال المرحلة الثانية"
          value={note}
          onChangeText={(text) => type({ note: text })}
        />
      </Field>
    </FormSheet>
  )
}

/** The statement stays issued, whether or not it reached the client. */
function Outcome({ result, onShow }: { result: WaSendResult; onShow: () => void }) {
  const { customer } = useWords()
  // Dismissing hides the notice alone. The button that opens the statement stays.
  const [isNoticed, setNoticed] = useState(true)
  const notice: Notice = result.ok
    ? { tone: 'paid', lines: [`أُرسل الكشف إلى ال${customer} على واتساب`] }
    : { tone: 'debt', lines: [result.message] }
  return (
    <>
      <NoticeRow notice={isNoticed ? notice : undefined} onDismiss={() => setNoticed(false)} />
      <Button variant="secondary" onPress={onShow}>
        اعرض الكشف
      </Button>
    </>
  )
}
