/*
 * Adds, edits or removes a delivery app and the commission it takes. The sheet is a shell around a
 * form that is mounted anew for each round, because the form reads the app only when it starts.
 * The rate is kept as a fraction but typed as a percentage, so it is converted on the way in and
 * again on saving. Writes go through one submit helper, and the sheet closes only after a write
 * succeeds.
 */
import { useState } from 'react'

import { removeDeliveryApp, saveDeliveryApp } from '@/books/food/deliverySettings'
import { parseRate } from '@/core/money/feeRates'
import { roundHalfUp } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import type { DeliveryApp } from '@/store/views/food'
import { Field } from '@/ui/forms/Field'
import { figureFieldStyle, Input } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'
import { SheetButtons } from './SheetButtons'

type AppFormProps = {
  /** Absent for a new one. */
  app: DeliveryApp | undefined
  onClose: () => void
}

/**
 * `round` becomes the form's key. Without a new one, the fields would keep what was typed for the
 * app opened before.
 */
export function AppSheet({ visible, round, ...form }: AppFormProps & { visible: boolean; round: number }) {
  const { app, onClose } = form
  return (
    <ExpenseSheet visible={visible} onClose={onClose} title={app ? `تعديل ${app.name}` : 'أضف تطبيق توصيل'}>
      <AppForm key={round} {...form} />
    </ExpenseSheet>
  )
}

function AppForm({ app, onClose }: AppFormProps) {
  const [name, setName] = useState(app?.name ?? '')
  // Turns the fraction into a percentage of at most two decimals: 0.125 becomes 1250, then "12.5".
  // Rounding in between removes floating-point tails, as 0.07 * 100 alone gives 7.000000000000001.
  const [rate, setRate] = useState(
    app?.rate === undefined ? '' : String(roundHalfUp(app.rate * 10_000) / 100),
  )
  const { isBusy, error, setError, submit } = useSubmit()

  const save = () => {
    // Checked before submitting, so a name of blanks never reaches the books.
    if (!name.trim()) return setError('اكتب اسم التطبيق.')
    // A new app has no id to pass. onClose comes after the await, so a refused save keeps the form
    // and its text.
    return submit(async () => {
      await saveDeliveryApp({ id: app?.id, name, ratePct: typedPercent(rate) })
      onClose()
    })
  }
  const remove = ({ id }: DeliveryApp) =>
    submit(async () => {
      try {
        await removeDeliveryApp(id)
        onClose()
      } catch (failure) {
        // Rethrown as a LedgerRefusal with wording about deleting as the fallback, so a failure
        // here does not read like one of saving.
        throw new LedgerRefusal(refusalText(failure, 'تعذّر الحذف. حاول مجددًا.'))
      }
    })

  return (
    <>
      <Field label="اسم التطبيق">
        <Input placeholder="بريستو" value={name} onChangeText={setName} />
      </Field>
      <Field label="نسبة العمولة %" hint="ما يخصمه التطبيق من كل طلب. تغييرها لا يغيّر عمولة الطلبات السابقة.">
        {/* A field for amounts would take the comma of "12,5" for one that groups, and make it 125. */}
        <Input
          inputMode="decimal"
          placeholder="10"
          value={rate}
          onChangeText={setRate}
          style={figureFieldStyle}
        />
      </Field>
      <SheetButtons
        error={error}
        isBusy={isBusy}
        onSave={save}
        deletion="احذف التطبيق"
        onDelete={app && (() => remove(app))}
      />
    </>
  )
}

/** Nothing typed is no commission. What is no percentage is left to be refused. */
function typedPercent(text: string): number {
  // "12,5" is read as 0.125 and passed on as 12.5. `??` keeps a rate of 0 and turns only an
  // unreadable text into NaN.
  return text.trim() === '' ? 0 : (parseRate(text) ?? Number.NaN) * 100
}
