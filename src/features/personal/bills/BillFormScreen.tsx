/** Adds a recurring bill, or changes one. It moves no money: each due day is paid by a record of its own. */
import { useState } from 'react'

import { savePfBill } from '@/books/personal/bills'
import type { PersonalBill } from '@/core/personal/bills'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { SpaceForm } from '@/features/personal/pieces/SpaceForm'
import { currencyOf } from '@/features/personal/records/recordForm'
import { useCurrentDay } from '@/store/views/currentDay'
import { usePersonalBooks, usePersonalCurrencies } from '@/store/views/personal'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { goBack } from '@/ui/page/goBack'
import { StatePage } from '@/ui/page/StatePage'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { BillFields } from './BillFields'
import { billFormOf, billInputOf, isWhole } from './billForm'

/** Without an id, or with one that no bill has any more, it adds a new one. */
export function BillFormScreen({ id = '' }: { id?: RecordId }) {
  const books = usePersonalBooks()
  if (!books) return <StatePage title="فاتورة متكررة" />
  return <EditedBill key={id} stored={byId(books.pfBills).get(id)} />
}

function EditedBill({ stored }: { stored: PersonalBill | undefined }) {
  // The form keeps what it opened with, also when the bill changes on another device.
  const [saved] = useState(stored)
  const today = useCurrentDay()
  const accounts = usePersonalBooks()?.pfAccounts
  const { home } = usePersonalCurrencies()
  const {
    fields: form,
    type: change,
    isTyped,
  } = useTypedFields(() => billFormOf(saved, home, today), `personal bill ${saved?.id}`)
  const currency = currencyOf(form, accounts, home)
  const { isBusy, error, submit } = useSubmit()
  const leave = useLeaveQuestion(isTyped)

  const save = () =>
    submit(async () => {
      await savePfBill(billInputOf(form, currency, saved))
      leave(goBack)
    })
  return (
    <SpaceForm
      title={saved ? 'تعديل الفاتورة' : 'فاتورة متكررة جديدة'}
      action={saved ? 'احفظ التعديل' : 'أضف الفاتورة'}
      busy={isBusy}
      incomplete={!isWhole(form, currency)}
      error={error}
      onSave={save}
    >
      <BillFields form={form} change={change} currency={currency} saved={saved} />
    </SpaceForm>
  )
}
