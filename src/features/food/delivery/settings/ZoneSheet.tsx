/*
 * Adds or edits one delivery zone. The title depends on whether a zone was passed in, and the form
 * keeps its own drafts of name and fee until they are saved. Saving and deleting both build a
 * whole new list from `zones` and give it to `saveZones`, so that prop has to hold the current
 * zones.
 */
import { useState } from 'react'

import { saveZones } from '@/books/food/deliverySettings'
import { newId } from '@/core/records/record'
import type { DeliveryZone } from '@/core/settings/areaSettings'
import { parseFilled, toDecimalString } from '@/core/values/money'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'
import { SheetButtons } from './SheetButtons'

type ZoneFormProps = {
  /** Absent for a new one. */
  zone: DeliveryZone | undefined
  zones: readonly DeliveryZone[]
  decimals: number
  symbol: string
  onClose: () => void
}

export function ZoneSheet({ visible, round, ...form }: ZoneFormProps & { visible: boolean; round: number }) {
  // The key remounts the form for each new `round`; its state is read from `zone` at mount alone,
  // so drafts of an earlier opening would otherwise stay.
  return (
    <ExpenseSheet visible={visible} onClose={form.onClose} title={form.zone ? 'تعديل المنطقة' : 'أضف منطقة'}>
      <ZoneForm key={round} {...form} />
    </ExpenseSheet>
  )
}

function ZoneForm({ zone, zones, decimals, symbol, onClose }: ZoneFormProps) {
  // Drawn once per mounted form, so saving again after a failure keeps the same id for a new zone.
  const [id] = useState(() => zone?.id ?? newId())
  const [name, setName] = useState(zone?.name ?? '')
  // A fee of zero opens as an empty field, where the placeholder shows the 0.
  const [fee, setFee] = useState(zone && zone.fee > 0 ? toDecimalString(zone.fee, decimals) : '')
  const { isBusy, error, setError, submit } = useSubmit()

  const write = (changed: readonly DeliveryZone[]) =>
    submit(async () => {
      // Closing waits for the write: when it fails, the sheet stays open with its drafts.
      await saveZones(changed)
      onClose()
    })
  const save = () => {
    const saved = { id, name: name.trim(), fee: parseFilled(fee, decimals, zone?.fee) }
    if (!saved.name) return setError('اكتب اسم المنطقة.')
    const isKnown = zones.some((other) => other.id === id)
    // A known zone is replaced in place and keeps its position; an id that is not in the list is
    // appended.
    return write(isKnown ? zones.map((other) => (other.id === id ? saved : other)) : [...zones, saved])
  }

  return (
    <>
      <Field label="اسم المنطقة">
        <Input placeholder="مثال: حي الأندلس" value={name} onChangeText={setName} />
      </Field>
      <Field label={`رسوم التوصيل (${symbol})`}>
        <NumericInput placeholder="0" value={fee} onChangeText={setFee} />
      </Field>
      <SheetButtons
        error={error}
        isBusy={isBusy}
        onSave={save}
        deletion="احذف المنطقة"
        onDelete={zone && (() => write(zones.filter((other) => other.id !== id)))}
      />
    </>
  )
}
