/*
 * Two decisions are checked: whether a supplier's bill needs the question of goods or expense, and
 * which answer the form starts with. The first rests on the supplier's history only where the
 * business itself sells no goods.
 */
import { anExpense } from '@/core/money/testing/fixtures'
import { aPartyEntry } from '@/core/sales/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { asksBillKind, billKindStart } from './billKind'

const supplierId = 'supplier-1'
/**
 * The cases below vary this bill by one field each: a negative amount still counts as dealing in
 * goods, a missing stockPurchase does not.
 */
const goodsBill = aPartyEntry({ party: 'supplier', partyId: supplierId, kind: 'bill', stockPurchase: true })

it.each([
  { after: 'nothing', history: {}, isAsked: false },
  { after: 'a purchase from him', history: { purchases: [aPurchase({ supplierId })] }, isAsked: true },
  { after: 'a purchase from another', history: { purchases: [aPurchase()] }, isAsked: false },
  { after: 'goods sent back to him', history: { entries: [{ ...goodsBill, amount: -5 }] }, isAsked: true },
  {
    after: 'a bill for an expense',
    history: { entries: [{ ...goodsBill, stockPurchase: undefined }] },
    isAsked: false,
  },
  {
    after: 'a payment for goods',
    history: { expenses: [anExpense({ supplierId, stockPurchase: true })] },
    isAsked: true,
  },
])('an office asks what a bill is for after $after: $isAsked', ({ history, isAsked }) => {
  expect(asksBillKind(supplierId, false, history)).toBe(isAsked)
  // A business that sells goods is asked whatever the history says.
  expect(asksBillKind(supplierId, true, history)).toBe(true)
})

it('starts as the last bill was answered, and leaves the first one to be answered', () => {
  expect(billKindStart({ billKind: 'goods' }, true)).toBe('goods')
  expect(billKindStart({}, true)).toBeUndefined()
  // Where nothing is asked, the remembered answer is passed over and the bill is an expense.
  expect(billKindStart({ billKind: 'goods' }, false)).toBe('expense')
})
