/*
 * Corrects the typed sums of a closed shift. The sheet is open exactly while it has a shift, and
 * its form copies that shift's sums into text fields once, on mounting. Saving parses them back to
 * money and sends them together to correctShift; success closes the sheet, and a refusal is shown
 * above the button.
 */
import { useState } from 'react'

import { correctShift } from '@/books/till/shifts'
import { type Shift, shiftLabel } from '@/core/money/shift'
import { NO_ROWS } from '@/core/records/lists'
import { parseMoney, toDecimalString } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'
import { StandIns } from './StandIns'
import { shiftDay } from './shownShift'

type CorrectionSheetProps = {
  /** Absent while the sheet is closed. */
  shift: Shift | undefined
  onClose: () => void
}

const WHAT_FOLLOWS = 'يُحسب الفرق من جديد، ويبقى في سجل النشاط ما كان مكتوبًا ومن غيّره.'

/** The sums of a closed shift that somebody typed, for when he mistyped one. Of a rep's handover there is only the count. */
export function CorrectionSheet({ shift, onClose }: CorrectionSheetProps) {
  return (
    <ExpenseSheet
      visible={shift !== undefined}
      title={shift ? `تصحيح ${shiftLabel(shift)}` : 'تصحيح وردية'}
      description={shift && `${shiftDay(shift)} · ${WHAT_FOLLOWS}`}
      onClose={onClose}
    >
      {shift && <Sums shift={shift} onClose={onClose} />}
    </ExpenseSheet>
  )
}

// What is written late explains the count by itself. With the count changed as well, it would explain it twice.
const FORGOTTEN = 'صحّح هنا ما كُتب خطأ فقط. ما نسيتم تسجيله يكفي أن تسجّلوه، ولا تغيّروا العدّ.'

function Sums({ shift, onClose }: { shift: Shift; onClose: () => void }) {
  const { repCash } = shift
  const decimals = useSetting('decimals')
  // Kept as text, not as money, so that a half-typed figure is left as it is until saving.
  const [float, setFloat] = useState(() => toDecimalString(shift.float, decimals))
  const [counted, setCounted] = useState(() => toDecimalString(shift.counted ?? 0, decimals))
  // Starts from those already chosen, or from the empty list when the shift has none.
  const [sharedWith, setSharedWith] = useState(shift.sharedWith ?? NO_ROWS)
  const { isBusy, error, submit } = useSubmit()

  const save = () =>
    submit(async () => {
      // Closing waits for this, so a failed correction leaves the typed sums in place.
      await correctShift(shift.id, {
        float: parseMoney(float, decimals),
        counted: parseMoney(counted, decimals),
        sharedWith,
      })
      onClose()
    })

  return (
    <>
      {!repCash && (
        <Field label="رصيد البداية">
          <NumericInput placeholder="0" value={float} onChangeText={setFloat} />
        </Field>
      )}
      <Field label={repCash ? 'المبلغ المستلم' : 'ما عُدّ عند الإقفال'} hint={repCash ? undefined : FORGOTTEN}>
        <NumericInput placeholder="0" value={counted} onChangeText={setCounted} />
      </Field>
      {!repCash && (
        <StandIns shift={shift} found={shift.variance ?? 0} chosen={sharedWith} onChange={setSharedWith} />
      )}
      <RefusalNote text={error} />
      <Button busy={isBusy} disabled={counted.trim() === ''} onPress={save}>
        {repCash ? 'صحّح المبلغ' : 'صحّح الوردية'}
      </Button>
    </>
  )
}
