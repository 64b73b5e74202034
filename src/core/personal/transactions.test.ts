/*
 * Checks what a record is called in a list: by payee, category or kind, by its person, through the
 * expense whose rest it pays, or by the other end of a transfer.
 */
import { aPersonalAccount, aPersonalCategory, aPersonalTxn } from '@/core/personal/testing/fixtures'
import { type PersonalTxn, txnTitle } from './transactions'

/**
 * 'ring' pays its own rest, which would loop for ever if titles were followed without a memory of
 * the ids already met.
 */
const books = {
  accounts: [aPersonalAccount(), aPersonalAccount({ id: 'bank', name: 'المصرف' })],
  categories: [aPersonalCategory()],
  txns: [aPersonalTxn({ id: 'sofa', payee: 'النجار' }), aPersonalTxn({ id: 'ring', restOf: 'ring' })],
}

it.each<[Partial<PersonalTxn>, string]>([
  [{ payee: 'المخبز', categoryId: 'food' }, 'المخبز'],
  [{ categoryId: 'food' }, 'أكل وشرب'],
  [{ categoryId: 'deleted' }, 'مصروف'],
  [{ kind: 'lend', person: 'علي' }, 'سلّفت علي'],
  [{ kind: 'borrow', person: 'علي', accountId: undefined }, 'عليك لـعلي'],
  [{ restOf: 'sofa' }, 'باقي ثمن النجار'],
  [{ restOf: 'deleted' }, 'دفعة من الباقي'],
  [{ restOf: 'ring' }, 'باقي ثمن دفعة من الباقي'],
])('calls %j %s', (fields, title) => {
  expect(txnTitle(aPersonalTxn(fields), books)).toBe(title)
})

it('names the other end of a transfer', () => {
  const transfer = aPersonalTxn({ kind: 'transfer', toAccountId: 'bank' })
  expect(txnTitle(transfer, books)).toBe('تحويل إلى المصرف')
  // Seen from the receiving account, the other end is the sending one.
  expect(txnTitle(transfer, books, 'bank')).toBe('تحويل من نقدًا')
})
