/*
 * Checks the books of an office that sells work: month arithmetic, monthly fees and the final
 * numbering of papers and receipts. Each case passes its own today to the book, so the results do
 * not hang on the real date. Bills and payments are written first, and the numbering by day is
 * asked for at the end.
 */
import { addDays, type IsoDay } from '@/core/values/days'
import { monthFirst, office } from './office'
import { OFFICE } from './stamps'

const customer = { id: 'client', name: 'عيادة الشروق' }
const fee = { id: 'fee', customer, line: 'إدارة الصفحات', dinars: 650, unpaidLast: 0 } as const

it('counts months back over the turn of the year', () => {
  expect([monthFirst('2027-01-31', 0), monthFirst('2027-01-31', 2)]).toEqual(['2027-01-01', '2026-11-01'])
})

describe('a monthly fee', () => {
  // In the first case the 15th is still to come, and in the second the service began a day after
  // it. In the third, the start and today both fall on billing days, and both count.
  it.each([
    { today: '2027-03-10', dayOfMonth: 15, from: '2027-03-01', billed: [], next: '2027-03-15' },
    { today: '2027-03-20', dayOfMonth: 15, from: '2027-03-16', billed: [], next: '2027-04-15' },
    {
      today: '2027-03-15',
      dayOfMonth: 15,
      from: '2027-02-15',
      billed: ['2027-02-15', '2027-03-15'],
      next: '2027-04-15',
    },
  ])('from $from is billed on $billed by $today', ({ today, dayOfMonth, from, billed, next }) => {
    const { schedule, bills } = office(today, OFFICE).monthly({ ...fee, dayOfMonth, from })
    expect(bills.map(({ date }) => date)).toEqual(billed)
    expect(schedule).toMatchObject({ nextRunOn: next })
    expect(schedule.lastRunOn).toBe(billed.at(-1))
  })

  it('goes back seven bills, of which the last may be owed and none is paid ahead of time', () => {
    const paidFor = (unpaidLast: number) => {
      const book = office('2027-03-07', OFFICE)
      const { bills } = book.monthly({
        ...fee,
        dayOfMonth: 5,
        from: '2026-01-01',
        firstNumber: 12,
        unpaidLast,
      })
      // Seven bills numbered from 12 end at 18.
      expect([bills.length, bills[0]?.number, bills[6]?.number]).toEqual([7, '12', '18'])
      return book.payments.slice(-1).map(({ date }) => date)
    }
    // With one bill owed, the last payment is February's, four days after the 5th. With none owed,
    // March's would fall on the 9th, which is after today, so it moves back to the billing day.
    expect([paidFor(1), paidFor(0)]).toEqual([['2027-02-09'], ['2027-03-05']])
  })
})

it('numbers receipts and papers by their days, whatever order they were written in', () => {
  const today: IsoDay = '2027-03-07'
  const book = office(today, OFFICE)
  const write = (id: string, ago: number) => {
    const date = addDays(today, -ago)
    book.doc({ id, date, customer, items: [book.work('تصميم', 100)] })
    book.pay({ invoiceId: id, amount: 40_000, date, method: 'cash' })
    book.pay({ invoiceId: id, amount: 60_000, date, method: 'bank' })
  }
  write('late', 1)
  write('early', 9)
  const quote = { validUntil: '2027-03-20' }
  book.doc({ id: 'offer', date: '2027-03-01', customer, items: [book.work('شعار', 500)], quote })

  expect(book.receipts()).toBe(4)
  // Receipts are renumbered in place, but the payment ids keep the number from the order of
  // writing.
  expect(book.payments.map(({ id, receiptNumber }) => [id, receiptNumber])).toEqual([
    ['pay-late-1', 3],
    ['pay-late-2', 4],
    ['pay-early-3', 1],
    ['pay-early-4', 2],
  ])
  const papers = book.numbered()
  // The offer of 1 March falls between the bills of 26 February and 6 March, and shares their
  // sequence.
  expect(papers.map(({ id, number }) => [id, number])).toEqual([
    ['early', '1'],
    ['offer', '2'],
    ['late', '3'],
  ])
  expect(papers[1]).toMatchObject({ type: 'quote', validUntil: '2027-03-20' })
  expect(papers[1]).not.toHaveProperty('dueDate')
})
