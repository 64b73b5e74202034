/** Money that was recorded, as its vouchers tell it. */
import { type MoneyRecordRef, moneyRecordView } from '@/core/parties/vouchers'
import { viewHook } from './view'

export const useMoneyRecord = viewHook((books, record: MoneyRecordRef | undefined) => {
  if (!record) return null
  const needed =
    record.kind === 'expense' ? books.expenses : books.payments && books.invoices && books.entries
  return needed && moneyRecordView(books, record)
})
