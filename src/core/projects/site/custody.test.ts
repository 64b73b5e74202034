/*
 * Checks how a custody's statement is derived from ordinary transfers and expenses, since no
 * balance is stored with it. The figures are tested first, in full, up to a day and from another
 * custody's side. The wording of balances and the order and choice of custodies follow, each on
 * plain values.
 */
import { anExpense, aTransfer } from '@/core/money/testing/fixtures'
import { aCustody } from '@/core/projects/testing/fixtures'
import { custodyBalanceLine, custodyFigures, custodyOf, myCustodyLine, sortCustodies } from './custody'

describe('custodyFigures', () => {
  const account = 'money:custody-1'
  const method = 'custody-1'
  // Listed out of order on purpose of the walk: the result depends on date and then `createdAt`,
  // not on position. The transfer from the account to itself, the one of 0 and the records that
  // only touch other accounts must leave no line.
  const money = {
    transfers: [
      aTransfer({ date: '2024-04-02', from: account, to: 'money:custody-2', amount: 100 }),
      aTransfer({
        date: '2024-03-01',
        from: 'cash',
        to: account,
        amount: 1_000,
        createdAt: '2024-03-01T09:00:00.000Z',
      }),
      aTransfer({ from: account, to: account }),
      aTransfer({ from: 'cash', to: account, amount: 0 }),
      aTransfer({ from: 'cash', to: 'bank' }),
    ],
    expenses: [
      anExpense({ date: '2024-03-31', method, amount: 300, projectId: 'project-1' }),
      anExpense({ date: '2024-03-01', method, amount: 200, createdAt: '2024-03-01T08:00:00.000Z' }),
      anExpense({ method: 'cash' }),
    ],
  }

  // The spend at 08:00 precedes the feed at 09:00 on the same day, so the balance dips below zero
  // first: −200, then 800, 500 and 400.
  it('walks the moves in order of time, with the balance after each', () => {
    expect(custodyFigures(aCustody(), money)).toMatchObject({
      fed: 1_000,
      spent: 500,
      returned: 100,
      balance: 400,
      byProject: new Map([
        ['', 200],
        ['project-1', 300],
      ]),
      lastOn: '2024-04-02',
      lines: [
        { kind: 'spend', source: 'expense', balance: -200 },
        { kind: 'feed', source: 'transfer', counterpart: 'cash', balance: 800 },
        { kind: 'spend', projectId: 'project-1', balance: 500 },
        { kind: 'return', counterpart: 'money:custody-2', balance: 400 },
      ],
    })
  })

  // The last day itself counts: the 300 spent on 31 March is in, the return of 2 April is not,
  // which gives 1,000 − 200 − 300 = 500.
  it('ends with the day it is asked for', () => {
    expect(custodyFigures(aCustody(), money, { to: '2024-03-31' })).toMatchObject({
      returned: 0,
      balance: 500,
    })
  })

  // The same transfer of 100 is a return for the giver and a feed for the receiver, depending on
  // which side the account stands.
  it('feeds one custody with what another hands over', () => {
    expect(custodyFigures(aCustody({ id: '2' }), money)).toMatchObject({ fed: 100, balance: 100 })
  })
})

// Amounts are in thousandths, so 1,500 reads as 1.5. The words carry the direction, and the number
// is printed without its sign.
it.each([
  { balance: 1_500, ofHim: 'في عهدته 1.5', toHim: 'في عهدتك 1.5' },
  { balance: -100_000, ofHim: 'له على الشركة 100', toHim: 'لك على الشركة 100' },
  { balance: 0, ofHim: 'لا شيء في العهدة', toHim: 'لا شيء في عهدتك' },
])('words a balance of $balance', ({ balance, ofHim, toHim }) => {
  expect([custodyBalanceLine(balance), myCustodyLine(balance)]).toEqual([ofHim, toHim])
})

// The closed custody comes last although its holder's name sorts first. A missing uid finds
// nothing, even though the outsider's custody has no `holderUid` either.
it('puts open custodies before closed ones', () => {
  const closed = aCustody({ holderName: 'أحمد', holderUid: 'u', closedAt: '2024-05-07' })
  const open = aCustody({ holderName: 'خالد', holderUid: 'u' })
  const outsider = aCustody({ holderName: 'بشير' })
  expect(sortCustodies([closed, open, outsider])).toEqual([outsider, open, closed])
  expect(custodyOf([closed, open], 'u')).toBe(open)
  expect(custodyOf([closed], 'u')).toBe(closed)
  expect(custodyOf([outsider], undefined)).toBeNull()
})
