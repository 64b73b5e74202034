/** One record of the personal space: a new one, as another page has begun it, or one to change. */
import { Redirect } from 'expo-router'
import { useState } from 'react'

import { restOfTxn } from '@/core/personal/rests'
import { DEBT_KINDS, PF_KIND_LABEL, type PfTxnKind } from '@/core/personal/transactions'
import { byId } from '@/core/records/lists'
import { type LoanStart, loanHref, type RecordStart } from '@/features/personal/rowActions/openRecord'
import { type PersonalBooks, usePersonalBooks, useRateBook } from '@/store/views/personal'
import { StatePage } from '@/ui/page/StatePage'
import { RecordForm } from './RecordForm'
import type { FormBooks, RecordSubject } from './recordForm'
import { useRecordForm } from './useRecordForm'

/** As a link carries it: any text may stand for the kind. */
export type RecordAddress = Omit<RecordStart, 'kind'> & { readonly kind?: string }

/**
 * The kind comes from a link, so it is checked against the known labels. Object.hasOwn looks at
 * own keys only; with the in operator, inherited names such as 'toString' would pass as a kind.
 */
const isKind = (kind: string | undefined): kind is PfTxnKind =>
  kind !== undefined && Object.hasOwn(PF_KIND_LABEL, kind)

/**
 * An unknown kind counts as none given. The hooks come before the early returns because React
 * needs them to run in the same order on each render.
 */
export function RecordScreen({ kind: asked, ...address }: RecordAddress) {
  const kind = isKind(asked) ? asked : undefined
  const lists = usePersonalBooks()
  const rates = useRateBook()
  const { id, restOf, bill, due } = address
  // A new debt belongs to the loan page. This needs no books, so it doesn't wait for them; a saved
  // debt has an id and is edited here.
  if (!id && kind && DEBT_KINDS.has(kind)) return <ToLoans kind={kind} start={address} />
  if (!lists || !rates) return <StatePage title="حركة" />
  // The key makes a new Editor, with a fresh subject and form, whenever the address points to
  // something else. An id of 'r1' alone gives 'r1----'. Amount, account and the other prefilled
  // values are not part of it, so a change in those doesn't restart the form.
  return (
    <Editor
      key={[id, restOf, bill, due, kind].join('-')}
      start={{ ...address, kind }}
      lists={lists}
      books={{ accounts: lists.pfAccounts, rates }}
    />
  )
}

function ToLoans({ kind, start }: { kind: PfTxnKind; start: LoanStart }) {
  const { person, account, amount, on, note } = start
  return (
    <>
      <StatePage title="سلفة" />
      <Redirect href={loanHref(kind, { person, account, amount, on, note })} />
    </>
  )
}

type EditorProps = { start: RecordStart; lists: PersonalBooks; books: FormBooks }

function Editor({ start, lists, books }: EditorProps) {
  // As it was when the form opened: a record that is deleted elsewhere does not take away what is typed.
  const [subject] = useState(() => subjectOf(start, lists))
  // A new record opens at once; one with an id needs to have been found. As the subject is kept
  // from the first render, a record that arrives later doesn't replace the message below until the
  // Editor mounts again.
  if (!start.id || subject.saved)
    return <OpenForm start={start} subject={subject} lists={lists} books={books} />
  const gone = { title: 'هذه الحركة غير موجودة', body: 'ربما حُذفت من جهاز آخر.' }
  return <StatePage title="حركة" empty={gone} />
}

/**
 * The first match wins: a saved record, then a bill's payment, then the remainder of a purchase.
 * An id that isn't found gives an undefined saved, and doesn't fall through to the others.
 */
function subjectOf({ id, restOf, bill: billId, due }: RecordStart, lists: PersonalBooks): RecordSubject {
  const { pfTxns, pfBills } = lists
  if (id) return { saved: byId(pfTxns).get(id) }
  const bill = billId && due ? byId(pfBills).get(billId) : undefined
  // A bill without a due day, or one that isn't found, is passed over and restOf is tried next.
  if (bill && due) return { payment: { bill, due } }
  const purchase = restOf ? byId(pfTxns).get(restOf) : undefined
  // Null is turned into undefined here, because RecordForm tests rest against undefined and would
  // take null for a given subject and hide the kind.
  return { rest: (purchase && restOfTxn(purchase, pfTxns)) ?? undefined }
}

/**
 * A component of its own so that useRecordForm runs only once a subject is there; a hook can't be
 * called behind the Editor's condition.
 */
function OpenForm({ start, subject, lists, books }: EditorProps & { subject: RecordSubject }) {
  return <RecordForm editing={useRecordForm(start, subject, books)} lists={lists} />
}
