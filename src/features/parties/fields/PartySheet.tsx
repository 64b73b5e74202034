/*
 * Draws the sheet in which a customer or supplier is added or edited. Values and saving stay in
 * the form it is given: inputs pass their changes to form.change, and the sheet's button calls
 * form.save. The presence of knownId decides the button's words, the first focus and what the
 * warning about a similar party compares.
 */
import type { ComponentProps, PropsWithChildren } from 'react'

import type { RecordId } from '@/core/records/record'
import { LIMITS } from '@/core/sales/formChoices'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { AlikeParty } from './AlikeParty'
import { PhoneField, TextField } from './partyInputs'

type Named = { readonly name: string; readonly phone: string }

type PartySheetProps = PropsWithChildren<
  Pick<ComponentProps<typeof FormSheet>, 'title' | 'closeWord' | 'onClose'> & {
    of: ComponentProps<typeof AlikeParty>['of']
    /** Whose details are changed. Absent for a new one. */
    knownId?: RecordId
    form: ComponentProps<typeof FormSheet>['saving'] & {
      readonly id: RecordId
      readonly fields: Named
      readonly typed: Partial<Named> | undefined
      readonly isTyped: boolean
      readonly isReady: boolean
      readonly change: (fields: Partial<Named>) => void
      readonly save: () => void
    }
    name?: { readonly label: string; readonly placeholder: string }
    phoneHint?: string
  }
>

/** The sheet of a customer's or a supplier's details: his name and phone, and whatever else is asked below. */
export function PartySheet(props: PartySheetProps) {
  // What remains in sheet goes to FormSheet untouched. A given name replaces the default label, as
  // it is spread after it.
  const { of, knownId, form, name, phoneHint, children, ...sheet } = props
  const { fields, change } = form
  const isNew = knownId === undefined
  // For a known party the warning looks at form.typed and not at all the fields, so details nobody
  // has touched raise none.
  return (
    <FormSheet
      {...sheet}
      action={isNew ? 'حفظ' : 'حفظ البيانات'}
      saving={form}
      incomplete={!form.isReady}
      isTyped={form.isTyped}
      note={<AlikeParty of={of} id={knownId ?? form.id} typed={isNew ? fields : form.typed} />}
      onSave={form.save}
    >
      <TextField
        label="الاسم"
        {...name}
        autoFocus={isNew}
        maxLength={LIMITS.name}
        value={fields.name}
        onChange={(typed) => change({ name: typed })}
      />
      <PhoneField
        label="رقم الهاتف"
        hint={phoneHint}
        value={fields.phone}
        onChange={(phone) => change({ phone })}
      />
      {children}
    </FormSheet>
  )
}
