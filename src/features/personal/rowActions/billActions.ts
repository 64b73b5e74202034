/** What a row can do with its recurring bill. */
import { router } from 'expo-router'

import { deletePfBill, setPfBillActive, skipPfBillDue } from '@/books/personal/bills'
import { billDueWords, type PfBillView, rhythmLabel } from '@/core/personal/bills'
import { pfMoneyText } from '@/core/personal/moneyText'
import { formatDayShort } from '@/core/values/days'
import { preview } from '@/ui/rows/RecordPreview'
import { confirmDelete, deleteAction, editAction } from '@/ui/rows/rowActions'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'
import { openRecord } from './openRecord'
import { runOrTell } from './runOrTell'

export function billActions(view: PfBillView): RowRecord {
  const { bill, state, next } = view
  const { id, name } = bill
  const isStopped = state === 'stopped'
  // Paying and skipping both hang on this day, so a stopped bill, or one with no next day, loses
  // the two together. The preview still gets `next`, even for a stopped bill.
  const due = isStopped ? undefined : next
  // Bills have no page to read them on: a tap on the row and the edit action both lead to this
  // form.
  const form = { pathname: '/personal/bills/form', params: { id } } as const

  const pay: RowAction[] = due
    ? [
        {
          key: 'pay',
          label: `ادفع (${formatDayShort(due)})`,
          short: 'ادفع',
          icon: 'hand-money',
          tone: 'paid',
          // Nothing is written yet. The bill and its due day go to the record form, where the
          // amount and the account can still be changed before saving.
          onPress: () => openRecord({ bill: id, due }),
        },
      ]
    : []
  const skip: RowAction[] = due
    ? [
        {
          key: 'skip',
          label: 'تخطّ هذه المرة',
          short: 'تخطّ',
          icon: 'round-arrow-left-down',
          tone: 'neutral',
          // Skipping is written at once, with the day this row was built for, so the label and the
          // write speak of the same due day.
          onPress: () => runOrTell(() => skipPfBillDue(id, due), 'تعذّر التخطي'),
        },
      ]
    : []
  const deletion = deleteAction(
    () =>
      confirmDelete(`حذف «${name}»؟`, 'تُحذف الفاتورة وتذكيراتها. ما دفعته منها يبقى في حركاتك.', () =>
        deletePfBill(id),
      ),
    'حذف الفاتورة',
  )
  return {
    title: name,
    href: form,
    ...preview({
      icon: 'calendar-date',
      tone: state === 'overdue' ? 'debt' : 'accent',
      kicker: `فاتورة متكررة · ${rhythmLabel(bill.rhythm)}`,
      title: name,
      facts: [{ label: 'المبلغ', value: pfMoneyText(bill.amount, bill.currency) }],
      date: next,
      status: { text: billDueWords(view), tone: state === 'overdue' ? 'debt' : 'muted' },
    }),
    menu: [
      ...pay,
      ...skip,
      editAction(() => router.push(form), 'تعديل الفاتورة'),
      {
        key: 'active',
        label: isStopped ? 'استئناف' : 'إيقاف',
        icon: isStopped ? 'play-circle' : 'clock-circle',
        tone: 'warn',
        // The flag is the state wanted, not the present one: a stopped bill passes true and
        // resumes, any other passes false and stops.
        onPress: () => runOrTell(() => setPfBillActive(id, isStopped)),
      },
      deletion,
    ],
    leading: pay,
    trailing: [deletion, ...skip],
  }
}
