import { useState } from 'react'

import { filledCount } from '@/core/parties/partyForms'
import { emailProblem, phoneProblem } from '@/core/records/fieldCleaners'
import type { RecordId } from '@/core/records/record'
import { refuseIf } from '@/core/values/refusal'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import type { TypedOpening } from './OpeningField'

/** Of the sheet in which a customer or a supplier gets his record. */
export type NewPartyProps = {
  /** The number by which he was looked for. */
  phone?: string
  /** Whoever needs him at once, as for a document. Otherwise saving leads to his page. */
  onSaved?: (id: RecordId) => void
  onClose: () => void
}

/** What the optional fields of a party's form need of it. */
export type ExtraForm<Extras extends object> = {
  readonly fields: Extras
  readonly changeExtra: (field: keyof Extras, text: string) => void
  readonly filled: number
  readonly wasFilled: boolean
  readonly hasProblem: boolean
  /** What stood on the account before the books began, where the form asks for it. */
  readonly opening?: TypedOpening
}

const PHONES = ['phone', 'phone2', 'whatsapp'] as const

/**
 * The fields of a party's form as they are typed, kept on the device under `place`. `optional` are those that this member
 * is shown when he asks for more.
 */
export function usePartyFields<
  Extra extends string,
  Fields extends Readonly<Record<Extra | 'email' | (typeof PHONES)[number], string>>,
>(place: string, open: () => Fields, optional: readonly Extra[]) {
  const { opened, fields, typed, type, isTyped, id } = useTypedFields(open, place)
  const [hasTried, setTried] = useState(false)
  const isEmailWrong = emailProblem(fields.email) !== undefined
  return {
    ...{ id, opened, fields, typed, isTyped, change: type },
    changeExtra: (field: Extra, text: string) => type({ [field]: text } as unknown as Partial<Fields>),
    filled: filledCount(fields, optional),
    wasFilled: filledCount(opened, optional) > 0,
    /** Known only once somebody has tried to save. */
    hasProblem: hasTried && isEmailWrong,
    /** Asked within a save. From then on what is wrong is shown. */
    passes() {
      refuseIf(PHONES.map((field) => phoneProblem(typed?.[field])).find(Boolean))
      setTried(true)
      return !isEmailWrong
    },
  }
}
