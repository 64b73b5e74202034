import { useState } from 'react'

import { correctShift } from '@/books/till/shifts'
import type { Shift } from '@/core/money/shift'
import { parseMoney, toDecimalString } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'
import { openingDay } from './shownShift'

type CorrectionSheetProps = {
  /** Absent while the sheet is closed. */
  shift: Shift | undefined
  onClose: () => void
}

/** The two sums of a closed shift that somebody typed, for when he mistyped one. */
export function CorrectionSheet({ shift, onClose }: CorrectionSheetProps) {
  return (
    <ExpenseSheet
      visible={shift !== undefined}
      title={shift ? `تصحيح وردية ${openingDay(shift)}` : 'تصحيح وردية'}
      description="يُحسب الفرق من جديد، ويبقى في سجل النشاط ما كان مكتوبًا ومن غيّره."
      onClose={onClose}
    >
      {shift && <Sums shift={shift} onClose={onClose} />}
    </ExpenseSheet>
  )
}

function Sums({ shift, onClose }: { shift: Shift; onClose: () => void }) {
  const decimals = useSetting('decimals')
  const [float, setFloat] = useState(() => toDecimalString(shift.float, decimals))
  const [counted, setCounted] = useState(() => toDecimalString(shift.counted ?? 0, decimals))
  const { isBusy, error, submit } = useSubmit()

  const save = () =>
    submit(async () => {
      await correctShift(shift.id, {
        float: parseMoney(float, decimals),
        counted: parseMoney(counted, decimals),
      })
      onClose()
    })

  return (
    <>
      <Field label="رصيد البداية">
        <NumericInput placeholder="0" value={float} onChangeText={setFloat} />
      </Field>
      <Field
        label="ما عُدّ عند الإقفال"
        hint="إن أخذ أحد من الدرج قبل العدّ، ولم يسجّل ذلك إلا بعد الإقفال، فأضف ما أخذه هنا."
      >
        <NumericInput placeholder="0" value={counted} onChangeText={setCounted} />
      </Field>
      <RefusalNote text={error} />
      <Button busy={isBusy} disabled={counted.trim() === ''} onPress={save}>
        صحّح الوردية
      </Button>
    </>
  )
}
